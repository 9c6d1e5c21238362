/*
 * Hands over the addon's one stylesheet under the name its manifest lists.
 */
import style from './userstyle.css?inline';

export const resources = {'userstyle.css': style};
