/*
 * Gathers the features of the editor in one ordered list and, as soon as the module is loaded,
 * registers their commands together with those of the page. The list is both exported and read
 * here: its order is also the order in which the features' commands are registered. Code that
 * relies on the registered commands therefore has to import this module first, if only for its
 * side effect.
 */
import {userAccount} from '../features/accounts/feature';
import {debuggerFeature} from '../features/addons/debugger/feature';
import {addons} from '../features/addons/feature';
import {collaboration} from '../features/collaboration/feature';
import {addCommands} from '../base/commands/all-commands';
import {chatCommand, editCommands} from './commands/edit-commands';
import {fileCommands} from './commands/file-commands';
import {pageCommands} from './commands/page-commands';
import {projectCommands} from './commands/project-commands';
import {windowCommands} from './commands/window-commands';
import {bookmarks} from '../features/bookmarks/feature';
import {connection} from '../features/connection/feature';
import {customAssets} from '../features/custom-assets/feature';
import {findBar} from '../features/find-bar/feature';
import {fonts} from '../features/fonts/feature';
import {help} from '../features/help/feature';
import {libraries} from '../features/library/feature';
import {projectAssets} from '../features/project-assets/feature';
import {projectDetails} from '../features/project-details/feature';
import {projectStatistics} from '../features/project-statistics/feature';
import {settings} from '../features/settings-window/feature';
import {sounds} from '../panes/sounds/feature';
import {stageRecorder} from '../features/stage-recorder/feature';
import {telemetry} from '../features/telemetry/feature';
import {tutorials} from '../features/tutorials/feature';
import {username} from '../features/username/feature';
import {variableManager} from '../features/variable-manager/feature';
import {community} from '../features/community/feature';
import type {Feature} from '../base/feature';
import {extensions} from '../features/extensions/feature';
import {autosave} from '../opening-and-saving/autosave/feature';
import {restorePoints} from '../opening-and-saving/restore-points/feature';
import {sourceEditor} from '../features/source-editor/feature';
import {versionControl} from '../features/version-control/feature';

/** Every feature has one line here. */
export const features: readonly Feature[] = [
  addons,
  autosave,
  bookmarks,
  collaboration,
  community,
  connection,
  customAssets,
  debuggerFeature,
  findBar,
  fonts,
  help,
  libraries,
  // The page of shortcuts lists its keys after those of the libraries.
  extensions,
  projectAssets,
  projectDetails,
  projectStatistics,
  restorePoints,
  settings,
  sounds,
  sourceEditor,
  stageRecorder,
  telemetry,
  tutorials,
  userAccount,
  username,
  variableManager,
  versionControl
];

// The page's own commands come first, then those of the features in the order of the list, so
// moving a line above also moves its commands. A feature without commands adds nothing.
// chatCommand is kept apart from editCommands, though both come from one module, so that it
// follows the window commands.
addCommands([
  ...fileCommands,
  ...pageCommands,
  ...projectCommands,
  ...editCommands,
  ...windowCommands,
  chatCommand,
  ...features.flatMap(feature => feature.commands ?? [])
]);
