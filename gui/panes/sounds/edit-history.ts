import type {SoundFile} from '../../../vm/operations/media';
import type {Samples} from './sample-player';

/** A piece of a sound, in fractions of it. */
export interface Selection {
  start: number;
  end: number;
}
export interface Step extends Samples {
  selection: Selection | null;
  /** What the samples come from, if they have not been edited. */
  file?: SoundFile;
}

interface KeptStep extends Omit<Step, 'samples'> {
  samples: Float32Array<ArrayBuffer> | Blob;
}

const MOST_STEPS = 99;
/** Bytes in memory. The browser can move what is in blobs to the disk. */
const MOST_MEMORY = 256 * 2 ** 20;

/** The earlier and later states of a sound. */
export class EditHistory {
  readonly #steps: Record<'undo' | 'redo', KeptStep[]> = {undo: [], redo: []};

  constructor(readonly memory = MOST_MEMORY) {}

  has(way: 'undo' | 'redo'): boolean {
    return this.#steps[way].length > 0;
  }

  /** Keeps what the sound was before a new edit. */
  add(before: Step): void {
    this.#steps.redo = [];
    this.#steps.undo.push(before);
    if (this.#steps.undo.length > MOST_STEPS) this.#steps.undo.shift();
    this.#saveMemory();
  }

  async read(way: 'undo' | 'redo'): Promise<Step | null> {
    const step = this.#steps[way].at(-1);
    if (!step) return null;
    const {samples} = step;
    return {...step, samples: samples instanceof Blob ? new Float32Array(await samples.arrayBuffer()) : samples};
  }

  /** After the sound has become what `read` gave: keeps what it was before for the other way. */
  move(way: 'undo' | 'redo', before: Step): void {
    this.#steps[way].pop();
    this.#steps[way === 'undo' ? 'redo' : 'undo'].push(before);
    this.#saveMemory();
  }

  /** The steps that are reached first stay at hand. */
  #saveMemory(): void {
    const {undo, redo} = this.#steps;
    let size = 0;
    for (let i = 1; i <= Math.max(undo.length, redo.length); i++) {
      for (const step of [undo.at(-i), redo.at(-i)]) {
        if (!step || step.samples instanceof Blob) continue;
        size += step.samples.byteLength;
        if (size > this.memory) step.samples = new Blob([step.samples]);
      }
    }
  }
}
