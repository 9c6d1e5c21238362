import type {ComponentType} from 'react';
import type {Stop} from '../../common/event-emitter';
import type {Command, Editor} from './commands/command';
import type {EditorProps} from './editor-props';
import type {WindowId} from './reducers/modals';

export type WindowLoader = () => Promise<{default: ComponentType}>;

/** What a part of the editor adds to it. Each exports one such record from a file of its own folder. */
export interface Feature {
  commands?: readonly Command[];
  /** Windows by id: `openModal` and `closeModal` take it. Their code loads when they first open. */
  windows?: Partial<Record<WindowId, WindowLoader>>;
  /** Always there over the editor, which hands on what its page has told it. */
  Overlay?: ComponentType<EditorProps>;
  /** Stands in the menu bar, at the place that `ui/preferences/menu-bar-layout.ts` gives its `data-vn-item`. */
  BarItem?: ComponentType;
  /** At the end of the menu bar, where people are shown. */
  AccountItem?: ComponentType;
  /** Called when the editor is there. What it answers is called when the editor goes. */
  start?(editor: Editor): Stop;
}
