import type {Feature} from '../../base/feature';

/** The window that finds and connects the device of a hardware extension. */
export const connection: Feature = {
  windows: {connectionModal: () => import('./connection-modal')}
};
