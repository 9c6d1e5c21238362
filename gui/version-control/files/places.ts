/** The working tree. What git keeps stands in its folder ".git". */
export const REPO_DIR = '/repo';
export const GIT_DIR = `${REPO_DIR}/.git`;
