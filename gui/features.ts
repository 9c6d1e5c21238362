import type {ComponentType} from 'react';
import type {Command} from './commands/command';
import type {ModalId} from './reducers/modals';

export type WindowLoader = () => Promise<{default: ComponentType}>;

/** What a part of the editor adds to it. Each exports one such record from a file of its own folder. */
export interface Feature {
  commands?: readonly Command[];
  /** Windows by the flag of the store that opens them. Their code loads when they first open. */
  windows?: Partial<Record<ModalId, WindowLoader>>;
}

/** Every feature has one line here. */
export const features: readonly Feature[] = [];

export const featureCommands = (): Command[] => features.flatMap(feature => feature.commands ?? []);
