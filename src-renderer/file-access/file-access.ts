/*
 * Lists paths on the page and rebuilds, after each one, a single command that covers all of them
 * so far. Paths come from init() and later through the listener, and both go through addPath().
 */
import type {FileAccessPreload as Preload} from '../../common/desktop-bridge';
import {append, byId, createTexts, fillTexts} from '../shared/texts';
import {getGrantCommand} from './grant-command';

declare const FileAccessPreload: Preload;

const paths: string[] = [];
FileAccessPreload.onNewPath(addPath);
const {locale, strings, APP_NAME, FLATPAK_ID, initialPaths} = FileAccessPreload.init();
document.documentElement.lang = locale;
fillTexts(createTexts(strings, {APP_NAME}));
initialPaths.forEach(addPath);

function addPath(path: string): void {
  paths.push(path);
  append(append(byId('paths'), 'li'), 'code', path);
  byId('command').textContent = getGrantCommand(paths, FLATPAK_ID);
}
