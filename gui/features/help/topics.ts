import {debuggerTopic} from '../addons/debugger/help-topic';
import {collaborationTopic} from '../collaboration/help-topic';
import {autosaveTopic} from '../../opening-and-saving/autosave/help-topic';
import {backpackTopic} from '../../panes/backpack/help-topic';
import {bookmarksTopic} from '../bookmarks/help-topic';
import {findTopic} from '../find-bar/help-topic';
import {recorderTopic} from '../stage-recorder/help-topic';
import {variableManagerTopic} from '../variable-manager/help-topic';
import type {Topic} from '../../base/topic';
import {blockTopics} from './topics/blocks';
import {editorTopics} from './topics/editor';
import {furtherTopics} from './topics/further';
import {mediaTopics} from './topics/media';

/** In their order within each category. A feature that has a topic keeps it in its own folder and adds a line here. */
export const topics: readonly Topic[] = [
  ...editorTopics,
  ...mediaTopics,
  backpackTopic,
  findTopic,
  autosaveTopic,
  collaborationTopic,
  ...blockTopics,
  ...furtherTopics,
  variableManagerTopic,
  bookmarksTopic,
  debuggerTopic,
  recorderTopic
];
