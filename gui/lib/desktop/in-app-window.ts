import {WindowManager} from '../../../ui/windows/window-manager';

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
