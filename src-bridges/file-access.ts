/*
 * Lets its page wait for init and listen for each newPath message.
 */
import type {FileAccessPreload} from '../common/desktop-bridge';
import {callHeld, publish} from './publish';

publish('FileAccessPreload', {
  init: callHeld('init'),
  onNewPath: callback => shell.on('newPath', callback)
} satisfies FileAccessPreload);
