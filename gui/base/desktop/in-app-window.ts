import {WindowManager} from '../../../ui/windows/window-manager';
import {handleKey} from '../shortcuts/engine';

/** By the id of their windows. */
const ownFrames = new Map<string, HTMLIFrameElement>();

/** Shows one of the application's own pages in a window of the editor. */
export function openInAppWindow(id: string, title: string, address: string, width: number, height: number): void {
  const present = WindowManager.getWindow(id);
  if (present) {
    // The page may be asked for another place in it.
    if (new URL(address).hash) ownFrames.get(id)!.src = address;
    present.show().bringToFront();
    return;
  }
  const frame = document.createElement('iframe');
  frame.src = address;
  frame.title = title;
  ownFrames.set(id, frame);
  frame.style.cssText = 'flex:1;width:100%;border:0;background:var(--ui-modal-background, white)';
  // Keys that are pressed in a frame stay in it. The addons page lies beside the editor, which can listen to it.
  frame.addEventListener('load', () =>
    frame.contentDocument?.addEventListener('keydown', event => {
      if (event.defaultPrevented || event.isComposing) return;
      if (event.key === 'Escape') WindowManager.closeWindow(id);
      else handleKey(event);
    })
  );
  const onClose = (): void => void ownFrames.delete(id);
  WindowManager.createWindow({id, title, width, height, minWidth: 400, minHeight: 300, onClose})
    .setContent(frame)
    .center()
    .show();
}

/** Whether a window message comes from this page itself, or from one of the application's pages in its windows. */
export function isFromOwnPage({source, origin}: MessageEvent): boolean {
  if (source === window) return origin === location.origin;
  return [...ownFrames.values()].some(
    frame => frame.isConnected && frame.contentWindow === source && new URL(frame.src).origin === origin
  );
}

/** The user has pressed Escape in one of these pages. */
export function closeWindowOf(page: MessageEventSource | null): void {
  for (const [id, frame] of ownFrames) if (frame.contentWindow === page) WindowManager.closeWindow(id);
}
