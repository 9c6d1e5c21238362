/*
 * Draws the share button of the menu bar and carries out what a press starts. A press calls the
 * page's handler first, then either shows the player at once or asks for a save and waits. The
 * wait lives in local state and ends when the loading state from the store says that the project
 * is showing with an id. Where sharing is not possible the button can still appear, dimmed to
 * assistive tools and with an excuse as its title.
 */
import {Share2} from 'lucide-react';
import {useState} from 'react';
import {defineMessages, useIntl, type MessageDescriptor} from 'react-intl';
import {useChange} from '../../../ui/hooks/use-change';
import {classes} from '../../../ui/styles/classes';
import type {EditorProps} from '../../base/editor-props';
import barStyles from '../../base/menu-bar/menu-bar.module.css';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {setPlayer} from '../../base/reducers/editor/mode';
import {autoUpdateProject, isShowingProject, isShowingWithId, isUpdating} from '../../base/reducers/project-state';

const messages = defineMessages({
  share: {id: 'gui.menuBar.share', defaultMessage: 'Share'},
  shared: {id: 'gui.menuBar.isShared', defaultMessage: 'Shared'}
});
const soon: readonly MessageDescriptor[] = [
  {id: 'gui.comingSoon.message1', defaultMessage: "Don't worry, we're on it {emoji}"},
  {id: 'gui.comingSoon.message2', defaultMessage: 'Coming Soon...'},
  {id: 'gui.comingSoon.message3', defaultMessage: "We're working on it {emoji}"}
];
const emojis = ['🚧', '🛠️'];
const pick = <T,>(list: readonly T[]): T => list[Math.floor(Math.random() * list.length)];

/** For pages that let their users share projects, or will one day. */
export function ShareItem({canShare, canSave, isShared, showComingSoon, onShare}: EditorProps) {
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  const loadingState = useAppSelector(state => state.scratchGui.projectState.loadingState);
  const [isWaiting, setIsWaiting] = useState(false);
  const [excuse, setExcuse] = useState('');
  const seeProject = (): void => void dispatch(setPlayer(true));
  useChange(isShowingWithId(loadingState), isShown => {
    // Other loads and saves pass through here too. Without isWaiting they would throw the user out
    // of the editor.
    if (!isShown || !isWaiting) return;
    setIsWaiting(false);
    seeProject();
  });
  const share = (): void => {
    if (isShared) return;
    onShare?.();
    // Without the right to save there is nothing to wait for.
    if (!canSave) return seeProject();
    // What others see then is the project as it is now.
    setIsWaiting(true);
    dispatch(autoUpdateProject());
  };
  const isOffered = canShare && (isShowingProject(loadingState) || isUpdating(loadingState));
  // With canShare, the button is missing while a project loads. Without it, only showComingSoon
  // decides.
  if (!isOffered && (canShare || !showComingSoon)) return null;
  return (
    <div className={classes(barStyles['menu-bar-item'], isShared && barStyles.active)} data-vn-item="share">
      <button
        type="button"
        className={barStyles.opener}
        title={canShare ? undefined : excuse}
        aria-disabled={!canShare}
        onPointerEnter={() => setExcuse(formatMessage(pick(soon), {emoji: pick(emojis)}))}
        onClick={canShare ? share : undefined}
      >
        <Share2 size={16} />
        <span className={barStyles.label}>{formatMessage(isShared ? messages.shared : messages.share)}</span>
      </button>
    </div>
  );
}
