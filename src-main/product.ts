import description from '../package.json';

export const PLATFORM_NAME = 'Ovelt';
export const APP_NAME = 'Ovelt Desktop';
export const PACKAGER_NAME = 'Ovelt Packager';

/** What the package description says about this build. */
export const build: {
  name: string;
  version: string;
  /** Distribution id. */
  zp_dist?: string;
  /** May look for updates. */
  zp_update?: boolean;
  /** Warns where a build for older systems runs on a newer one. */
  zp_warn_legacy?: boolean;
} = description;
