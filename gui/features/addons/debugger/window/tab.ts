import type {LucideIcon} from 'lucide-react';
import type {ComponentType} from 'react';

export interface DebuggerToolbarButton {
  label: string;
  icon?: LucideIcon;
  onClick(): void;
}

/** All that the debugger's window knows of a tab. */
export interface DebuggerTab {
  id: 'logs' | 'threads' | 'performance' | 'memory';
  label: string;
  icon: LucideIcon;
  content: HTMLElement;
  /** Draws itself into the content. */
  Filters?: ComponentType;
  buttons: readonly DebuggerToolbarButton[];
  /** After the content was placed in the window. */
  show(): void;
  /** Another tab is shown, or the window closes. */
  hide(): void;
  destroy(): void;
}
