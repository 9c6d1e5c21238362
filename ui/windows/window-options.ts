import {nextWindowId, type StackedWindow} from './window-stack';

export interface WindowOptions {
  /** Key in the registry; a number of its own when absent. */
  id?: string;
  title?: string;
  /** Texts of the buttons: window-minimize, window-maximize, window-restore, window-close. */
  msg?: (id: string) => string;
  width?: number;
  height?: number;
  minWidth?: number;
  minHeight?: number;
  maxWidth?: number;
  maxHeight?: number;
  /** From the page's top left corner; near it when absent. */
  x?: number;
  y?: number;
  resizable?: boolean;
  closable?: boolean;
  minimizable?: boolean;
  maximizable?: boolean;
  modal?: boolean;
  className?: string;
  /** The minimise button closes the window. */
  destroyOnMinimize?: boolean;
  alwaysOnTop?: boolean;
  /** Asked before the window closes; false keeps it open. */
  onClose?: () => unknown;
  onMinimize?: () => void;
  onMaximize?: () => void;
  onRestore?: () => void;
  /** After the user resized or moved the window, at most once a frame. */
  onResize?: (width: number, height: number) => void;
  onMove?: (x: number, y: number) => void;
}

const nothing = (): void => {};
const somewhere = (): number => 50 + Math.random() * 100;

/** Everything that was not given, or given as 0 or the like, takes its default. */
function withDefaults(options: WindowOptions) {
  return {
    title: options.title || 'Addon Window',
    width: options.width || 400,
    height: options.height || 300,
    minWidth: options.minWidth || 200,
    minHeight: options.minHeight || 150,
    maxWidth: options.maxWidth || Infinity,
    maxHeight: options.maxHeight || Infinity,
    x: options.x || somewhere(),
    y: options.y || somewhere(),
    resizable: options.resizable !== false,
    closable: options.closable !== false,
    minimizable: options.minimizable !== false,
    maximizable: options.maximizable !== false,
    modal: options.modal === true,
    className: options.className || '',
    destroyOnMinimize: options.destroyOnMinimize === true,
    alwaysOnTop: options.alwaysOnTop === true,
    onClose: options.onClose || nothing,
    onMinimize: options.onMinimize || nothing,
    onMaximize: options.onMaximize || nothing,
    onRestore: options.onRestore || nothing,
    onResize: options.onResize || nothing,
    onMove: options.onMove || nothing
  };
}

/** The options as fields of a window, which callers read and write. */
const WindowFields = class {
  constructor(options: WindowOptions) {
    Object.assign(this, withDefaults(options));
  }
} as new (options: WindowOptions) => ReturnType<typeof withDefaults>;

/** What windows inside the page and native ones have in common. */
export class WindowBase extends WindowFields implements StackedWindow {
  readonly id: string;
  isVisible = false;
  isMinimized = false;
  isMaximized = false;
  isDestroying = false;
  zIndex = 0;
  readonly element = document.createElement('div');
  readonly headerElement = document.createElement('div');
  readonly contentElement = document.createElement('div');

  constructor(options: WindowOptions) {
    super(options);
    this.id = options.id || nextWindowId();
  }
}
