/*
 * Gathers the editor's features into one list and, as a side effect of being loaded, registers
 * commands for the editor. Importing the list is therefore enough to have these commands in place,
 * and it happens once, since a module's body runs once. A feature's own module only describes what
 * it adds; without a place in the list its commands are not registered here.
 */
import {userAccount} from './accounts/feature';
import {debuggerFeature} from './addons/debugger/feature';
import {addons} from './addons/feature';
import {collaboration} from './collaboration/feature';
import {addCommands} from './commands/all-commands';
import {chatCommand, editCommands} from './commands/edit-commands';
import {fileCommands} from './commands/file-commands';
import {pageCommands} from './commands/page-commands';
import {projectCommands} from './commands/project-commands';
import {windowCommands} from './commands/window-commands';
import {bookmarks} from './components/bookmarks/feature';
import {connection} from './components/connection/feature';
import {customAssets} from './components/custom-assets/feature';
import {findBar} from './components/find-bar/feature';
import {fonts} from './components/fonts/feature';
import {help} from './components/help/feature';
import {libraries} from './components/library/feature';
import {projectAssets} from './components/project-assets/feature';
import {projectDetails} from './components/project-details/feature';
import {projectStatistics} from './components/project-statistics/feature';
import {settings} from './components/settings-modal/feature';
import {sounds} from './components/sound-tab/feature';
import {stageRecorder} from './components/stage-recorder/feature';
import {telemetry} from './components/telemetry/feature';
import {tutorials} from './components/tutorials/feature';
import {username} from './components/username/feature';
import {variableManager} from './components/variable-manager/feature';
import {community} from './community/feature';
import type {Feature} from './feature';
import {extensions} from './extensions/feature';
import {autosave} from './opening-and-saving/autosave/feature';
import {restorePoints} from './opening-and-saving/restore-points/feature';
import {sourceEditor} from './source-editor/feature';
import {versionControl} from './version-control/feature';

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
  extensions,
  findBar,
  fonts,
  help,
  libraries,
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

// Registered in one call: first the fixed groups, then the chat command, then the features'
// commands in the order of the list. A feature may have no commands; `?? []` then adds nothing,
// whereas without it flatMap would put undefined among the commands. So `extensions`, which brings
// only windows, adds none, while `username` and `variableManager` add one each.
addCommands([
  ...fileCommands,
  ...pageCommands,
  ...projectCommands,
  ...editCommands,
  ...windowCommands,
  chatCommand,
  ...features.flatMap(feature => feature.commands ?? [])
]);
