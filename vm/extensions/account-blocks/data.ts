/*
 * Defines the Game Data blocks and moves their record between the runtime's games state and the
 * host. The get, set and all blocks work on the state's save at once, without the host. Both load
 * and save go through #exchange, which sets the status, calls the host, merges the answer and
 * starts the matching hats. If the call fails, save and revision are not replaced and the promise
 * rejects.
 */
import type {BlockArguments} from '../../blocks/block-package';
import type {Runtime} from '../../engine/runtime';
import {getHost, getState, requestId, stringify, type GamesState} from '../games-host';
import {category, checkKey, command, event, member, objectOr, reporter, toGameValue, withMember} from './describe';

/** One save for each player. It changes here first, and is sent as a whole. */
export class VantelleData {
  constructor(private readonly runtime: Runtime) {}

  getInfo() {
    return category(
      'vantelleData',
      'Game Data',
      ['#277a59', '#20664a', '#1a523c'],
      [
        command('load', 'load my save'),
        event('whenLoaded', 'when my save loads'),
        reporter('get', 'saved [KEY]', {KEY: 'key'}),
        command('set', 'set saved [KEY] to [VALUE]', {KEY: 'key', VALUE: 'value'}),
        command('save', 'save now'),
        event('whenSaved', 'when my save finishes'),
        reporter('status', 'save status'),
        '---',
        reporter('all', 'all saved data as JSON')
      ]
    );
  }

  get #state(): GamesState {
    return getState(this.runtime);
  }

  load(): Promise<void> {
    return this.#exchange('data.load', [], 'loading', 'loaded', 0);
  }

  save(): Promise<void> {
    const {save, saveRevision} = this.#state;
    return this.#exchange(
      'data.save',
      [{revision: saveRevision, value: save, requestId: requestId()}],
      'saving',
      'saved',
      saveRevision
    );
  }

  async #exchange(
    method: string,
    args: unknown[],
    during: string,
    after: 'loaded' | 'saved',
    revision: number
  ): Promise<void> {
    const state = this.#state;
    // Setting a value replaces the record instead of changing it, so this one still shows what was
    // sent when the answer arrives.
    const {save: sent} = state;
    state.saveStatus = during;
    try {
      const answer = await getHost(this.runtime).call(method, args);
      // What scripts have set while the save was under way goes with the next one.
      const since = Object.entries(after === 'saved' ? state.save : {}).filter(
        ([key, value]) => value !== member(sent, key)
      );
      // Later entries win: with {level: 4} sent and answered, and coins set to 9 meanwhile, the
      // result holds both.
      state.save = Object.fromEntries([...Object.entries(objectOr(answer?.value)), ...since]);
      // A null revision has to become NaN first, since Number(null) is 0. The fallback is then 0
      // for a load and the revision sent for a save.
      const newRevision = Number(answer?.revision ?? NaN);
      state.saveRevision = Number.isNaN(newRevision) ? revision : newRevision;
      state.saveStatus = after;
    } catch (error) {
      state.saveStatus = `error: ${(error as Error).message}`;
      throw error;
    }
    this.runtime.startHats(after === 'loaded' ? 'vantelleData_whenLoaded' : 'vantelleData_whenSaved');
  }

  get({KEY}: BlockArguments): unknown {
    return stringify(member(this.#state.save, KEY));
  }

  set({KEY, VALUE}: BlockArguments): void {
    this.#state.save = withMember(this.#state.save, checkKey(KEY, 'Save'), toGameValue(VALUE));
  }

  status(): string {
    return this.#state.saveStatus;
  }

  all(): string {
    return JSON.stringify(this.#state.save);
  }
}
