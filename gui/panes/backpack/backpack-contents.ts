import {Listeners} from '../../../common/listeners';
import {guiLog} from '../../../ui/desktop/gui-log';
import type {BackpackItem, BackpackPayload} from './storage/backpack-item';
import {
  deleteBackpackObject,
  forgetBackpackItems,
  getBackpackContents,
  LOCAL_HOST,
  saveBackpackObject,
  updateBackpackObject,
  type BackpackPlace
} from './storage/backpack-storage';
import {subscribeBackpackChanges} from './storage/change-channel';

const PAGE = 100;
/** As many as one sees. */
const FIRST = 10;
/** Another window may change many items in a row. */
const CHANGE_PAUSE = 100;

export interface BackpackState {
  /** The latest first. */
  contents: readonly BackpackItem[];
  loading: boolean;
  moreToLoad: boolean;
  /** What went wrong last, until the user does something else. */
  error: unknown;
  /** That was reading the list, and not what the user did to an item. */
  isUnread: boolean;
  /** Items that are being added to the project. */
  busy: ReadonlySet<string>;
}

const nothing: BackpackState = {
  contents: [],
  loading: false,
  moreToLoad: false,
  error: null,
  isUnread: false,
  busy: new Set()
};

/** The items that the panel shows, and what the user does to them. */
export class BackpackContents {
  readonly canRename: boolean;
  #state = nothing;
  readonly #listeners = new Listeners();
  #request: Promise<void> | null = null;
  /** Something has changed since the list was asked for. */
  #isOld = false;
  /** How many items are to be shown, if there are as many. */
  #wanted = PAGE;
  #lastSave: Promise<unknown> = Promise.resolve();

  constructor(readonly place: BackpackPlace) {
    this.canRename = place.host === LOCAL_HOST;
  }

  readonly get = (): BackpackState => this.#state;
  readonly subscribe = this.#listeners.subscribe;

  #set(change: Partial<BackpackState>): void {
    this.#state = {...this.#state, ...change};
    this.#listeners.tell();
  }

  /** False when the work failed; then the state says why. */
  async #try(work: () => Promise<unknown>): Promise<boolean> {
    this.#set({error: null, isUnread: false, loading: true});
    try {
      await work();
      return true;
    } catch (error) {
      guiLog.error('Backpack:', error);
      this.#set({error});
      return false;
    } finally {
      this.#set({loading: this.#request !== null});
    }
  }

  /** Follows what other windows do. */
  followOthers(): () => void {
    if (this.place.host !== LOCAL_HOST) return () => {};
    let timer: ReturnType<typeof setTimeout> | undefined;
    const stop = subscribeBackpackChanges(() => {
      clearTimeout(timer);
      timer = setTimeout(() => void this.load(), CHANGE_PAUSE);
    });
    return () => {
      clearTimeout(timer);
      stop();
    };
  }

  /** Reads everything again, whatever this window knows of it. */
  refresh(): Promise<void> {
    forgetBackpackItems();
    this.#set({error: null});
    return this.load();
  }

  /** Shows a page more, or all pages. */
  loadMore(all = false): Promise<void> {
    this.#wanted = all ? Infinity : this.#state.contents.length + PAGE;
    return this.load();
  }

  /** Brings the list up to date. */
  load(): Promise<void> {
    const {host, username, token} = this.place;
    if (host !== LOCAL_HOST && !(host && username && token)) return Promise.resolve();
    this.#isOld = true;
    return (this.#request ??= this.#read().finally(() => {
      this.#request = null;
      this.#set({loading: false});
    }));
  }

  async #read(): Promise<void> {
    this.#set({loading: true});
    try {
      // Reading the files of a page takes its time; nobody waits for the first few.
      const isFirst = this.canRename && !this.#state.contents.length;
      while (this.#isOld) {
        this.#isOld = false;
        const list: BackpackItem[] = [];
        let moreToLoad: boolean;
        do {
          const limit = isFirst && !list.length ? FIRST : PAGE - (list.length % PAGE);
          const page = await getBackpackContents({...this.place, limit, offset: list.length});
          list.push(...page);
          moreToLoad = page.length === limit;
          if (isFirst) this.#set({contents: [...list]});
        } while (moreToLoad && list.length < this.#wanted && !this.#isOld);
        if (!this.#isOld) this.#set({contents: list, moreToLoad});
      }
    } catch (error) {
      guiLog.error('Backpack:', error);
      this.#set({error, isUnread: true});
    }
  }

  /** What a list that is under way brings may be older than this. */
  #change(contents: BackpackItem[]): void {
    this.#isOld = true;
    this.#set({contents});
  }

  /** Saves go one after the other, so that the last one stands first. */
  async save(make: () => BackpackPayload | Promise<BackpackPayload | null>): Promise<boolean> {
    let isSaved = false;
    const last = (this.#lastSave = this.#lastSave.then(() =>
      this.#try(async () => {
        const payload = await make();
        if (!payload) return;
        const item = await saveBackpackObject({...this.place, ...payload});
        this.#change([item, ...this.#state.contents.filter(({id}) => id !== item.id)]);
        isSaved = true;
      })
    ));
    await last;
    return isSaved;
  }

  /** Runs what adds an item to the project. */
  async insert({id}: BackpackItem, add: () => Promise<void>): Promise<boolean> {
    if (this.#state.busy.has(id)) return false;
    this.#set({busy: new Set([...this.#state.busy, id])});
    const isAdded = await this.#try(add);
    const busy = new Set(this.#state.busy);
    busy.delete(id);
    this.#set({busy});
    return isAdded;
  }

  async rename({id, name: before}: BackpackItem, text: string): Promise<void> {
    const name = text.trim();
    if (!name || name === before) return;
    const isRenamed = await this.#try(async () => {
      const item = await updateBackpackObject({...this.place, id, name});
      this.#change(this.#state.contents.map(other => (other.id === id ? item : other)));
    });
    // It shows again what is stored.
    if (!isRenamed) await this.load();
  }

  async delete({id}: BackpackItem): Promise<void> {
    await this.#try(async () => {
      await deleteBackpackObject({...this.place, id});
      this.#change(this.#state.contents.filter(other => other.id !== id));
    });
  }
}
