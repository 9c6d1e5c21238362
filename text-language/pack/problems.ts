import {createLogger} from '../../common/logger';

export const packLog = createLogger('text');

/** Something of a source tree that is not in the project that was built from it. */
export interface PackProblem {
  /** The file, within the tree. */
  path: string;
  /** From 1, as `column`. Missing where the whole file is meant. */
  line?: number;
  column?: number;
  message: string;
  hint?: string;
}

/** Collects what is left out. */
export class Problems {
  readonly all: PackProblem[] = [];

  add(path: string, message: string, place: {line?: number; column?: number; hint?: string | null} = {}): void {
    this.all.push({path, message, ...place, hint: place.hint ?? undefined});
  }
}
