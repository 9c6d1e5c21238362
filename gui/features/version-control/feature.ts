/*
 * Joins version control to the editor: importing this module fills two hooks of the project
 * services, and the exported object offers its commands and window.
 */
import type {Feature} from '../../base/feature';
import {projectServices} from '../../opening-and-saving/project-services';
import {mayHaveRepository} from './may-have-repository';
import {gitTokenHolder} from './remotes/git-token';
import {followFileMenu, menuCommands} from './menu-commands';

// The Git code is imported at the first call, not with this module.
projectServices.versionControl = () => import('./git-operations');
projectServices.mayHaveRepository = mayHaveRepository;

/** The versions of a project, and the Git servers that share them. */
export const versionControl: Feature = {
  commands: menuCommands,
  windows: {gitModal: () => import('./window/window')},
  start(editor) {
    void gitTokenHolder.load();
    return followFileMenu(editor);
  }
};
