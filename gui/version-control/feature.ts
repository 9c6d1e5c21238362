import type {Feature} from '../features';
import {gitTokenHolder} from './remotes/git-token';
import {followFileMenu, menuCommands} from './menu-commands';

/** The versions of a project, and the Git servers that share them. */
export const versionControl: Feature = {
  commands: menuCommands,
  windows: {gitModal: () => import('./window/window')},
  start(editor) {
    void gitTokenHolder.load();
    return followFileMenu(editor);
  }
};
