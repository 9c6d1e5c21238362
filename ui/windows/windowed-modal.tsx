import {CircleQuestionMark} from 'lucide-react';
import {useEffect, useLayoutEffect, useRef, useState, type ReactNode, type RefObject} from 'react';
import {createPortal} from 'react-dom';
import {FormattedMessage} from 'react-intl';
import {AddonSlot} from '../controls/addon-slot';
import {useLatest} from '../hooks/use-latest';
import {useComeToFront} from './asked-for';
import {WindowManager, type AnyWindow} from './window-manager';
import styles from './windowed-modal.module.css';

export interface WindowedModalProps {
  id: string;
  /** The window's title, when it is a text. */
  contentLabel: ReactNode;
  /** The user closes the window; false keeps it open. */
  onRequestClose?: () => unknown;
  /** False hides the window without closing it. */
  visible?: boolean;
  width?: number;
  height?: number;
  minWidth?: number;
  minHeight?: number;
  maxWidth?: number;
  maxHeight?: number;
  resizable?: boolean;
  maximizable?: boolean;
  minimizable?: boolean;
  /** As large as the page allows, up to 1200 by 800. */
  fullScreen?: boolean;
  centered?: boolean;
  /** A row above the content, with label, picture and Help button. */
  showHeader?: boolean;
  headerImage?: string;
  onHelp?: () => void;
  className?: string;
  children?: ReactNode;
}

/** Questions that must not disappear behind another window. */
const onTopIds = ['unknownPlatformModal', 'securitymanagermodal'];
/** Windows that are as high as what they say. */
const fittedIds = ['simpleDialog', 'vnProjectThemeModal', 'promptModal', 'usernameModal'];

/** A dialog of the editor in a window that the user can move, resize and close. Lives as long as it is mounted. */
export function WindowedModal(props: WindowedModalProps) {
  const {id, visible = true, contentLabel} = props;
  const title = typeof contentLabel === 'string' ? contentLabel : 'Dialog';
  const [container] = useState(createContainer);
  const host = useRef<AnyWindow | null>(null);
  const latest = useLatest(props);

  useLayoutEffect(() => {
    if (!visible) {
      host.current?.hide();
      return;
    }
    const isClosed = !host.current || host.current.isDestroying;
    if (isClosed) {
      host.current = createModalWindow(latest.current, () => latest.current.onRequestClose?.() !== false);
      host.current.setContent(container);
    }
    host.current!.show();
    if (isClosed && (latest.current.centered || fittedIds.includes(id))) host.current!.center();
  }, [id, visible, container, latest]);

  useLayoutEffect(
    () => () => {
      // While the focus is still inside, so that it goes back to where it was.
      host.current?.destroy(false);
      // What the user saw stays while the window fades out, though its components are gone.
      container.replaceWith(container.cloneNode(true));
    },
    [container]
  );

  useComeToFront(host);
  useEffect(() => {
    host.current?.setTitle(title);
  }, [title]);

  useCloseOnBack(id, visible, latest);

  return createPortal(<ModalContent {...props} />, container);
}

function createContainer(): HTMLElement {
  const container = document.createElement('div');
  container.className = `modal-window-content windowed-modal-content ${styles.content}`;
  return container;
}

function ModalContent({showHeader, headerImage, onHelp, contentLabel, children}: WindowedModalProps) {
  return (
    <>
      {showHeader && (
        <div className={styles.header}>
          {headerImage && <img src={headerImage} alt="" draggable={false} />}
          <b>{contentLabel}</b>
          {onHelp && (
            <button type="button" className="button button-quiet" onClick={onHelp}>
              <CircleQuestionMark size={16} />
              <FormattedMessage id="gui.modal.help" defaultMessage="Help" description="Help button in modal" />
            </button>
          )}
        </div>
      )}
      <div className={styles.body}>
        {children}
        <AddonSlot name="dialog-body" />
      </div>
    </>
  );
}

function createModalWindow(props: WindowedModalProps, onClose: () => boolean): AnyWindow {
  const {id, contentLabel, className = '', fullScreen, minWidth = 400, minHeight = 300} = props;
  const isFitted = fittedIds.includes(id);
  return WindowManager.createWindow({
    id,
    title: typeof contentLabel === 'string' ? contentLabel : 'Dialog',
    width: fullScreen ? Math.min(1200, innerWidth - 100) : props.width || 600,
    height: fullScreen ? Math.min(800, innerHeight - 100) : props.height || 500,
    minWidth,
    minHeight,
    maxWidth: props.maxWidth,
    maxHeight: props.maxHeight,
    resizable: props.resizable,
    maximizable: props.maximizable !== false && !isFitted,
    minimizable: props.minimizable !== false && !isFitted,
    className: `modal-window ${isFitted ? 'fits-content ' : ''}${className}`,
    modal: true,
    alwaysOnTop: onTopIds.includes(id),
    destroyOnMinimize: true,
    onClose,
    onMove: followWindow,
    onResize: followWindow
  });
}

/** A field that is being edited on a block inside the window goes with its block. */
function followWindow(): void {
  const {ScratchBlocks} = window as {ScratchBlocks?: {WidgetDiv?: {repositionForWindowResize?: () => void}}};
  ScratchBlocks?.WidgetDiv?.repositionForWindowResize?.();
}

/** The page's Back closes the dialog in place of leaving the editor. */
function useCloseOnBack(id: string, visible: boolean, latest: RefObject<WindowedModalProps>): void {
  useEffect(() => {
    if (!visible) return undefined;
    const entry = `modal-${id}`;
    if (history.state === entry) history.replaceState(entry, entry);
    else history.pushState(entry, entry);
    const close = (): void => {
      latest.current.onRequestClose?.();
    };
    window.addEventListener('popstate', close);
    return () => window.removeEventListener('popstate', close);
  }, [id, visible, latest]);
}
