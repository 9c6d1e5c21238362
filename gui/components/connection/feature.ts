import type {Feature} from '../../features';

/** The window that finds and connects the device of a hardware extension. */
export const connection: Feature = {
  windows: {connectionModal: () => import('./connection-modal')}
};
