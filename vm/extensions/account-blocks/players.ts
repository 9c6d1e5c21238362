/*
 * Tells a project who is signed in. Nothing is stored here: each block asks the host anew, so a
 * change of account shows the next time a block runs.
 */
import type {BlockArguments} from '../../blocks/block-package';
import type {Runtime} from '../../engine/runtime';
import {getHost, stringify, type GamesUser} from '../games-host';
import {boolean, category, hiddenReporter, member, reporter} from './describe';

export class VantellePlayers {
  constructor(private readonly runtime: Runtime) {}

  getInfo() {
    return category(
      'vantellePlayers',
      'Players',
      ['#3373c4', '#285fa5', '#214e88'],
      [
        boolean('loggedIn', 'signed in to Vantelle?'),
        reporter('username', 'my Vantelle username'),
        reporter('userId', 'my Vantelle user ID'),
        hiddenReporter('globalData', 'account game data [KEY]', {KEY: 'key'})
      ]
    );
  }

  async #user(): Promise<GamesUser> {
    const host = getHost(this.runtime);
    // The user is read only after the host says it is ready, so a block that runs early waits
    // instead of reporting what was there before.
    await host.whenReady();
    return host.getUser();
  }

  async loggedIn(): Promise<boolean> {
    return Boolean((await this.#user()).loggedIn);
  }

  async username(): Promise<string> {
    return (await this.#user()).username || '';
  }

  async userId(): Promise<string> {
    return (await this.#user()).id || '';
  }

  async globalData({KEY}: BlockArguments): Promise<unknown> {
    // Fetches the whole answer for each read and picks the one key here.
    const answer = await getHost(this.runtime).call('data.global', []);
    return stringify(member(answer?.value, KEY));
  }
}
