import type {ComponentType} from 'react';
import type {Stop} from '../common/event-emitter';
import {userAccount} from './accounts/feature';
import {debuggerFeature} from './addons/debugger/feature';
import {addons} from './addons/feature';
import {collaboration} from './collaboration/feature';
import type {Command, Editor} from './commands/command';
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
import type {EditorProps} from './containers/editor-props';
import {extensions} from './extensions/feature';
import {autosave} from './opening-and-saving/autosave/feature';
import {restorePoints} from './opening-and-saving/restore-points/feature';
import {sourceEditor} from './source-editor/feature';
import type {WindowId} from './reducers/modals';
import {versionControl} from './version-control/feature';

export type WindowLoader = () => Promise<{default: ComponentType}>;

/** What a part of the editor adds to it. Each exports one such record from a file of its own folder. */
export interface Feature {
  commands?: readonly Command[];
  /** Windows by id: `openModal` and `closeModal` take it. Their code loads when they first open. */
  windows?: Partial<Record<WindowId, WindowLoader>>;
  /** Always there over the editor, which hands on what its page has told it. */
  Overlay?: ComponentType<EditorProps>;
  /** Stands in the menu bar, at the place that `ui/preferences/menu-bar-layout.ts` gives its `data-vn-item`. */
  BarItem?: ComponentType;
  /** At the end of the menu bar, where people are shown. */
  AccountItem?: ComponentType;
  /** Called when the editor is there. What it answers is called when the editor goes. */
  start?(editor: Editor): Stop;
}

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

export const featureCommands = (): Command[] => features.flatMap(feature => feature.commands ?? []);
