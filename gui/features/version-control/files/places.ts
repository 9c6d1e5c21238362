/** The working tree. What git keeps stands in its folder ".git". */
export const REPO_DIR = '/repo';
export const GIT_DIR = `${REPO_DIR}/.git`;
/** Has the newest commits that a saved project file holds. */
export const SAVED_HEADS = `${GIT_DIR}/saved-heads.json`;
/** Has the commit with which the editor began by itself, because the project was to be shown as text. */
export const FIRST_HEADS = `${GIT_DIR}/first-heads.json`;
/** Says which files of the tree are not part of the project as they are there. */
export const UNAPPLIED = `${GIT_DIR}/unapplied.json`;
/** Has text that nobody has saved yet. It stands beside the repository, as it must not travel in project files. */
export const TYPED = '/typed.json';
/** In the page's storage: the last pages whose users left without their text. */
export const GIVEN_UP = 'vn:text-given-up';
