/*
 * Keeps the name and e-mail for commits in one stored setting; each field is checked alone, and
 * anything but a string becomes an empty one.
 */
import {jsonSetting} from '../../../../ui/preferences/setting';
import type {Author} from '../tree-interface';

const toText = (value: unknown): string => (typeof value === 'string' ? value : '');

/** Whose name stands in commits. */
export const author = jsonSetting<Author>('vn:git-author', {name: '', email: ''}, stored => ({
  name: toText(stored.name),
  email: toText(stored.email)
}));

export const getDefaultAuthor = author.get;
export const setDefaultAuthor = ({name, email}: Author): void => void author.set({name, email});
