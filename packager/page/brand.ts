import {addresses} from '../../ui/desktop/brand';

export const APP_NAME = 'Ovelt Packager';

export const FEEDBACK_PRIMARY = {name: 'Ovelt Forum', link: addresses.feedback};
export const FEEDBACK_SECONDARY = {name: 'Issues', link: addresses.issueTracker};

/** The address of a page of the documentation; empty when there is no such site. */
export const documentationPage = (path: string): string =>
  addresses.documentation && new URL(path, `${addresses.documentation}/`).href;
