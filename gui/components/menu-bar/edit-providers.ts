/*
 * Gives the entries of the edit menu their state and the action for a click. State is read from
 * the store. Turbo mode and framerate are changed in the VM, so their entries turn over once the
 * store has the new value, while cloud variables and the username window are handled by dispatched
 * actions.
 */
import {useIntl} from 'react-intl';
import {isDesktopApp} from '../../../ui/desktop/is-desktop-app';
import {useAppDispatch, useAppSelector, useVm} from '../../reducers/app-state';
import {closeEditMenu} from '../../reducers/menus';
import {openUsernameModal} from '../../reducers/modals';
import {setCloud} from '../../reducers/zp';

/** Brings back the sprite, costume or sound that was deleted last. */
export function useRestoreDeletion() {
  const {restoreFun, deletedItem} = useAppSelector(state => state.scratchGui.restoreDeletion);
  return {restore: (): unknown => restoreFun?.(), restorable: restoreFun !== null, deletedItem};
}

export function useTurboMode() {
  const vm = useVm();
  const turboMode = useAppSelector(state => state.scratchGui.vmStatus.turbo);
  return {toggle: (): void => vm.setTurboMode(!turboMode), turboMode};
}

const STANDARD_FRAMERATE = 30;
const FAST_FRAMERATE = 60;

export function useFramerate() {
  const vm = useVm();
  const framerate = useAppSelector(state => state.scratchGui.zp.framerate);
  // Any rate other than 60 counts as not fast: from 45 the entry goes to 60, and from there to 30,
  // not back to 45.
  const isFast = framerate === FAST_FRAMERATE;
  return {change: (): void => vm.setFramerate(isFast ? STANDARD_FRAMERATE : FAST_FRAMERATE), isFast};
}

export function useChangeUsername(): () => void {
  const dispatch = useAppDispatch();
  const isRunning = useAppSelector(state => state.scratchGui.vmStatus.running);
  const intl = useIntl();
  return () => {
    // In a browser the username stays fixed while the project runs. The early return also leaves
    // the menu open. The desktop app skips this check.
    if (isRunning && !isDesktopApp()) {
      alert(intl.formatMessage({
        id: 'zp.changeUsername.cannotChangeWhileRunning',
        defaultMessage: 'Username cannot be changed while the project is running.'
      }));
      return;
    }
    dispatch(openUsernameModal());
    dispatch(closeEditMenu());
  };
}

export function useCloudVariables() {
  const dispatch = useAppDispatch();
  const {cloud: enabled} = useAppSelector(state => state.scratchGui.zp);
  const hasEnteredEditor = useAppSelector(state => state.scratchGui.mode.hasEverEnteredEditor);
  // In a browser, having entered the editor once is enough to rule out cloud variables, even after
  // going back to the player.
  const canUse = isDesktopApp() || !hasEnteredEditor;
  const intl = useIntl();
  const toggle = (): void => {
    if (canUse) {
      dispatch(setCloud(!enabled));
      return;
    }
    alert(intl.formatMessage({
      id: 'zp.menuBar.cloudUnavailableAlert',
      defaultMessage: 'Cannot use cloud variables, most likely because you opened the editor.'
    }));
  };
  return {toggle, enabled, canUse};
}
