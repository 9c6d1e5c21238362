import type {ComponentType} from 'react';
import type {Stop} from '../common/event-emitter';
import type {Command, Editor} from './commands/command';
import {bookmarks} from './components/bookmarks/feature';
import {connection} from './components/connection/feature';
import {customAssets} from './components/custom-assets/feature';
import {findBar} from './components/find-bar/feature';
import {fonts} from './components/fonts/feature';
import {libraries} from './components/library/feature';
import {projectAssets} from './components/project-assets/feature';
import {projectStatistics} from './components/project-statistics/feature';
import {settings} from './components/settings-modal/feature';
import {sounds} from './components/sound-tab/feature';
import {variableManager} from './components/variable-manager/feature';
import {extensions} from './extensions/feature';
import type {WindowId} from './reducers/modals';

export type WindowLoader = () => Promise<{default: ComponentType}>;

/** What a part of the editor adds to it. Each exports one such record from a file of its own folder. */
export interface Feature {
  commands?: readonly Command[];
  /** Windows by id: `openModal` and `closeModal` take it. Their code loads when they first open. */
  windows?: Partial<Record<WindowId, WindowLoader>>;
  /** Called when the editor is there. What it answers is called when the editor goes. */
  start?(editor: Editor): Stop;
}

/** Every feature has one line here. */
export const features: readonly Feature[] = [
  bookmarks,
  connection,
  customAssets,
  extensions,
  findBar,
  fonts,
  libraries,
  projectAssets,
  projectStatistics,
  settings,
  sounds,
  variableManager
];

export const featureCommands = (): Command[] => features.flatMap(feature => feature.commands ?? []);
