/*
 * Lets its page wait for getInfo and later send done or continueAnyways.
 */
import type {MigratePreload} from '../common/desktop-bridge';
import {call, callHeld, publish} from './publish';

publish('MigratePreload', {
  getInfo: callHeld('getInfo'),
  done: call('done'),
  continueAnyways: call('continueAnyways')
} satisfies MigratePreload);
