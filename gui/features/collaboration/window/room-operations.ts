import type {Privacy} from '../../../base/rooms/collaboration';

/** What the window asks of the collaboration manager. Failures reach it through the store. */
export interface RoomOperations {
  join(roomId: string): Promise<void>;
  create(roomId: string): Promise<void>;
  cancel(): void;
  leave(): void;
  kick(id: string): void;
  approve(id: string): void;
  deny(id: string): void;
  changePrivacy(privacy: Privacy): void;
}
