/*
 * Lets its page wait for strings and info, then send download or ignore.
 */
import type {UpdatePreload} from '../common/desktop-bridge';
import {call, callHeld, publish} from './publish';

publish('UpdatePreload', {
  getStrings: callHeld('getStrings'),
  getInfo: callHeld('getInfo'),
  download: call('download'),
  ignore: call('ignore')
} satisfies UpdatePreload);
