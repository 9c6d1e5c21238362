import type {ComponentType} from 'react';
import type {Command} from './commands/command';
import {fonts} from './components/fonts/feature';
import {settings} from './components/settings-modal/feature';
import {libraries} from './components/library/feature';
import {sounds} from './components/sound-tab/feature';
import {extensions} from './extensions/feature';
import type {WindowId} from './reducers/modals';

export type WindowLoader = () => Promise<{default: ComponentType}>;

/** What a part of the editor adds to it. Each exports one such record from a file of its own folder. */
export interface Feature {
  commands?: readonly Command[];
  /** Windows by id: `openModal` and `closeModal` take it. Their code loads when they first open. */
  windows?: Partial<Record<WindowId, WindowLoader>>;
}

/** Every feature has one line here. */
export const features: readonly Feature[] = [
  extensions,
  libraries,
  sounds,
  settings,
  fonts
];

export const featureCommands = (): Command[] => features.flatMap(feature => feature.commands ?? []);
