import {WindowManager} from '../../../ui/windows/window-manager';

const ownFrames = new Set<HTMLIFrameElement>();

/** Shows one of the application's own pages in a window of the editor. */
export function openInAppWindow(id: string, title: string, address: string, width: number, height: number): void {
  const present = WindowManager.getWindow(id);
  if (present) {
    present.show().bringToFront();
    return;
  }
  const frame = document.createElement('iframe');
  frame.src = address;
  frame.title = title;
  ownFrames.add(frame);
  frame.style.cssText = 'flex:1;width:100%;border:0;background:var(--ui-modal-background, white)';
  const onClose = (): void => void ownFrames.delete(frame);
  WindowManager.createWindow({id, title, width, height, minWidth: 400, minHeight: 300, onClose})
    .setContent(frame)
    .center()
    .show();
}

/** Whether a window message comes from this page itself, or from one of the application's pages in its windows. */
export function isFromOwnPage({source, origin}: MessageEvent): boolean {
  if (source === window) return origin === location.origin;
  return [...ownFrames].some(
    frame => frame.isConnected && frame.contentWindow === source && new URL(frame.src).origin === origin
  );
}
