/*
 * Asks whether the theme that came with a project should replace the user's own. The store says
 * whether the prompt is visible, which theme it is about and whether the box is ticked. Both
 * answers go through the same closing step, which remembers the tick, and only the second goes on
 * to set the theme. Setting it may take a while, since the wallpaper can need a question and a
 * download first.
 */
import {FormattedMessage, useIntl} from 'react-intl';
import {Checkbox} from '../../../ui/controls/checkbox';
import {
  ignoredThemes,
  themeFromRecord,
  withKeptWallpaper,
  type ProjectThemeRecord
} from '../../../ui/themes/project-theme';
import type {Load} from '../../../ui/themes/wallpaper-pictures';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {showConfirm, whileOpen} from '../../base/dialogs/simple-dialogs';
import {useAppDispatch, useAppSelector, useVm} from '../../base/reducers/app-state';
import {closeProjectThemePrompt, setProjectThemeDontAskAgain} from '../../base/reducers/editor/project-theme';
import {setTheme} from '../../base/reducers/editor/theme';
import styles from './project-theme-prompt.module.css';

const title = {id: 'vn.projectThemeModal.title', defaultMessage: 'Custom Theme'};

/** Offers the theme that the opened project brings. */
export function ProjectThemePrompt() {
  const {visible, oveltTheme, promptKey, dontAskAgain} = useAppSelector(state => state.scratchGui.vnProjectTheme);
  const dispatch = useAppDispatch();
  const vm = useVm();
  const {formatMessage} = useIntl();
  if (!visible) return null;
  const close = (): void => {
    // The choice is kept per promptKey, and the entries of other keys are copied along. It counts
    // for both buttons and for closing the window, because all of them end here.
    if (dontAskAgain && promptKey) ignoredThemes.set({...ignoredThemes.get(), [promptKey]: true});
    dispatch(closeProjectThemePrompt());
  };
  const apply = async (): Promise<void> => {
    // Without a usable record theme stays empty. Then the button only closes the prompt.
    const theme = oveltTheme && themeFromRecord(oveltTheme as ProjectThemeRecord);
    // Closing comes before the wait, so this window is gone when a further question appears.
    close();
    // Made before the first await, while the project that the answer was about is still the
    // current one.
    const isMeant = whileOpen(vm);
    const ask = (question: string): Promise<boolean> => showConfirm(formatMessage(title), question, undefined, isMeant);
    // Pictures are fetched through the extension manager's own check of addresses, not with a bare
    // fetch.
    const load: Load = (url, options) => vm.extensionManager.fetchAllowed(url, options);
    if (theme) dispatch(setTheme(await withKeptWallpaper(theme, ask, load)));
  };
  return (
    <WindowedModal
      id="vnProjectThemeModal"
      contentLabel={formatMessage(title)}
      width={520}
      height={240}
      minWidth={520}
      maxWidth={520}
      resizable={false}
      maximizable={false}
      onRequestClose={close}
    >
      <div className={styles.prompt}>
        <p>
          <FormattedMessage
            id="vn.projectThemeModal.prompt"
            defaultMessage="This project has a custom theme. Would you like to apply it?"
          />
        </p>
        <label className="labelled">
          <Checkbox
            checked={dontAskAgain}
            onChange={event => dispatch(setProjectThemeDontAskAgain(event.target.checked))}
          />
          <FormattedMessage id="vn.projectThemeModal.doNotAskAgain" defaultMessage="Do not ask again" />
        </label>
        <div>
          <button type="button" className="button" onClick={close}>
            <FormattedMessage id="vn.projectThemeModal.cancel" defaultMessage="Keep current theme" />
          </button>
          <button type="button" className="button button-primary" onClick={() => void apply()}>
            <FormattedMessage id="vn.projectThemeModal.apply" defaultMessage="Apply theme" />
          </button>
        </div>
      </div>
    </WindowedModal>
  );
}
