import {errorText} from '../../common/error-text';
import type {PlayerCloudProvider} from './cloud';

type Receive = Parameters<PlayerCloudProvider['connect']>[0]['receive'];

/**
 * Cloud variables with which a project reaches the page around it. Some do something when they are set, the others tell
 * something. The README lists them.
 */
export class SpecialCloudVariables {
  #receive: Receive = () => {};
  readonly #actions: Record<string, (value: string) => unknown> = {
    '☁ redirect': url => isWebAddress(url) && location.assign(url),
    '☁ open link': url => isWebAddress(url) && window.open(url, '_blank', 'noopener,noreferrer'),
    '☁ set clipboard': text => navigator.clipboard.writeText(text)
  };

  constructor({unsafe}: {unsafe: boolean}) {
    if (unsafe) this.#actions['☁ eval'] = script => this.#evaluate(script);
  }

  connect(username: string, receive: Receive): void {
    this.#receive = receive;
    receive('☁ url', location.href);
    receive('☁ username', username);
    window.addEventListener('paste', event => receive('☁ pasted', event.clipboardData?.getData('text') ?? ''));
  }

  /** Answers whether the variable is one of these. */
  set(name: string, value: unknown): boolean {
    const act = Object.hasOwn(this.#actions, name) ? this.#actions[name] : null;
    if (!act) return false;
    Promise.resolve(act(String(value))).catch(error => console.error(name, error));
    return true;
  }

  async #evaluate(script: string): Promise<void> {
    let [output, problem]: unknown[] = ['', ''];
    try {
      // The project's maker has asked for just this, and was warned.
      // oxlint-disable-next-line no-eval
      output = await (0, eval)(script);
    } catch (error) {
      problem = errorText(error);
    }
    this.#receive('☁ eval output', output);
    this.#receive('☁ eval error', problem);
  }
}

function isWebAddress(address: string): boolean {
  const url = URL.canParse(address, location.href) ? new URL(address, location.href) : null;
  return url !== null && /^(https?|mailto):$/.test(url.protocol);
}
