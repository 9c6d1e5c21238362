/*
 * Holds the texts of the collaboration interface as react-intl descriptors, each an id with an
 * English default. One table is keyed by where a text is used, the other by what went wrong, so
 * that an error code or a reason from the host can serve directly as the key. Because of `as const
 * satisfies`, each entry is checked to be a descriptor while the exact keys and ids stay known to
 * the type checker: a misspelt key fails when compiling.
 */
import type {MessageDescriptor} from 'react-intl';

/**
 * Words in braces are filled in by name when a text is formatted: with roomId "abc", hostRoom
 * reads Host room "abc". The names differ between entries: kickUser takes username, projectOpened
 * takes name, deleted takes name and item. Translations are found by id, not by key, and the two
 * can differ, as in copied with its urlCopied; a new id without a translation falls back to the
 * English default. noServer is used again in failures, so a change to it shows in both. Limits
 * such as 500 and 64 characters are plain text and follow no constant.
 */
export const messages = {
  title: {id: 'gui.collaboration.title', defaultMessage: 'Live Collaboration'},
  noServer: {id: 'gui.collaboration.noServer', defaultMessage: 'No collaboration server is set.'},
  yourName: {id: 'gui.collaboration.currentUsername', defaultMessage: 'You will be known as: {username}'},
  changeUsername: {id: 'zp.menuBar.changeUsername', defaultMessage: 'Change Username'},
  roomPlaceholder: {id: 'gui.collaboration.roomIdPlaceholder', defaultMessage: 'Enter room ID...'},
  hostRoom: {id: 'gui.collaboration.hostRoom', defaultMessage: 'Host room "{roomId}"'},
  createRoom: {id: 'gui.collaboration.createRoom', defaultMessage: 'Create New Room'},
  privacy: {id: 'gui.collaboration.roomPrivacySettings', defaultMessage: 'Room Privacy'},
  kick: {id: 'gui.collaboration.kick', defaultMessage: 'Kick'},
  kickUser: {id: 'gui.collaboration.kickUser', defaultMessage: 'Kick {username}'},
  approveUser: {id: 'gui.collaboration.approveUser', defaultMessage: 'Approve {username}'},
  denyUser: {id: 'gui.collaboration.denyUser', defaultMessage: 'Deny {username}'},
  wantsToJoin: {id: 'gui.collaboration.wantsToJoin', defaultMessage: '{username} asks to join'},
  copied: {id: 'gui.collaboration.urlCopied', defaultMessage: 'Copied to the clipboard'},
  copyFailed: {
    id: 'gui.collaboration.copyFailed',
    defaultMessage: 'It could not be copied. Please copy the room ID by hand.'
  },
  userDisconnected: {id: 'gui.collaboration.userDisconnected', defaultMessage: '{username} disconnected'},
  disconnected: {id: 'gui.collaboration.disconnected', defaultMessage: 'Disconnected from collaboration room'},
  reconnecting: {id: 'gui.collaboration.reconnecting', defaultMessage: 'Connecting again…'},
  leaveRoom: {id: 'gui.collaboration.leaveRoom', defaultMessage: 'Leave Room'},
  reconnected: {id: 'gui.collaboration.reconnected', defaultMessage: 'Reconnected to the collaboration room'},
  downloading: {id: 'gui.collaboration.downloadingProject', defaultMessage: 'Downloading project from host…'},
  loading: {id: 'gui.collaboration.loadingProject', defaultMessage: 'Loading project…'},
  downloadFailed: {
    id: 'gui.collaboration.downloadFailed',
    defaultMessage: 'Failed to download project from host'
  },
  notShared: {
    id: 'gui.collaboration.extensionNotShared',
    defaultMessage: 'The extension "{name}" was removed, for the others cannot get it from where it is.'
  },
  deleted: {
    id: 'gui.collaboration.deleted',
    defaultMessage: '{name} has deleted "{item}". The Edit menu can bring it back.'
  },
  projectOpened: {
    id: 'gui.collaboration.projectOpened',
    defaultMessage: '{name} has opened another project for everybody. Unsaved work is in the restore points.'
  },
  workKept: {id: 'gui.collaboration.workKept', defaultMessage: 'What you had here is in the restore points.'},
  projectLeft: {
    id: 'gui.collaboration.projectLeft',
    defaultMessage: 'Another project was opened in the room. What you had here is in the restore points.'
  },
  editsLost: {
    id: 'gui.collaboration.editsLost',
    defaultMessage:
      'The host changed the project meanwhile. What you did last could not be added. What you had here is in the restore points.'
  },
  restarted: {
    id: 'gui.collaboration.restarted',
    defaultMessage: 'The host has opened the room again. What you had here is in the restore points.'
  },
  codeTitle: {id: 'gui.collaboration.codeTitle', defaultMessage: 'Blocks with scripts'},
  codeQuestion: {
    id: 'gui.collaboration.codeQuestion',
    defaultMessage:
      'An extension of this project runs scripts that stand in blocks. Everybody in the room could run scripts on your computer with it. Go on only if you trust all of them.'
  },
  chatPlaceholder: {id: 'zp.collaboration.chatPlaceholder', defaultMessage: 'Say something... (max 500 chars)'}
} as const satisfies Record<string, MessageDescriptor>;

/** What went wrong, by the code of the error or by the reason that the host gave. */
export const failures = {
  noCode: {id: 'gui.collaboration.noCode', defaultMessage: 'Please enter a room ID'},
  ROOM_NOT_FOUND: {
    id: 'gui.collaboration.roomNotFound',
    defaultMessage: 'Nobody is hosting room "{roomId}" yet. You can create it below.'
  },
  ROOM_TAKEN: {
    id: 'gui.collaboration.roomTaken',
    defaultMessage: 'Somebody is hosting room "{roomId}" already. Join it, or choose another ID.'
  },
  DIAL_TIMEOUT: {
    id: 'gui.collaboration.dialTimeout',
    defaultMessage: 'Room "{roomId}" did not respond. The host may have a slow or blocked connection.'
  },
  SERVER_UNREACHABLE: {
    id: 'gui.collaboration.serverUnreachable',
    defaultMessage: 'The collaboration server cannot be reached.'
  },
  INVALID_ROOM: {
    id: 'gui.collaboration.invalidRoom',
    defaultMessage: 'A room ID has letters from a to z and numbers, and at most 64 characters.'
  },
  NO_SERVER: messages.noServer,
  joinFailed: {id: 'gui.collaboration.joinFailed', defaultMessage: 'Failed to join room'},
  denied: {id: 'gui.collaboration.joinDenied', defaultMessage: 'The host denied your join request'},
  full: {id: 'gui.collaboration.roomFull', defaultMessage: 'This room is full'},
  version: {
    id: 'gui.collaboration.otherVersion',
    defaultMessage: 'This room is running a different version of the app. Make sure everyone is on the latest version.'
  },
  removed: {id: 'gui.collaboration.removed', defaultMessage: 'You were removed from the room'},
  kicked: {
    id: 'gui.collaboration.kickedFromRoom',
    defaultMessage: 'You have been removed from the collaboration room by the host.'
  },
  hostLeft: {
    id: 'gui.collaboration.hostLeft',
    defaultMessage: 'The host has left the collaboration room. The room has been closed.'
  },
  unstable: {
    id: 'gui.collaboration.unstable',
    defaultMessage:
      'Unable to establish a stable connection after multiple attempts. Please check your network connection and try again.'
  },
  notInStep: {
    id: 'gui.collaboration.notInStep',
    defaultMessage: 'Failed to synchronize with the host after multiple attempts'
  }
} as const satisfies Record<string, MessageDescriptor>;
