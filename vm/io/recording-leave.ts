import type {Runtime} from '../engine/runtime';

type Device = 'Audio' | 'Video';

/**
 * Whether the project may use the microphone and the camera. It asks once, with the first block that wants to; blocks
 * that read a device at every step have no other answer than that.
 */
export class RecordingLeave {
  #answers = new Map<Device, Promise<boolean>>();
  readonly #allowed = new Set<Device>();

  constructor(private readonly runtime: Runtime) {}

  ask(device: Device): Promise<boolean> {
    const answers = this.#answers;
    const known = answers.get(device) ?? this.#askPolicy(device);
    answers.set(device, known);
    void known.then(isAllowed => {
      if (isAllowed && answers === this.#answers) this.#allowed.add(device);
    });
    return known;
  }

  /** Without waiting: no, until the user has said yes. */
  has(device: Device): boolean {
    if (!this.#answers.has(device)) void this.ask(device);
    return this.#allowed.has(device);
  }

  /** Another project comes. */
  forget(): void {
    this.#answers = new Map();
    this.#allowed.clear();
  }

  async #askPolicy(device: Device): Promise<boolean> {
    const policy = this.runtime.extensionManager?.securityManager;
    try {
      return !policy || Boolean(await policy[`canRecord${device}`]());
    } catch {
      // Nobody has answered.
      return false;
    }
  }
}
