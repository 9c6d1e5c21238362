import {AbortError} from '../errors';
import {SimpleCustomEvent, SimpleEventTarget} from '../event-target';
import {Store} from './store';

/** The error that the page's dialog shows. */
export const errorStore = new Store<unknown>(null);

interface Progress {
  /** From 0 to 1. */
  progress: number;
  visible: boolean;
  text: string;
}

const NO_PROGRESS: Progress = {progress: 0, visible: false, text: ''};

export const progressStore = new Store(NO_PROGRESS);
export const currentTask = new Store<Task | null>(null);

/** Ends what the page is working on, if it is. */
export function abortCurrentTask(): void {
  const task = currentTask.get();
  if (!task) return;
  task.abort();
  progressStore.set(NO_PROGRESS);
  currentTask.set(null);
}

/** Work that takes a while. The page shows how far the latest is; a new one ends the one before. */
export class Task extends SimpleEventTarget {
  #isAborted = false;

  constructor() {
    super();
    currentTask.get()?.abort();
    currentTask.set(this);
    progressStore.set({...NO_PROGRESS, visible: true});
  }

  abort(): void {
    if (this.#isAborted) return;
    this.#isAborted = true;
    this.dispatchEvent(new SimpleCustomEvent('abort'));
  }

  /** Tells the user. After an abort, nobody waits for the work, so its failure is no news. */
  error(error: unknown): void {
    if (this.#isAborted) return;
    errorStore.set(error);
    this.done();
    this.abort();
  }

  setProgress(progress: number): void {
    if (!this.#isAborted) progressStore.set({...progressStore.get(), progress});
  }

  setProgressText(text: string): void {
    if (!this.#isAborted && text !== progressStore.get().text) progressStore.set({progress: 0, visible: true, text});
  }

  whenAbort(callback: () => void): void {
    this.addEventListener('abort', callback);
    if (this.#isAborted) callback();
  }

  /** What the promise gives, unless the task is aborted before. */
  async do<Result>(promise: Promise<Result>): Promise<Result> {
    const aborted = new Promise<never>((_, reject) => this.whenAbort(() => reject(new AbortError())));
    try {
      return await Promise.race([promise, aborted]);
    } catch (error) {
      this.error(error);
      throw error;
    }
  }

  done(): void {
    if (this.#isAborted) return;
    progressStore.set(NO_PROGRESS);
    currentTask.set(null);
  }
}
