import type {VM} from '../vm/virtual-machine';

/** Space, arrows, Backspace, quote and slash would scroll the page, go back or open a search. */
const KEYS_OF_THE_BROWSER = [32, 37, 38, 39, 40, 8, 222, 191];

/** The running project hears every key that nothing else on the page is meant to receive. */
export function listenToKeyboard(vm: VM): () => void {
  const held = new Map<number, KeyboardEvent>();
  const post = (event: KeyboardEvent, isDown: boolean): void => {
    const key = !event.key || event.key === 'Dead' ? event.keyCode : event.key;
    vm.postIOData('keyboard', {key, keyCode: event.keyCode, isDown});
    if (isDown) held.set(event.keyCode, event);
    else held.delete(event.keyCode);
  };
  const press = (event: KeyboardEvent): void => {
    if (!isForProject(event.target)) return;
    post(event, true);
  };
  /** After everybody else on the page: who finds a key taken leaves it alone. */
  const keepFromBrowser = (event: KeyboardEvent): void => {
    if (!isForProject(event.target)) return;
    if (KEYS_OF_THE_BROWSER.includes(event.keyCode) || isSelectAll(event)) event.preventDefault();
  };
  // A key may be let go while a field has the focus.
  const release = (event: KeyboardEvent): void => {
    post(event, false);
    // macOS does not report the release of keys that were pressed with Command.
    if (event.key === 'Meta') releaseAll();
  };
  // Another window, or a dialog of the system, gets the releases of what is held now.
  const releaseAll = (): void => {
    for (const event of held.values()) post(event, false);
  };
  document.addEventListener('keydown', press);
  document.addEventListener('keyup', release);
  window.addEventListener('keydown', keepFromBrowser);
  window.addEventListener('blur', releaseAll);
  window.addEventListener('click', leaveButton);
  return () => {
    document.removeEventListener('keydown', press);
    document.removeEventListener('keyup', release);
    window.removeEventListener('keydown', keepFromBrowser);
    window.removeEventListener('blur', releaseAll);
    window.removeEventListener('click', leaveButton);
  };
}

/** It would mark the names of all buttons. */
const isSelectAll = ({ctrlKey, metaKey, code}: KeyboardEvent): boolean => (ctrlKey || metaKey) && code === 'KeyA';

/** Blocks that were pressed last have the focus, but no use for the keys of a game. */
function isForProject(target: EventTarget | null): boolean {
  if (target === document || target === document.body) return true;
  return target instanceof SVGElement && target.closest('.injectionDiv') !== null;
}

/**
 * A button pressed with the mouse, such as the green flag, must not keep the keys that are meant for the project. Menus
 * keep theirs, however they were opened.
 */
function leaveButton({detail: isByPointer}: MouseEvent): void {
  const focused = document.activeElement as HTMLElement | null;
  const isButton =
    focused?.matches('button, [role="tab"], [role="button"]') && !focused.closest('.addon-window, [role="menu"]');
  if (isByPointer && isButton) focused?.blur();
}
