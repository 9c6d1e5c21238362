import {textSetting} from '../../../ui/preferences/setting';
import {getDefaultAuthor, setDefaultAuthor} from './history/author';

export const getGitAuthorName = (): string => getDefaultAuthor().name;
export const setGitAuthorName = (name: string): void => setDefaultAuthor({...getDefaultAuthor(), name});
export const getGitAuthorEmail = (): string => getDefaultAuthor().email;
export const setGitAuthorEmail = (email: string): void => setDefaultAuthor({...getDefaultAuthor(), email});

export const defaultBranch = textSetting('vn:git-default-branch');
/** The branch that a new repository starts with. What the user has emptied stays empty. */
export const getGitDefaultBranch = (): string => defaultBranch.get() ?? 'main';
export const setGitDefaultBranch = (name: string): void => void defaultBranch.set(name);
