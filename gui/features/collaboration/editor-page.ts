import {flushSync} from 'react-dom';
import type {Store} from 'redux';
import {pageText} from '../../../ui/locales/page-text';
import {showAsset} from '../../panes/asset-list/show-asset';
import {offerSprite} from '../../panes/sprites/delete-sprite';
import {showConfirm} from '../../base/dialogs/simple-dialogs';
import {finishEdits} from '../../base/finish-edits';
import {endGestures, isDrawing} from '../../../paint/loader';
import {openText} from '../../base/open-text';
import {deliverEdits, ScratchBlocksLoader} from '../../base/workspace/scratch-blocks-loader';
import {hasWorkToLose, replaceProject, whenShowing} from '../../opening-and-saving/load-project';
import type {AppState} from '../../base/reducers/app-state';
import {setRestorableDeletion} from '../../base/reducers/editor/restore-deletion';
import type {EditorPage} from './collab-service';
import {createPeer} from './protocol/create-peer';
import {CursorOverlay} from './presence/cursor-overlay';
import {messages} from './messages';

const LOOK_AGAIN = 100;
/** Somebody may leave a field open for hours. */
const LONGEST_TYPING = 10_000;

export const createEditorPage = (store: Store<AppState>): EditorPage => ({
  createPeer,

  async openProject(project, {roomId, isJoining, isOther, mustKeep, targetIds}) {
    await whenShowing(store);
    // Saving text may wait for what is being done to the room's project, so this must not wait for it.
    if (isOther) openText()?.keep();
    const {vm, projectTitle} = store.getState().scratchGui;
    const edited = vm.editingTarget?.id;
    const isKept = !mustKeep || !hasWorkToLose(store.getState());
    // Few points of one title are kept: those of the room's projects must not push out the one of what was here before.
    const isOfRoom = projectTitle === roomId || vm.lastLoad.projectCause === 'collaboration';
    const isOpen = await replaceProject(
      store,
      async open =>
        (await open(project, {cause: 'collaboration', targetIds, isSameProject: !isOther}))
          ? {
              // Saving must never write what a host sends into a file of the user's own.
              file: null,
              ...(isOther && {title: roomId}),
              isUnsaved: true,
              isOnlyHere: true
            }
          : null,
      {isKept, safetyTitle: isKept || isOfRoom || !isJoining ? undefined : 'Before joining collaboration'}
    );
    if (!isOpen) throw new Error('Another project was opened meanwhile');
    if (edited) vm.setEditingTarget(edited);
    return !isKept;
  },

  showItem(index) {
    // The list has to show the new copy first.
    flushSync(() => {});
    store.getState().scratchGui.vm.withChangeSource('replay', () => showAsset(index));
  },

  deliverEdits,

  async finishEdits(cover) {
    const {vm} = store.getState().scratchGui;
    const library = ScratchBlocksLoader.isLoaded() ? ScratchBlocksLoader.get() : null;
    const isDragging = (): boolean => library?.Gesture.inProgress() || vm._dragTarget !== null;
    const isTyping = (): boolean => !!library?.WidgetDiv.isVisible() || !!library?.DropDownDiv.isVisible();
    for (let waited = 0; isDragging() || isTyping() || (await isDrawing()); waited += LOOK_AGAIN) {
      if (waited >= LONGEST_TYPING && !isDragging()) library?.hideChaff();
      await new Promise(resolve => setTimeout(resolve, LOOK_AGAIN));
    }
    cover();
    await finishEdits(vm);
    // The workspace tells its last edits with the next frame.
    await new Promise(resolve => setTimeout(resolve, LOOK_AGAIN));
  },

  async deleteOpen(kind, remove) {
    const {vm} = store.getState().scratchGui;
    await endGestures();
    await finishEdits(vm);
    const restore = vm.withChangeSource('replay', remove);
    if (!restore) return false;
    if (kind === 'sprite') offerSprite(store, restore);
    else
      store.dispatch(
        setRestorableDeletion({restoreFun: restore, deletedItem: kind === 'costume' ? 'Costume' : 'Sound'})
      );
    return true;
  },

  allowsCodeOfMembers: () => showConfirm(pageText(messages.codeTitle), pageText(messages.codeQuestion)),

  decorate(workspace, {presence, service}) {
    const overlay = new CursorOverlay(workspace, presence, service);
    return () => overlay.destroy();
  }
});
