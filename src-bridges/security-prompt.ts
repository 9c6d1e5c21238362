/*
 * Lets its page wait for init, report ready, and answer with allow or deny.
 */
import type {SecurityPromptPreload} from '../common/desktop-bridge';
import {call, callHeld, publish} from './publish';

publish('SecurityPromptPreload', {
  init: callHeld('init'),
  ready: call('ready'),
  allow: call('allow'),
  deny: call('deny')
} satisfies SecurityPromptPreload);
