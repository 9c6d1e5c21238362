import {APP_NAME} from '../../../../ui/desktop/brand';
import type {CollabError, CollabErrorCode} from '../../../base/rooms/collaboration';
import {MAX_ROOM_CODE} from './payload-checks';

export const makeCollabError = (code: CollabErrorCode, message: string): CollabError =>
  Object.assign(new Error(message), {collabCode: code});

/** "Cool-Cat-123" and "coolcat123" are one room. */
export const normalizeRoomCode = (code: string): string => code.replace(/[^A-Za-z0-9]/g, '').toLowerCase();

/** What speaks against a code, before anybody is asked. */
export function checkRoomCode(code: string): CollabError | null {
  // Letters that the room's name cannot have would fall away, and rooms of different names become one.
  if (/[^\P{L}A-Za-z]|[^\P{N}0-9]/u.test(code))
    return makeCollabError('INVALID_ROOM', 'A room code can only have the letters a to z and numbers.');
  if (!normalizeRoomCode(code))
    return makeCollabError('INVALID_ROOM', 'A room code needs at least one letter or number.');
  if (code.length > MAX_ROOM_CODE)
    return makeCollabError('INVALID_ROOM', `A room code can have at most ${MAX_ROOM_CODE} characters.`);
  return null;
}

/** Who has this id at the signalling server is the room's host. */
export const hostPeerIdFor = (code: string): string => `${APP_NAME}-collab-${normalizeRoomCode(code)}-host`;

export const clientPeerIdFor = (code: string): string =>
  `${APP_NAME}-collab-${normalizeRoomCode(code)}-user-${Date.now()}-${Math.random().toString(36).slice(2, 11)}`;
