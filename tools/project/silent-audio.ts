/*
 * Takes the place of the VM's audio engine: it lists the playing sounds with their end times and
 * resolves their promises when the runner's clock gets there. All banks of one engine share that
 * list. The clock must move before `step` is called, or no sound comes to its end.
 */
import {decodeSound} from '../../platform/audio/decode';
import type {PageClock} from './clock';

interface SilentPlayer {
  id: string;
  buffer: AudioBuffer;
}
interface Playing {
  end: number;
  target: string;
  soundId: string;
  done: () => void;
}

/** An audio engine whose sounds take the runner's time and make no noise. */
export class SilentAudio {
  /** For blocks that make notes of their own. It never plays. */
  readonly audioContext = new OfflineAudioContext(1, 1, 44100);
  readonly inputNode = this.audioContext.createGain();
  #playing: Playing[] = [];
  #count = 0;

  constructor(private readonly clock: PageClock) {}

  decodeSoundBuffer({data}: {data: Uint8Array}): Promise<AudioBuffer> {
    return decodeSound(data, () => 44100);
  }

  openSound(sound: {data: Uint8Array}): Promise<AudioBuffer> {
    return this.decodeSoundBuffer(sound);
  }

  createSoundPlayer(buffer: AudioBuffer): SilentPlayer {
    // The counter belongs to the engine, so ids differ between its banks; by them `dispose` finds
    // the sounds of its own bank.
    return {id: `sound${this.#count++}`, buffer};
  }

  async decodeSoundPlayer(sound: {data: Uint8Array}): Promise<SilentPlayer> {
    return this.createSoundPlayer(await this.decodeSoundBuffer(sound));
  }

  getLoudness(): number {
    return -1;
  }

  releaseMicrophone(): void {}

  createBank(): object {
    const players = new Map<string, SilentPlayer>();
    // A stopped sound resolves just as a finished one does, so whatever waits for it goes on.
    const end = (ends: (playing: Playing) => boolean): void => {
      for (const playing of this.#playing) if (ends(playing)) playing.done();
      this.#playing = this.#playing.filter(playing => !ends(playing));
    };
    return {
      players,
      addSoundPlayer: (player: SilentPlayer) => players.set(player.id, player),
      removeSound: (id: string) => players.delete(id),
      playSound: ({id: target, soundEffects}: {id: string; soundEffects?: {pitch: number}}, soundId: string) => {
        end(playing => playing.target === target && playing.soundId === soundId);
        const player = players.get(soundId);
        if (!player) return Promise.resolve();
        // A pitch of 120 doubles the speed: a sound of 3 s then ends after 1500 ms. The end is
        // fixed here, and later changes of pitch do not move it.
        const speed = 2 ** ((soundEffects?.pitch ?? 0) / 120);
        return new Promise<void>(done => {
          this.#playing.push({end: this.clock.time + (1000 * player.buffer.duration) / speed, target, soundId, done});
        });
      },
      stop: ({id}: {id: string}, soundId: string) =>
        end(playing => playing.target === id && playing.soundId === soundId),
      stopAllSounds: (target?: {id: string}) => end(playing => !target || playing.target === target.id),
      setEffects: () => {},
      dispose: () => end(({soundId}) => players.has(soundId))
    };
  }

  /** Ends the sounds whose time has come. */
  step(): void {
    // With steps of 33.3 ms, a sound of 50 ms started at 0 ends at the second step, when the clock
    // stands at 66.7.
    const {time} = this.clock;
    for (const playing of this.#playing) if (playing.end <= time) playing.done();
    this.#playing = this.#playing.filter(playing => playing.end > time);
  }
}
