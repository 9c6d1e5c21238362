/** The working tree. What git keeps stands in its folder ".git". */
export const REPO_DIR = '/repo';
export const GIT_DIR = `${REPO_DIR}/.git`;
/** Has the newest commits that a saved project file holds. */
export const SAVED_HEADS = `${GIT_DIR}/saved-heads.json`;
/** Has the commit with which the editor began by itself, because the project was to be shown as text. */
export const FIRST_HEADS = `${GIT_DIR}/first-heads.json`;
