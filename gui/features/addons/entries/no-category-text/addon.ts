/*
 * Hands over the stylesheet as text, under the name the manifest lists.
 */
import style from './style.css?inline';

export const resources = {'style.css': style};
