/*
 * Plays the browser's network events into the class through a plain emitter, and asks for answers
 * both after and before they are known.
 */
import {expect, it} from 'vitest';
import {EventEmitter} from '../../common/event-emitter';
import {MarkedAnswers} from './marked-answers';
import {MARK} from './marked-request';
import type {Protocol} from './protocol';

it('tells what a server has answered, and at once that none was reached', async () => {
  const protocol = new EventEmitter();
  const answers = new MarkedAnswers(protocol as unknown as Protocol);
  // Without a status only the failure is told, which is kept as null and makes `get` throw.
  const end = (requestId: string, status?: number): void => {
    protocol.emit('Network.requestWillBeSent', {requestId, request: {urlFragment: `#${MARK}${requestId}`}});
    if (status) protocol.emit('Network.responseReceivedExtraInfo', {requestId, statusCode: status, headers: {}});
    // Also of an answer that the page may not read.
    protocol.emit('Network.loadingFailed', {requestId});
  };
  end('unread', 200);
  expect(await answers.get(`${MARK}unread`)).toEqual({status: 200});
  end('offline');
  await expect(answers.get(`${MARK}offline`)).rejects.toThrow('No server has answered');
  // Here `get` is already waiting when the failure comes, which must end its wait early.
  const asked = answers.get(`${MARK}later`);
  end('later');
  await expect(asked).rejects.toThrow('No server has answered');
});
