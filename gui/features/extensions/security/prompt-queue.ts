import {Listeners} from '../../../../common/listeners';
import {guiLog} from '../../../../ui/desktop/gui-log';
import type {Capability} from './trust';

/** What a project may ask for. */
export type SecurityRequest =
  | {
      type: 'LoadExtension';
      url: string;
      unsandboxed: boolean;
      codeOfBlocks?: 'patching' | 'EvalPlus';
      /** Absent when the user cannot choose the sandbox. */
      onChangeUnsandboxed?: (unsandboxed: boolean) => void;
    }
  | {type: 'Fetch' | 'OpenWindow' | 'Redirect' | 'Embed'; url: string}
  | {type: 'Download'; url: string; name: string}
  | {type: Capability};
export type SecurityModalType = SecurityRequest['type'];

export interface SecurityPrompt {
  /** Every prompt has another one. */
  number: number;
  request: SecurityRequest;
  /** The user may trust the whole project. */
  showLoadAll: boolean;
  answer(isAllowed: boolean): void;
  /** Refuses all that this project still asks. Only for one that has been refused several times. */
  denyAll?: () => void;
}
type ShowModal = (request: SecurityRequest, showLoadAll: boolean) => Promise<boolean>;

const TIME_LIMIT = 60_000;
/** After so many refusals the user may refuse the rest at once. */
const PATIENCE = 3;
/** Nobody answers more questions than these; an extension could ask millions. */
const LONGEST_QUEUE = 1000;
const trace = (text: string): void => guiLog.debug(`[Security Manager] ${text}`);

/** Puts questions to the user one at a time, in the order in which they came. */
export class PromptQueue {
  /** The one on the screen. It stays there until the next one is ready. */
  prompt: SecurityPrompt | null = null;
  #last: Promise<unknown> = Promise.resolve();
  #waiting = 0;
  #count = 0;
  #project = 0;
  #refusals = 0;
  readonly #listeners = new Listeners();

  readonly subscribe = this.#listeners.subscribe;

  /** Runs `turn` when nobody else asks. Whether there is still something to ask is decided only then. */
  inTurn<T>(turn: (showModal: ShowModal) => Promise<T>): Promise<T> {
    if (this.#waiting >= LONGEST_QUEUE) return turn(async () => false);
    const project = this.#project;
    const showModal: ShowModal = async (request, showLoadAll) =>
      project === this.#project && this.#refusals < Infinity && this.#show(request, showLoadAll);
    if (this.#waiting++) trace('Modal is locked, waiting in queue...');
    const result = this.#last
      .then(() => {
        trace('Lock acquired');
        return turn(showModal);
      })
      .finally(() => {
        trace('Releasing lock');
        if (--this.#waiting === 0) this.#set(null);
      });
    this.#last = result.catch(() => {});
    return result;
  }

  /** The project that asks is gone: its questions count as refused. Another copy of it knows what the user has refused. */
  dismissAll(isSameProject = false): void {
    const refusals = isSameProject ? this.#refusals : 0;
    this.#project++;
    this.prompt?.answer(false);
    this.#refusals = refusals;
  }

  #show(request: SecurityRequest, showLoadAll: boolean): Promise<boolean> {
    return new Promise((resolve, reject) => {
      // Reading an extension's script takes as long as it takes.
      const timer =
        request.type === 'LoadExtension'
          ? undefined
          : setTimeout(() => {
              guiLog.error(`[Security Manager] Modal timeout after ${TIME_LIMIT}ms`);
              reject(new Error('Modal timeout'));
            }, TIME_LIMIT);
      const answer = (isAllowed: boolean): void => {
        clearTimeout(timer);
        if (!isAllowed) this.#refusals++;
        resolve(isAllowed);
      };
      const denyAll = (): void => {
        this.#refusals = Infinity;
        answer(false);
      };
      trace(`Showing ${request.type}`);
      const isTired = this.#refusals >= PATIENCE;
      this.#set({number: ++this.#count, request, showLoadAll, answer, ...(isTired && {denyAll})});
    });
  }

  #set(prompt: SecurityPrompt | null): void {
    this.prompt = prompt;
    this.#listeners.tell();
  }
}
