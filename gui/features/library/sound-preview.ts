/*
 * Loads, decodes and plays one library sound at a time. Each call to play or stop raises a number,
 * and a playback whose number is outdated after its waits gives up.
 */
import {splitFirst} from '../../../common/names';
import type {LibrarySound} from '../../base/media/library-data';
import {guiStorage} from '../../base/page-vm';
import type {VM} from '../../../vm/virtual-machine';
import {SamplePlayer} from '../../panes/sounds/sample-player';
import type {Preview} from './library';

/** Plays sounds of the library, one at a time. */
export class SoundPreview implements Preview<LibrarySound> {
  /** Which playback is wanted: a sound may be stopped before it has arrived. */
  #number = 0;
  #player: SamplePlayer | null = null;

  constructor(readonly vm: VM) {}

  async play({_md5}: LibrarySound, onEnd: () => void): Promise<void> {
    this.stop();
    const number = this.#number;
    const [id, format] = splitFirst(_md5, '.');
    const asset = await guiStorage.load(guiStorage.AssetType.Sound, id, format!).catch(() => null);
    const buffer = asset && (await this.vm.runtime.audioEngine?.decodeSoundBuffer({data: asset.data}));
    // If A has number 1 and B is wanted while A loads, the number is 2 when A arrives, and A ends
    // here without calling `onEnd`.
    if (number !== this.#number) return;
    // A failed load or an absent audio engine counts as an end, so the button does not stay on
    // stop.
    if (!buffer) {
      onEnd();
      return;
    }
    this.#player = new SamplePlayer(buffer);
    this.#player.play(0, 1, () => {}, onEnd);
  }

  stop(): void {
    this.#number++;
    this.#player?.stop();
    this.#player = null;
  }
}
