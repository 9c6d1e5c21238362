import {defineMessages} from 'react-intl';
import type {Store} from 'redux';
import {Listeners} from '../../../common/listeners';
import {restorePointAPI, type PointLoader} from '../../../storage/restore-point-api';
import type {RestorePoint} from '../../../storage/restore-point-metadata';
import {setCurrentProject} from '../current-project';
import {prepareSave} from '../../base/finish-edits';
import {openText} from '../../base/open-text';
import {projectFileName} from '../write-file';
import {saveBlobAs} from '../../../ui/desktop/save-blob-as';
import {guiLog} from '../../../ui/desktop/gui-log';
import {isDesktopApp} from '../../../ui/desktop/is-desktop-app';
import {forgetKeptElsewhere, replaceProject} from '../load-project';
import {showAlert as tellUser} from '../../base/dialogs/simple-dialogs';
import {pageText} from '../../../ui/locales/page-text';
import {closeAlertById, showAlert, showTimedAlert} from '../../base/reducers/alerts';
import type {AppState} from '../../base/reducers/app-state';
import {closeRestorePointModal} from '../../base/reducers/modals';
import {isShowingProject} from '../../base/reducers/project-state';
import {showFailure} from '../show-failure';

const messages = defineMessages({
  title: {id: 'zp.restorePoints.title', defaultMessage: 'Restore Points'},
  loadError: {id: 'zp.restorePoints.error', defaultMessage: 'Error loading restore point: {error}'},
  exportError: {id: 'zp.restorePoints.exportError', defaultMessage: 'Error exporting restore point: {error}'}
});

export interface RestorePointsState {
  isLoading: boolean;
  totalSize: number;
  /** Newest first. */
  restorePoints: readonly RestorePoint[];
  error: string | null;
  /** Milliseconds from a change to the automatic point after it; negative: none is made. */
  interval: number;
  exporting: readonly number[];
}

const nothing = {isLoading: true, totalSize: 0, restorePoints: [], error: null};

/** A point that takes longer than this to make puts the next one off for as long. */
const SLOW = 2000;
const SHORTEST_WAIT = 1000;
const RETRY_AFTER = 5000;
const sleep = (milliseconds: number): Promise<void> => new Promise(resolve => setTimeout(resolve, milliseconds));

/** Makes restore points, by the clock and when the user asks, and does what the window's buttons say. */
export class RestorePointController {
  state: RestorePointsState = {...nothing, interval: restorePointAPI.readInterval(), exporting: []};
  #store!: Store<AppState>;
  /** Through it windows tell each other: what one of them shows may have been in a deleted point only. */
  #deletions: BroadcastChannel | null = null;
  readonly #listeners = new Listeners();
  #timer: ReturnType<typeof setTimeout> | null = null;
  #cooldownEnd = 0;

  /** From now on, changes of the project are followed by points. Answers how to end that. */
  start(store: Store<AppState>): () => void {
    this.#store = store;
    const {vm, projectChanged} = this.#gui;
    const deletions = new BroadcastChannel('vn:restore-points-deleted');
    deletions.onmessage = forgetKeptElsewhere;
    this.#deletions = deletions;
    const listeners = {
      PROJECT_CHANGED: () => {
        if (this.#isShowing) this.#queue();
      },
      // The changes that the timer waits for were those of another project.
      PROJECT_LOADED: () => this.#cancel(),
      TRIGGER_MANUAL_RESTORE_POINT: () => void this.create(restorePointAPI.TYPE_MANUAL)
    };
    if (projectChanged) this.#queue();
    restorePointAPI.deleteLegacyRestorePoint();
    // Else the browser may drop them all when the disk is full. Others would ask the user.
    if (isDesktopApp()) void navigator.storage.persist();
    for (const [event, listener] of Object.entries(listeners)) vm.on(event, listener);
    return () => {
      this.#cancel();
      deletions.close();
      for (const [event, listener] of Object.entries(listeners)) vm.off(event, listener);
    };
  }

  readonly subscribe = this.#listeners.subscribe;

  get #gui(): AppState['scratchGui'] {
    return this.#store.getState().scratchGui;
  }

  get #isShowing(): boolean {
    return isShowingProject(this.#gui.projectState.loadingState);
  }

  #set(change: Partial<RestorePointsState>): void {
    this.state = {...this.state, ...change};
    this.#listeners.tell();
  }

  #queue(): void {
    const {interval} = this.state;
    if (this.#timer !== null || interval < 0 || !this.#gui.mode.hasEverEnteredEditor) return;
    this.#wait(Math.max(interval, SHORTEST_WAIT, this.#cooldownEnd - performance.now()));
  }

  #wait(milliseconds: number): void {
    this.#timer = setTimeout(() => {
      this.#timer = null;
      if (this.#isShowing) void this.create(restorePointAPI.TYPE_AUTOMATIC);
      else this.#wait(RETRY_AFTER);
    }, milliseconds);
  }

  #cancel(): void {
    if (this.#timer !== null) clearTimeout(this.#timer);
    this.#timer = null;
  }

  /** Never rejects: alerts tell the user. */
  async create(type: number): Promise<void> {
    if (type === restorePointAPI.TYPE_MANUAL) await openText()?.apply();
    if (!this.#isShowing) return;
    const {dispatch} = this.#store;
    const {vm, projectTitle} = this.#gui;
    const {number} = vm.lastLoad;
    const start = performance.now();
    this.#set({isLoading: true});
    dispatch(showAlert('zpCreatingRestorePoint'));
    try {
      const make = async (): Promise<boolean> => {
        await sleep(250);
        await prepareSave(vm);
        // Another project has come meanwhile, before which this one's changes were kept.
        if (vm.lastLoad.number !== number) return false;
        await restorePointAPI.createRestorePoint(vm, projectTitle, type);
        await restorePointAPI.removeExtraneousRestorePoints();
        return true;
      };
      // Long enough for the alert to be read.
      const [isMade] = await Promise.all([make(), sleep(1000)]);
      const duration = performance.now() - start;
      if (duration > SLOW) this.#cooldownEnd = performance.now() + duration;
      if (isMade) showTimedAlert(dispatch, 'zpRestorePointSuccess');
      else dispatch(closeAlertById('zpCreatingRestorePoint'));
    } catch (error) {
      showFailure(dispatch, 'zpRestorePointError', error);
    }
    await this.refresh();
  }

  /** The list is held only while its window is open. */
  async refresh(): Promise<void> {
    this.#set(nothing);
    if (this.#gui.modals.restorePointModal) await this.#attempt(() => restorePointAPI.getAllRestorePoints());
  }

  /** Shows what the work answers, or its failure, in the window. */
  async #attempt(work: () => Promise<Partial<RestorePointsState>>): Promise<void> {
    try {
      this.#set({...(await work()), isLoading: false});
    } catch (error) {
      guiLog.error('Restore point error', error);
      this.#set({error: (error as Error).message, isLoading: false});
    }
  }

  setInterval(interval: number): void {
    restorePointAPI.setInterval(interval);
    this.#set({interval});
    if (this.#timer === null) return;
    this.#cancel();
    this.#queue();
  }

  async restore({id, title, projectTitle, home}: RestorePoint): Promise<void> {
    if (!this.#isShowing) return;
    this.#store.dispatch(closeRestorePointModal());
    // The point that is made of what is replaced could push this one out, and nothing else holds the project then.
    const release = await restorePointAPI.holdPoint(id);
    let isShown = false;
    try {
      isShown = await replaceProject(this.#store, async loadProject => {
        const loader: PointLoader<boolean> = {loadProject};
        if (!(await restorePointAPI.loadRestorePoint(loader, id))) return null;
        setCurrentProject(home ? {id: home} : null);
        return {title: projectTitle || title, isUnsaved: true};
      });
    } catch (error) {
      guiLog.error('The restore point could not be loaded:', error);
      void tellUser(pageText(messages.title), pageText(messages.loadError, {error}));
    }
    if (isShown) this.#gui.vm.once('PROJECT_LOADED', release);
    else release();
  }

  async export(id: number): Promise<void> {
    if (this.state.exporting.includes(id)) return;
    this.#set({exporting: [...this.state.exporting, id]});
    try {
      const {title, blob} = await restorePointAPI.exportRestorePoint(id);
      saveBlobAs(projectFileName(title), blob);
    } catch (error) {
      guiLog.error('The restore point could not be exported:', error);
      void tellUser(pageText(messages.title), pageText(messages.exportError, {error}));
    }
    this.#set({exporting: this.state.exporting.filter(other => other !== id)});
  }

  /** Without an id, all of them. */
  async remove(id?: number): Promise<void> {
    this.#set({isLoading: true});
    forgetKeptElsewhere();
    this.#deletions?.postMessage(null);
    await this.#attempt(async () => {
      await (id === undefined ? restorePointAPI.deleteAllRestorePoints() : restorePointAPI.deleteRestorePoint(id));
      return restorePointAPI.getAllRestorePoints();
    });
  }
}

/** The page's one. */
export const restorePoints = new RestorePointController();
