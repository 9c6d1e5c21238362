import {EventEmitter, type Stop} from '../../../common/event-emitter';
import {createLogger} from '../../../common/logger';
import {randomId} from '../../../common/random-id';
import type {CodeWorkspace} from '../../../platform/block-editor';
import {addressOf, runsCodeOfBlocks} from '../../../vm/extensions/code-of-blocks';
import type {CostumeRecord, SoundRecord} from '../../../project/records';
import {PermissionDenied} from '../../../vm/extensions/extension-manager';
import {targetIdsOf} from '../../../vm/operations/originals';
import type {Restore, VM} from '../../../vm/virtual-machine';
import {announceDigests, compareDigests} from './edits/agreement';
import {AssetTransfer} from './files/asset-transfer';
import {ClientSession} from './sessions/client-session';
import type {Activity, CollabEvents, Collaboration, JoinRequest, Member, Privacy} from '../../base/rooms/collaboration';
import {EditCapture} from './edits/edit-capture';
import type {OpPayloads, OpType} from './protocol/envelope';
import {HostSession} from './sessions/host-session';
import {OpApplier, type Deleted} from './edits/op-applier';
import {MAX_ADDRESS, MAX_EXTENSIONS, MAX_NAME, MAX_TARGETS, MAX_TEXT} from './protocol/payload-checks';
import {PeerTransport, type CreatePeer} from './protocol/peer-transport';
import {PresenceChannel} from './presence/presence-channel';
import {
  createCollabAsset,
  dropCollabAssets,
  findCollabAsset,
  keepOwnAssets,
  storeCollabAsset
} from './files/received-assets';
import {RoomNames} from './edits/room-names';
import type {Session} from './sessions/session';
import {filesOf, packWithout} from './files/shared-files';
import {SharedState} from './edits/shared-state';
import {pushProject, SnapshotReceiver, SnapshotSender, type Snapshot} from './files/snapshot-transfer';

const log = createLogger('collaboration');

/** What the page around the service does for it. */
export interface EditorPage {
  createPeer: CreatePeer;
  /**
   * Shows a project that came from the room, which may be another one than the one shown now. Answers whether that has
   * become a restore point.
   */
  openProject(
    project: Uint8Array,
    options: {
      roomId: string;
      /** What is shown was here before the room. */
      isJoining: boolean;
      isOther: boolean;
      mustKeep: boolean;
      targetIds: Snapshot['targetIds'];
    }
  ): Promise<boolean>;
  /** Chooses a costume or sound in the shown tab, for this user alone. */
  showItem?(index: number): void;
  /** Has the code area tell at once of edits that it would tell of with the next frame. */
  deliverEdits?(): void;
  /**
   * Resolves when all that was dragged, typed and drawn is in the project. `cover` is called as soon as nothing is in the
   * user's hands: what is begun later would be lost.
   */
  finishEdits(cover: () => void): Promise<void>;
  /**
   * Finishes what is being drawn, deletes something by `remove`, and lets the user bring it back. Answers whether it was
   * deleted.
   */
  deleteOpen(kind: Deleted['kind'], remove: () => Restore | null): Promise<boolean>;
  /** Asks whether the room's members may run code here: a loaded extension does what blocks say. */
  allowsCodeOfMembers(): Promise<boolean>;
  /** What lies over a workspace while there is a room. */
  decorate?(workspace: CodeWorkspace, room: {presence: PresenceChannel; service: CollabService}): Stop;
}

/** One connection, from the first attempt to its end. */
interface Room {
  transport: PeerTransport;
  session: HostSession | ClientSession;
  shared: SharedState;
  names: RoomNames | null;
  applier: OpApplier;
  capture: EditCapture;
  assets: AssetTransfer;
  presence: PresenceChannel;
  stops: Stop[];
  /** Of a member: watches that the room's project comes. */
  expectProject?(): void;
}

/** The page's way into live collaboration: opens and enters rooms, and keeps this project and the room's the same. */
export class CollabService extends EventEmitter<CollabEvents> implements Collaboration {
  vm: VM | null = null;
  isConnected = false;
  isHost = false;
  roomId: string | null = null;
  username: string | null = null;
  handle: string | null = null;
  customShortcuts: Record<string, string> = {};
  translations: {chatPlaceholder?: string} = {};
  page: EditorPage | null = null;
  #room: Room | null = null;
  /** Of the newest attempt to enter a room. */
  #transport: PeerTransport | null = null;
  #workspace: CodeWorkspace | null = null;
  #decoration: Stop | null = null;
  #activity: Activity = {targetId: null, tab: 0, assetIndex: 0};
  /** Extensions that the user does not want in this room. */
  #refused = new Set<string>();
  /** Those that the room has given us, while they load. */
  #given = new Set<string>();
  /** Whether blocks of the room's members may bring scripts that run here: the question, until it is denied. */
  #codeAnswer: Promise<boolean> | null = null;
  #stopSharing: Stop | null = null;
  #hasOpenedProject = false;
  /** Of the room's project. The host gives it, and a new one to each other project. */
  #projectId: string | undefined;
  #isSharing = false;
  /** The host needs the project as it is: this page is covered until it goes on. */
  #isHeld = false;
  /** The project here has something that the room's one lacks. */
  #hasLostEdits = false;
  /** One that is still being read. */
  #opening: Promise<void> | null = null;
  #isResyncing = false;

  init(vm: VM): void {
    this.vm = vm;
  }

  setWording(translations: Collaboration['translations'], customShortcuts: Record<string, string>): void {
    Object.assign(this, {translations, customShortcuts});
  }

  async connectToRoom(
    roomId: string,
    username?: string,
    isHost = false,
    privacy: Privacy = 'public',
    handle: string | null = null
  ): Promise<string> {
    if (!roomId) throw new Error('roomId is required to connect to a room');
    const {vm, page} = this;
    if (!vm || !page) throw new Error('CollabService.init(vm) must be called first');
    if (this.#room) this.disconnect();
    this.roomId = roomId;
    this.username = (username || `User${Math.floor(Math.random() * 1000)}`).slice(0, MAX_NAME);
    this.handle = handle;
    this.isHost = isHost;
    const transport = new PeerTransport(page.createPeer);
    this.#transport = transport;
    try {
      this.#stopSharing = vm.extensionManager.share(() => this.#allowsCode());
      if (isHost && this.#runsCodeOfBlocks() && !(await this.#allowsCode()))
        throw new Error('The room was not opened.');
      if (this.#transport !== transport) throw new Error('The room was given up');
      const id = await this.#enter(transport, vm, page, privacy);
      this.isConnected = true;
      this.#announceActivity();
      this.#decorate();
      return id;
    } catch (error) {
      transport.destroy();
      if (this.#transport === transport) this.#tearDown();
      throw error;
    }
  }

  async #enter(transport: PeerTransport, vm: VM, page: EditorPage, privacy: Privacy): Promise<string> {
    const shared = new SharedState(vm);
    const names = this.isHost ? null : new RoomNames(vm);
    const applier = new OpApplier({
      vm,
      shared,
      names,
      createAsset: md5ext => createCollabAsset(vm, md5ext),
      isDrawing: targetId => this.#activity.tab === 1 && vm.editingTarget?.id === targetId,
      delete: (deleted, remove) =>
        this.#isOpen(deleted) && deleted.clientId !== transport.id ? this.#deleteOpen(deleted, remove) : void remove(),
      loadExtension: address => void this.#loadExtension(address),
      tellOwnEdits: () => this.#tellOwnEdits(),
      tellBitmaps: () => capture.tellBitmaps()
    });
    const capture: EditCapture = new EditCapture({
      vm,
      shared,
      submit: (type, payload) => this.#submit(type, payload),
      own: applier.own,
      openProject: (load, isSame) => this.#openOwnProject(load, isSame)
    });
    const {roomId, username, handle} = this;
    const options = {transport, applier, roomId: roomId!, username: username!, handle};
    const session: HostSession | ClientSession = this.isHost
      ? new HostSession({...options, privacy})
      : new ClientSession({
          ...options,
          names: names!,
          hasAsset: async md5ext => (await findCollabAsset(vm, md5ext)) !== null,
          sendFiles: md5exts => assets.sendAssets('host', md5exts)
        });
    const assets: AssetTransfer = new AssetTransfer({
      isHost: this.isHost,
      session,
      transport,
      getAsset: md5ext => findCollabAsset(vm, md5ext),
      storeAsset: (md5ext, bytes) => storeCollabAsset(vm, md5ext, bytes)
    });
    const presence = new PresenceChannel(session);
    const room: Room = {transport, session, shared, names, applier, capture, assets, presence, stops: []};
    this.#room = room;
    presence.on('editing-changed', (userId, activity) => {
      const {username: name = '', handle: account = null} =
        session.getUsers().find(({id}) => id === userId) ?? ({} as Partial<Member>);
      this.emit('presence-editing-changed', {userId, username: name, handle: account, activity});
    });
    const either: Session = session;
    either.on('user-joined', user => {
      this.emit('user-joined', user);
      // Who comes later has not heard it.
      this.#announceActivity();
    });
    either.on('user-left', user => this.emit('user-left', user));
    either.on('users-updated', list => this.emit('users-updated', list));
    either.on('room-privacy-changed', changed => this.emit('room-privacy-changed', changed));
    either.on('session-ready', () => this.emit('session-ready'));
    return session instanceof HostSession ? this.#host(room, session) : this.#join(room, session);
  }

  async #host(room: Room, session: HostSession): Promise<string> {
    const {transport} = room;
    const snapshots = new SnapshotSender(session, transport, present => this.#takeSnapshot(room, session, present));
    snapshots.on('project-pushed', ({buffer, targetIds, peerId}) => {
      const {username: name = ''} = session.users.get(peerId) ?? {};
      // Edits of it may be on their way already.
      const open = room.applier.run(() =>
        this.#openProject({project: buffer, projectId: randomId(), atSeq: session.seq, targetIds})
      );
      open.then(
        () => this.emit('notice', {kind: 'project-opened', name}),
        error => log.warn("Could not adopt a member's project:", error)
      );
      session.leaveProject();
    });
    room.stops.push(() => snapshots.destroy(), announceDigests(session, {vm: this.vm!, ...room}));
    session.on('join-request-received', request => this.emit('join-request-received', request));
    session.on('join-request-ended', id => this.emit('join-request-ended', id));
    transport.on('fatal', ({error}) => this.#fail(error.message || String(error)));
    this.#projectId = randomId();
    const id = await session.start();
    // Only what changes until somebody joins is left to pack then.
    packWithout(this.vm!).catch(error => log.warn('The project could not be packed ahead:', error));
    this.emit('connected-to-host');
    return id;
  }

  async #join(room: Room, session: ClientSession): Promise<string> {
    const {assets, transport} = room;
    const snapshots = new SnapshotReceiver(
      session,
      transport,
      snapshot => this.#openProject(snapshot),
      () => (this.#hasOpenedProject ? filesOf(this.vm!) : {})
    );
    room.expectProject = () => snapshots.expect();
    /** Resolves to false when the room was left meanwhile. */
    const sendEdits = async (cover: () => void): Promise<boolean> => {
      await this.page!.finishEdits(() => {
        if (this.#room === room) cover();
      });
      if (this.#room !== room) return false;
      room.capture.flush();
      return true;
    };
    const resync = async (): Promise<void> => {
      if (this.#isResyncing || this.#isSharing) return;
      this.#isResyncing = true;
      try {
        // The new copy comes in the place of this one, so what is being done goes to the host first.
        if (await sendEdits(() => this.emit('project-sync-download-start', {totalBytes: 0}))) snapshots.requestResync();
      } finally {
        this.#isResyncing = false;
      }
    };
    room.stops.push(
      () => snapshots.destroy(),
      compareDigests(session, {vm: this.vm!, ...room}, () => {
        // Until the host has the project that was opened here, it tells of another one.
        if (!this.#isOwnProject) void resync();
      })
    );
    snapshots.on('download-start', size => this.emit('project-sync-download-start', size));
    snapshots.on('download-progress', ({loaded, total}) =>
      this.emit('project-sync-download-progress', {
        loaded,
        total,
        progress: total ? Math.round((loaded / total) * 100) : 0
      })
    );
    snapshots.on('download-complete', () => this.emit('project-sync-download-complete'));
    snapshots.on('download-error', ({error, isLast}) => {
      this.emit('project-sync-download-error', {error});
      if (isLast) this.#fail((error as Error).message);
    });
    session.on('resync-needed', reason => {
      log.warn('The project is asked for anew:', reason);
      this.#isHeld = false;
      void resync();
    });
    const release = (): void => {
      // Otherwise the page is covered until another copy of the project is there.
      if (this.#isHeld && !this.#isResyncing && session.lastAppliedSeq !== null)
        this.emit('project-sync-apply-complete');
      this.#isHeld = false;
    };
    session.on('edits-held', async () => {
      this.#isHeld = true;
      const cover = (): void => {
        if (this.#isHeld) this.emit('project-sync-apply-start');
      };
      if (await sendEdits(cover)) session.confirmHeld();
    });
    session.on('edits-released', release);
    session.on('assets-needed', md5exts => assets.requestFromHost(md5exts));
    assets.on('asset-received', file => session.resumeApply(file));
    assets.on('asset-unavailable', () => void resync());

    session.on('awaiting-approval', () => this.emit('awaiting-approval'));
    session.on('reconnecting', attempt => {
      // It may take long: meanwhile the user works on.
      if (attempt.attempt > 1) release();
      this.emit('reconnecting', attempt);
    });
    session.on('reconnected', () => {
      assets.forgetRequests();
      this.emit('reconnected');
    });
    session.on('join-approved', () => {
      this.emit('approval-resolved');
      this.emit('join-approved');
      // Others forget who is away.
      this.#announceActivity();
      this.emit('connected-to-host');
      // The host may have gone on without us.
      release();
      if (session.lastAppliedSeq !== null) {
        if (this.#isOwnProject) void this.#shareOpenedProject();
        return;
      }
      // What is done until the room's project is there would be done to another one.
      this.emit('project-sync-download-start', {totalBytes: 0});
      snapshots.expect();
    });
    session.on('restarted', () => {
      if (!this.#hasOpenedProject) return;
      this.#hasOpenedProject = false;
      this.emit('notice', {kind: 'room-restarted'});
    });
    session.on('edits-lost', () => {
      this.#hasLostEdits = true;
    });
    session.on('join-denied', reason => {
      this.emit('approval-resolved');
      this.emit('join-denied', reason);
      this.#tearDown();
    });
    session.on('kicked', () => {
      this.emit('kicked-from-room', {});
      this.disconnect();
    });
    session.on('host-left', () => {
      this.emit('host-left');
      this.disconnect();
    });
    session.on('connection-failed', ({error}) => this.#fail(error));
    return session.connect();
  }

  #fail(error: string): void {
    this.emit('connection-failed', {error});
    this.disconnect();
  }

  // Edits

  /** The user has opened a project here that is not the room's yet. */
  get #isOwnProject(): boolean {
    return this.#room?.applier.isElsewhere ?? false;
  }

  #submit<Type extends OpType>(type: Type, payload: OpPayloads[Type]): void {
    const session = this.#room?.session;
    if (!session || !this.isConnected) return;
    // Without the room's project there is nothing that others could do the same with.
    if (session instanceof ClientSession && (session.lastAppliedSeq === null || this.#isOwnProject)) return;
    const address = type === 'extension-load' ? (payload as OpPayloads['extension-load']).extensionId : '';
    if (this.#given.delete(address)) return;
    const {assetRefs} = payload as {assetRefs?: string[]};
    if (assetRefs?.length) keepOwnAssets(this.vm!, assetRefs);
    if (address.length > MAX_TEXT) {
      // Blocks of an extension that the others cannot get would be lost on them.
      const name = this.#takeBack(address);
      if (name) this.emit('notice', {kind: 'extension-not-shared', name});
    } else session.submitLocal(type, payload);
  }

  /** What has been done here by now comes before what happens next. */
  #tellOwnEdits(): void {
    this.page!.deliverEdits?.();
    const capture = this.#room?.capture;
    if (capture && !capture.isEmpty) capture.flush();
  }

  /** Removes an extension that has just been loaded; answers with its id. The room may have it, and blocks of it. */
  #takeBack(address: string): string | undefined {
    const {extensionManager} = this.vm!;
    const urls = Object.entries(extensionManager.getExtensionURLs());
    const id = extensionManager.isExtensionLoaded(address) ? address : urls.find(([, url]) => url === address)?.[0];
    const {shared} = this.#room!;
    const remove = (): void => {
      shared.note(`extension ${id}`, null);
      extensionManager.removeExtension(id!);
    };
    // Its loading has to end first.
    if (id) setTimeout(remove);
    return id;
  }

  async #loadExtension(address: string): Promise<void> {
    const {extensionManager} = this.vm!;
    if (extensionManager.isPresent(address) || this.#refused.has(address)) return;
    try {
      const mayLoad =
        !/^file:/i.test(address) &&
        (extensionManager.isBuiltinExtension(address) ||
          (await extensionManager.securityManager.canLoadExtensionFromProject(address)));
      // This asks about those that run what stands in blocks.
      if (!mayLoad) {
        this.#refused.add(address);
        return;
      }
      this.#given.add(address);
      await extensionManager.loadExtensionURL(address);
    } catch (error) {
      this.#given.delete(address);
      if (error instanceof PermissionDenied) this.#refused.add(address);
      log.warn('An extension of the room could not be loaded:', error);
    }
  }

  /** One "yes" is for the whole room. */
  async #allowsCode(): Promise<boolean> {
    const answer = (this.#codeAnswer ??= this.page!.allowsCodeOfMembers());
    const isAllowed = await answer;
    if (!isAllowed && this.#codeAnswer === answer) this.#codeAnswer = null;
    return isAllowed;
  }

  #runsCodeOfBlocks(extensions = this.#extensions()): boolean {
    return extensions.some(({id, url}) => runsCodeOfBlocks(addressOf(url ?? id)));
  }

  #extensions(): Array<{id: string; url?: string}> {
    const {extensionManager} = this.vm!;
    const urls = extensionManager.getExtensionURLs();
    return [...extensionManager._loadedExtensions.keys()].map(id => ({id, url: urls[id]}));
  }

  /** Whether the user works in it. */
  #isOpen({kind, targetId, index}: Deleted): boolean {
    const {tab, assetIndex} = this.#activity;
    if (this.vm!.editingTarget?.id !== targetId) return false;
    return kind === 'sprite' || (tab === (kind === 'costume' ? 1 : 2) && assetIndex === index);
  }

  async #deleteOpen({kind, name: item, clientId}: Deleted, remove: () => Restore | null): Promise<void> {
    if (!(await this.page!.deleteOpen(kind, remove))) return;
    const member = this.getConnectedUsers().find(({id}) => id === clientId);
    if (member) this.emit('notice', {kind: 'deleted', name: member.username, item});
  }

  // Whole projects

  /** The number and the project belong to one moment, in which no edit is half done. */
  async #takeSnapshot({applier, capture}: Room, session: HostSession, present: readonly string[]): Promise<Snapshot> {
    const vm = this.vm!;
    do {
      await vm.whenEncoded();
      await applier.whenIdle();
      await this.#opening?.catch(() => {});
    } while (!applier.isIdle || this.#opening);
    const project = packWithout(vm, present);
    // What the code area had not told yet is in the project now.
    capture.flush();
    const atSeq = session.seq;
    const projectId = this.#projectId;
    const targetIds = this.#targetIds();
    // Those that are files themselves are in the project, if it uses them.
    const extensions = this.#extensions().filter(({url = ''}) => url.length <= MAX_ADDRESS);
    return {project: await project, projectId, atSeq, targetIds, extensions: extensions.slice(0, MAX_EXTENSIONS)};
  }

  #targetIds(): NonNullable<Snapshot['targetIds']> {
    return targetIdsOf(this.vm!.runtime).slice(0, MAX_TARGETS);
  }

  async #openProject({project, projectId, targetIds, extensions = []}: Snapshot): Promise<void> {
    const room = this.#room;
    if (!this.#hasOpenedProject && this.#runsCodeOfBlocks(extensions) && !(await this.#allowsCode())) {
      this.disconnect();
      return;
    }
    this.emit('project-sync-apply-start');
    try {
      const hasLeft = this.#hasOpenedProject && !this.#isOwnProject && projectId !== this.#projectId;
      const isOther = this.isHost || !this.#hasOpenedProject || this.#isOwnProject || hasLeft;
      // This copy may have been made before them. The host gives them back.
      if (!isOther) this.#tellOwnEdits();
      const findItem = this.#rememberItem();
      const mustKeep = isOther || this.#hasLostEdits;
      const isJoining = !this.isHost && this.#projectId === undefined;
      const options = {roomId: this.roomId!, isJoining, isOther, mustKeep, targetIds};
      const isKept = await this.page!.openProject(project, options);
      if (this.#room !== room) return;
      const item = isOther ? -1 : findItem();
      if (item >= 0) this.page!.showItem?.(item);
      this.#hasOpenedProject = true;
      this.#projectId = projectId;
      if (room) room.applier.isElsewhere = false;
      if (hasLeft && !this.isHost) this.emit('notice', {kind: 'project-left'});
      else if (this.#hasLostEdits) this.emit('notice', {kind: 'edits-lost'});
      else if (isJoining && isKept) this.emit('notice', {kind: 'work-kept'});
      this.#hasLostEdits = false;
    } finally {
      if (!this.#isHeld) this.emit('project-sync-apply-complete');
    }
    this.emit('request-workspace-reattach');
    this.setActivity({});
    this.#announceActivity();
    for (const {id, url} of extensions) void this.#loadExtension(url ?? id);
  }

  /** Notes the costume or sound that the user works on. Answers how to find it in a new copy of the project. */
  #rememberItem(): () => number {
    const {targetId, tab, assetIndex} = this.#activity;
    const list = (): ReadonlyArray<CostumeRecord | SoundRecord> => {
      const target = this.vm!.runtime.getTargetById(targetId);
      return (tab === 1 ? target?.getCostumes() : tab === 2 ? target?.getSounds() : null) ?? [];
    };
    const item = list()[assetIndex];
    if (!item) return () => -1;
    const name = this.#room?.names?.roomNameOf(item);
    return () => {
      const items = list();
      const named = items.findIndex(other => other.name === name);
      const same = named < 0 ? items.findIndex(({md5}) => md5 === item.md5) : named;
      return same < 0 ? Math.min(assetIndex, items.length - 1) : same;
    };
  }

  /** The user opens another project here: the room goes on with that one. */
  async #openOwnProject(load: () => Promise<void>, isSame: boolean): Promise<void> {
    const {session, applier} = this.#room!;
    if (session instanceof HostSession) session.leaveProject();
    else applier.isElsewhere = true;
    const opening = load();
    this.#opening = opening;
    try {
      await opening;
      if (session instanceof HostSession && !isSame) this.#projectId = randomId();
    } catch (error) {
      if (session instanceof ClientSession) {
        // The room's project is back, without what others have done meanwhile.
        applier.isElsewhere = false;
        if (session.lastAppliedSeq !== null) session.emit('resync-needed', 'another project did not open');
      }
      throw error;
    } finally {
      if (this.#opening === opening) this.#opening = null;
    }
    if (session instanceof ClientSession) void this.#shareOpenedProject();
  }

  async holdEdits<T>(work: () => Promise<T>): Promise<T> {
    const room = this.#room;
    if (!(room?.session instanceof HostSession)) return work();
    try {
      await room.session.hold();
      await room.applier.whenIdle();
      return await work();
    } finally {
      room.session.release();
    }
  }

  async #shareOpenedProject(): Promise<void> {
    const room = this.#room;
    if (room?.session instanceof ClientSession && room.session.lastAppliedSeq !== null) {
      this.#isSharing = true;
      // It comes back from the host. What is done to it until then would be lost.
      this.emit('project-sync-apply-start');
      const isSent = await packWithout(this.vm!)
        .then(bytes => pushProject(room.transport, bytes, this.#targetIds()))
        .catch(error => {
          log.warn('The opened project could not be sent:', error);
          return false;
        });
      if (this.#room !== room) return;
      this.#isSharing = false;
      if (isSent) room.expectProject!();
      // Once the host is there again, it gets the project with all that has been done to it.
      else this.emit('project-sync-apply-complete');
    }
  }

  // The workspace

  attachToWorkspace(workspace: CodeWorkspace): void {
    if (this.#workspace === workspace && this.#decoration) return;
    this.#workspace = workspace;
    this.#decorate();
  }

  detachFromWorkspace(): void {
    this.#workspace = null;
    this.#decorate();
  }

  #decorate(): void {
    this.#decoration?.();
    const presence = this.#room?.presence;
    this.#decoration =
      (this.isConnected &&
        presence &&
        this.#workspace &&
        this.page?.decorate?.(this.#workspace, {presence, service: this})) ||
      null;
  }

  // People

  setActivity(change: Partial<Activity>): void {
    const before = this.#activity;
    const now = {...before, targetId: this.vm?.editingTarget?.id ?? null, ...change};
    const isElsewhere = now.targetId !== before.targetId || now.tab !== before.tab;
    if (isElsewhere && change.assetIndex === undefined) now.assetIndex = 0;
    this.#activity = now;
    if (isElsewhere || now.assetIndex !== before.assetIndex) this.#announceActivity();
  }

  #announceActivity(): void {
    if (this.isConnected) this.#room?.presence.sendActivity(this.#activity);
  }

  getCurrentUserId(): string | null {
    return this.#room?.transport.id ?? null;
  }
  getConnectedUsers(): Member[] {
    return this.#room?.session.getUsers() ?? [];
  }
  isCurrentUserHost(): boolean {
    return this.isHost;
  }

  get #hostSession(): HostSession | null {
    const session = this.#room?.session;
    return session instanceof HostSession ? session : null;
  }
  getRoomPrivacy(): Privacy {
    return this.#hostSession?.privacy ?? 'public';
  }
  getPendingJoinRequests(): JoinRequest[] {
    return this.#hostSession?.getPendingJoinRequests() ?? [];
  }
  kickUser(id: string): boolean {
    return this.#hostSession?.kickUser(id) ?? false;
  }
  approveJoinRequest(id: string): boolean {
    return this.#hostSession?.approveJoinRequest(id) ?? false;
  }
  denyJoinRequest(id: string, reason?: string): boolean {
    return this.#hostSession?.denyJoinRequest(id, reason) ?? false;
  }
  changeRoomPrivacy(privacy: Privacy): void {
    if (!this.#hostSession) throw new Error('Only the host can change room privacy');
    this.#hostSession.changeRoomPrivacy(privacy);
  }

  cancelJoinRequest(): void {
    const session = this.#room?.session;
    if (session instanceof ClientSession) session.cancelJoinRequest();
    this.disconnect();
  }

  // The end

  disconnect(): void {
    const wasConnected = this.isConnected;
    if (wasConnected) this.#room?.capture.flush();
    this.#tearDown();
    if (wasConnected) this.emit('disconnected');
  }

  #tearDown(): void {
    const room = this.#room;
    this.#room = this.#transport = null;
    this.isConnected = false;
    this.isHost = false;
    this.roomId = null;
    this.#hasOpenedProject = this.#isSharing = this.#isHeld = this.#hasLostEdits = false;
    this.#refused.clear();
    this.#given.clear();
    this.#codeAnswer = null;
    this.#projectId = undefined;
    this.#stopSharing?.();
    this.#decorate();
    if (!room) return;
    room.capture.stop();
    room.presence.destroy();
    room.assets.destroy();
    for (const stop of room.stops) stop();
    room.session.destroy();
    room.transport.destroy();
    dropCollabAssets(this.vm!);
  }
}
