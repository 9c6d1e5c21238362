/*
 * Ties the one collaboration service to the editor in both directions. Events from the service
 * become store updates and notices, while wishes from the window go back through an operations
 * object handed to the modal. The service lives in a shared instance, so mounting again takes up
 * the same one instead of starting another. What the service needs to know of the editor (wording,
 * open tab, edited target, workspace) is pushed to it by effects. Most room state in the store
 * follows the service's events, not the clicks, so the window shows what has happened, not what
 * was asked for.
 */
import {useCallback, useEffect, useMemo, useRef} from 'react';
import {useIntl, type MessageDescriptor} from 'react-intl';
import {useStore} from 'react-redux';
import {NotificationSystem} from '../../../../ui/notices/notification-system';
import {codeAreaClosing, codeAreaOpening, mainWorkspace} from '../../../base/workspace/main-workspace';
import {useAppDispatch, useAppSelector, useVm, type AppState} from '../../../base/reducers/app-state';
import {
  removeUserActivity,
  setCollaborationConnected,
  setCollaborationError,
  setCollaborationLoading,
  setCollaborationRoomId,
  setCollaborationRoomPrivacy,
  setCollaborationUsers,
  setHostLoadingProgress,
  setReconnecting,
  setUserActivity
} from '../../../base/reducers/collaboration';
import {setUsername} from '../../../base/reducers/zp';
import {CollabService} from '../collab-service';
import type {CollabError, CollabEvents, Privacy} from '../../../base/rooms/collaboration';
import {CollaborationModal} from './collaboration-modal';
import {getInstance, setInstance} from '../../../base/rooms/current';
import {createEditorPage} from '../editor-page';
import {failures, messages} from '../messages';
import type {RoomOperations} from './room-operations';

/**
 * How long notices stay: say() takes SHORT for 'info' and LONG for warnings and errors, which need
 * more reading.
 */
const SHORT = 3000;
const LONG = 5000;

/**
 * Keyed by the kind that a 'notice' event carries. The listener looks the text up here and fills
 * its placeholders from the other fields of the event, so a new kind needs an entry here.
 */
const notices = {
  deleted: messages.deleted,
  'project-opened': messages.projectOpened,
  'work-kept': messages.workKept,
  'project-left': messages.projectLeft,
  'edits-lost': messages.editsLost,
  'room-restarted': messages.restarted,
  'extension-not-shared': messages.notShared
};

/** The text for an error, or for the reason that a host gives. */
function failureOf({message, collabCode}: CollabError): MessageDescriptor | null {
  // A code is looked up directly. Without one, the message must equal the defaultMessage of a
  // failure exactly, so rewording a defaultMessage on one side only means that the reason is no
  // longer recognised and null comes back.
  if (collabCode) return failures[collabCode];
  return Object.values(failures).find(({defaultMessage}) => defaultMessage === message) ?? null;
}

/** Joins the collaboration service with the editor: its news reach the store and the user, his wishes reach it. */
export default function CollaborationManager() {
  const vm = useVm();
  const store = useStore<AppState>();
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  const customShortcuts = useAppSelector(state => state.scratchGui.shortcuts.customShortcuts);
  const tab = useAppSelector(state => state.scratchGui.editorTab.activeTabIndex);
  const targetId = useAppSelector(state => state.scratchGui.targets.editingTarget);
  // Runs again only for another vm or store, and even then keeps a service that is already
  // registered. The page is built from the store, so it is replaced along with it.
  const service = useMemo(() => {
    const present = (getInstance() as CollabService | null) ?? new CollabService();
    present.init(vm);
    present.page = createEditorPage(store);
    setInstance(present);
    return present;
  }, [vm, store]);
  // The room last asked for, or '' after a cancel. It fills {roomId} in failure texts and shows
  // whether a late failure still belongs to the current attempt. As a ref it can change without a
  // redraw, and callbacks read its latest value.
  const roomCode = useRef('');
  /** Notices of people who wait for an answer, by their ids. */
  const requests = useRef(new Map<string, string>());

  // Puts the store back to the state outside a room; it does not tell the service anything.
  // Object.keys takes a copy of the ids first, so removing activities during the loop skips
  // nobody. The connection error is left alone, which lets callers set one afterwards.
  const leave = useCallback(() => {
    for (const id of Object.keys(store.getState().scratchGui.collaboration.activity)) dispatch(removeUserActivity(id));
    dispatch(setCollaborationConnected(false));
    dispatch(setCollaborationRoomId(null));
    dispatch(setCollaborationRoomPrivacy('public'));
    dispatch(setCollaborationUsers());
    dispatch(setCollaborationLoading(false));
  }, [store, dispatch]);

  // Tries three texts in turn: the translated one for a known failure, the error's own message,
  // and the general text for a failed join if that message is empty.
  const explain = useCallback(
    (error: unknown): string => {
      const known = failureOf(error as CollabError);
      const {message} = error as Error;
      return known ? formatMessage(known, {roomId: roomCode.current}) : message || formatMessage(failures.joinFailed);
    },
    [formatMessage]
  );

  // Runs again when the language or the shortcuts change, so the service does not keep old
  // wording.
  useEffect(() => {
    service.setWording({chatPlaceholder: formatMessage(messages.chatPlaceholder)}, customShortcuts);
  }, [service, formatMessage, customShortcuts]);
  useEffect(() => service.setActivity({tab, targetId}), [service, tab, targetId]);
  useEffect(() => {
    // A workspace may have opened before this component was mounted, and no opening hook would
    // report it any more. It is attached at once, and the hooks take care of later ones. Detaching
    // comes before the closing, while the workspace still exists.
    const workspace = mainWorkspace();
    if (workspace) service.attachToWorkspace(workspace);
    const stops = [
      codeAreaOpening.after((_, shown) => service.attachToWorkspace(shown)),
      codeAreaClosing.before(() => service.detachFromWorkspace())
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [service]);

  useEffect(() => {
    // Returns the text it has shown, so that callers can store the same words as the connection
    // error.
    const say = (
      message: MessageDescriptor,
      type: 'info' | 'warning' | 'error' = 'info',
      values?: Record<string, string>
    ): string => {
      const text = formatMessage(message, values);
      NotificationSystem.show(text, type, type === 'info' ? SHORT : LONG);
      return text;
    };
    // Set where the user has already been told why the room is gone, so that 'disconnected' does
    // not add a second notice. That event clears it for the next room.
    let isRemoved = false;
    const showUsers = (): unknown => dispatch(setCollaborationUsers(service.getConnectedUsers()));
    // Progress falls back to 0 with each new phase: after a download that reached its end, the
    // loading phase starts from an empty bar.
    const cover = (message: MessageDescriptor, progress = 0): void => {
      dispatch(setCollaborationLoading(true, formatMessage(message)));
      dispatch(setHostLoadingProgress(progress));
    };
    // For endings that others decide. The text appears as a notice and also stays in the store,
    // where the entrance form shows it once leave() has brought that form back.
    const end = (message: MessageDescriptor): void => {
      isRemoved = true;
      leave();
      dispatch(setCollaborationError(say(message, 'warning')));
    };
    // The keys are event names, so the compiler checks each listener against the arguments of its
    // event. Events without an entry are not subscribed to.
    const listeners: {[Event in keyof CollabEvents]?: (...args: CollabEvents[Event]) => unknown} = {
      'user-left': user => say(messages.userDisconnected, 'info', {username: user.username || user.id}),
      'users-updated': showUsers,
      'connected-to-host': () => {
        // The service's name is taken over only if the store has none; a name already there wins.
        const {username} = service;
        if (username && !store.getState().scratchGui.zp.username) dispatch(setUsername(username));
        dispatch(setCollaborationConnected(true));
        dispatch(setCollaborationRoomId(service.roomId));
        dispatch(setCollaborationRoomPrivacy(service.getRoomPrivacy()));
        showUsers();
      },
      'room-privacy-changed': privacy => dispatch(setCollaborationRoomPrivacy(privacy)),
      'join-denied'(reason) {
        // The reason is plain text, so it is wrapped in an Error for failureOf to compare by
        // message. An unknown reason becomes the general denial; unlike in 'connection-failed',
        // the raw text is not shown.
        const known = failureOf(new Error(reason));
        leave();
        dispatch(setCollaborationError(say(known ?? failures.denied, 'warning')));
      },
      'kicked-from-room': () => end(failures.kicked),
      'host-left': () => end(failures.hostLeft),
      disconnected() {
        // Whoever takes back the wish to join has not been there.
        const wasInside = store.getState().scratchGui.collaboration.isConnected;
        // wasInside must be read before leave(), which sets isConnected to false; after it, this
        // notice would not appear at all.
        if (wasInside && !isRemoved) say(messages.disconnected);
        isRemoved = false;
        leave();
      },
      'connection-failed'({error}) {
        isRemoved = true;
        leave();
        const text = explain(new Error(error));
        NotificationSystem.show(text, 'error', LONG);
        dispatch(setCollaborationError(text));
      },
      reconnecting: () => dispatch(setReconnecting(true)),
      reconnected() {
        dispatch(setReconnecting(false));
        say(messages.reconnected);
      },
      'project-sync-download-start': () => cover(messages.downloading),
      'project-sync-download-progress': ({progress}) => dispatch(setHostLoadingProgress(progress)),
      'project-sync-download-complete': () => cover(messages.loading),
      'project-sync-apply-start': () => cover(messages.loading),
      'project-sync-apply-complete': () => dispatch(setCollaborationLoading(false)),
      'project-sync-download-error': () => say(messages.downloadFailed, 'error'),
      'join-request-received'({requesterId, requesterUsername: username}) {
        const text = formatMessage(messages.wantsToJoin, {username});
        // The id of the notice is kept under the requester's id, because 'join-request-ended'
        // brings just the latter and has to find the notice to dismiss.
        const notice = NotificationSystem.show(text, 'info', 0, {isRequest: true});
        requests.current.set(requesterId, notice);
      },
      'join-request-ended': requesterId => NotificationSystem.dismiss(requests.current.get(requesterId)!),
      notice: ({kind, ...values}) => say(notices[kind], 'warning', values),
      'presence-editing-changed': ({userId, username, handle, activity}) =>
        dispatch(activity ? setUserActivity({userId, username, handle, ...activity}) : removeUserActivity(userId))
    };
    // Object.entries loses the link between an event and its arguments, hence the casts. Each
    // listen() gives back a function that ends it; without calling these, a change of language
    // would leave the old listeners in place and show notices twice.
    const stops = Object.entries(listeners).map(([event, listener]) =>
      service.listen(event as keyof CollabEvents, listener as () => void)
    );
    return () => {
      for (const stop of stops) stop();
    };
  }, [service, store, dispatch, formatMessage, leave, explain]);

  useEffect(() => {
    // A page that is closed tells nobody by itself, and the others would wait for it.
    const goodbye = (): void => service.disconnect();
    window.addEventListener('pagehide', goodbye);
    return () => {
      window.removeEventListener('pagehide', goodbye);
      // When the component goes, there is something to end only if the service has a room. The
      // page's own goodbye above does not ask.
      if (service.roomId) service.disconnect();
    };
  }, [service]);

  const operations = useMemo((): RoomOperations => {
    // Failures end in the store and are not thrown on, so the promise settles normally either way
    // and the window need not catch anything.
    const connect = async (roomId: string, isHost: boolean): Promise<void> => {
      const {username} = store.getState().scratchGui.zp;
      // Set before connecting, since explain() puts this id into the failure text. The old error
      // is cleared too, or it would still stand in the form during the new attempt.
      roomCode.current = roomId;
      dispatch(setCollaborationError(null));
      try {
        await service.connectToRoom(roomId, username, isHost);
      } catch (error) {
        // Whoever has cancelled knows.
        if (roomCode.current === roomId) dispatch(setCollaborationError(explain(error)));
      }
    };
    return {
      join: roomId => connect(roomId, false),
      create: roomId => connect(roomId, true),
      cancel() {
        // Has to come before the cancelling. If the pending connect() for 'abc' then rejects, it
        // compares '' with 'abc' and drops the error.
        roomCode.current = '';
        service.cancelJoinRequest();
      },
      // Does not touch the store; the 'disconnected' listener does the clearing. In the same way,
      // a change of privacy reaches the store through 'room-privacy-changed'.
      leave: () => service.disconnect(),
      kick: id => void service.kickUser(id),
      approve: id => void service.approveJoinRequest(id),
      deny: id => void service.denyJoinRequest(id),
      changePrivacy: (privacy: Privacy) => service.changeRoomPrivacy(privacy)
    };
  }, [service, store, dispatch, explain]);

  return <CollaborationModal service={service} operations={operations} />;
}
