/*
 * Shows the built-in extensions in a window and adds the one that is chosen. A choice closes the
 * window first and then either jumps to the extension's blocks, if it is loaded, or starts loading
 * it. Loading goes on after the window is gone, so a failure shows up in the log and not in the
 * dialog.
 */
import {Check, Hand, Languages, MessageSquareText, Music, Pencil, Sparkles, Video, type LucideIcon} from 'lucide-react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {AddonHooks} from '../../../addons/hooks';
import {APP_NAME} from '../../../../ui/desktop/brand';
import {guiLog} from '../../../../ui/desktop/gui-log';
import type {VM} from '../../../lib/vm';
import {useAppDispatch, useVm} from '../../../reducers/app-state';
import {closeExtensionLibrary} from '../../../reducers/modals';
import {WindowedModal} from '../../../../ui/windows/windowed-modal';
import styles from './extension-picker.module.css';

/**
 * The id serves as the extension's id for the loader, as its category in the toolbox and as the
 * key in the list, so it has to be unique and match in all of these.
 */
interface Entry { id: string; Icon: LucideIcon; name: MessageDescriptor; description: MessageDescriptor }

/**
 * Shown in this order. Names are formatted with APP_NAME, as the last one needs; descriptions get
 * no values, so a placeholder in one would not be filled.
 */
const entries: Entry[] = [
  {id: 'music', Icon: Music,
    name: {id: 'gui.extension.music.name', defaultMessage: 'Music'},
    description: {id: 'gui.extension.music.description', defaultMessage: 'Play instruments and drums.'}},
  {id: 'pen', Icon: Pencil,
    name: {id: 'gui.extension.pen.name', defaultMessage: 'Pen'},
    description: {id: 'gui.extension.pen.description', defaultMessage: 'Draw with your sprites.'}},
  {id: 'videoSensing', Icon: Video,
    name: {id: 'gui.extension.videosensing.name', defaultMessage: 'Video Sensing'},
    description: {id: 'gui.extension.videosensing.description', defaultMessage: 'Sense motion with the camera.'}},
  {id: 'text2speech', Icon: MessageSquareText,
    name: {id: 'gui.extension.text2speech.name', defaultMessage: 'Text to Speech'},
    description: {id: 'gui.extension.text2speech.description', defaultMessage: 'Make your projects talk.'}},
  {id: 'translate', Icon: Languages,
    name: {id: 'gui.extension.translate.name', defaultMessage: 'Translate'},
    description: {id: 'gui.extension.translate.description', defaultMessage: 'Translate text into many languages.'}},
  {id: 'makeymakey', Icon: Hand,
    name: {id: 'gui.extension.makeymakey.name', defaultMessage: 'Makey Makey'},
    description: {id: 'gui.extension.makeymakey.description', defaultMessage: 'Make anything into a key.'}},
  {id: 'zp', Icon: Sparkles,
    name: {id: 'zp.zpExtension.name', defaultMessage: '{APP_NAME} Blocks'},
    description: {id: 'zp.zpExtension.description', defaultMessage: 'Weird new blocks.'}}
];

/** Adds one of the extensions that come with the editor. */
export default function ExtensionPicker() {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const intl = useIntl();
  const close = (): void => {
    dispatch(closeExtensionLibrary());
  };
  const choose = (id: string): void => {
    // Closes without waiting for the extension, which may take a while to load or fail.
    close();
    addExtension(vm, id);
  };
  return (
    <WindowedModal
      id="extensionLibrary"
      contentLabel={intl.formatMessage({id: 'gui.extensionLibrary.chooseAnExtension',
        defaultMessage: 'Choose an Extension'})}
      width={640}
      height={400}
      centered
      onRequestClose={close}
    >
      <ul className={styles.list}>
        {entries.map(({id, Icon, name, description}) => (
          <li key={id}>
            <button type="button" onClick={() => choose(id)}>
              <Icon size={24} aria-hidden />
              <b><FormattedMessage {...name} values={{APP_NAME}} /></b>
              {vm.extensionManager.isExtensionLoaded(id) && <Check size={16} className={styles.loaded} aria-hidden />}
              <span><FormattedMessage {...description} /></span>
            </button>
          </li>
        ))}
      </ul>
    </WindowedModal>
  );
}

/** Its blocks come into view when they are there. */
function addExtension(vm: VM, id: string): void {
  // Loading is skipped for an extension that is already there; choosing it again only selects its
  // category.
  if (vm.extensionManager.isExtensionLoaded(id)) {
    // Without a workspace there is no toolbox to select in, and the choice has no visible effect.
    AddonHooks.blocklyWorkspace?.getToolbox().setSelectedCategoryById(id);
  } else {
    // Set before loading starts, so that the wish is already known whenever the new category turns
    // up.
    vm._pendingCategorySelection = id;
    // Nobody awaits this promise, so a rejection has to be caught here.
    vm.extensionManager.loadExtensionURL(id, {isChosen: true}).catch(error => guiLog.error(error));
  }
}
