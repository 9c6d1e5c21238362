/** Addresses are settings of the build, or of tests through the desktop bridge. Without one, what needs it is off. */
const address = (name: string): string =>
  globalThis.window?.EditorPreload?.addresses?.[name] ?? import.meta.env?.[`VITE_${name}`] ?? '';

export const APP_NAME = 'Ovelt';
export const FEEDBACK_URL = address('FEEDBACK_URL');
export const GITHUB_URL = address('GITHUB_URL');
/** Where projects become programs outside the application. */
export const PACKAGER_URL = address('PACKAGER_URL');

/** Servers of projects and of their files, without a slash at the end. */
export const SCRATCH_PROJECT_HOST = address('SCRATCH_PROJECT_HOST');
export const SCRATCH_ASSET_HOST = address('SCRATCH_ASSET_HOST');
export const OVELT_ASSET_HOST = address('OVELT_ASSET_HOST');
/** Two mirrors that tell the facts of a project, parted by a blank. */
export const SCRATCH_API_MIRRORS = address('SCRATCH_API_MIRRORS').split(' ').filter(Boolean);
/** Host name of the website whose projects open without a question about their platform. */
export const FAMILY_HOST = address('FAMILY_HOST');
/** Tells how often a project of the website has been looked at. */
export const VIEW_COUNTER_HOST = address('VIEW_COUNTER_HOST');
export const DOCUMENTATION_URL = address('DOCUMENTATION_URL');
/** Origins of pages that may embed the editor and hand it projects, parted by blanks. */
export const TRUSTED_EMBEDDERS = address('TRUSTED_EMBEDDERS').split(' ').filter(Boolean);

/** The tool that mends damaged projects, and where to report those that it cannot mend. */
export const REPAIR_TOOL_URL = address('REPAIR_TOOL_URL');
export const REPAIR_TOOL_ISSUES_URL = address('REPAIR_TOOL_ISSUES_URL');
