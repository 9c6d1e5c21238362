import {joinDrawings, type Drawing} from '../../paint/drawing/join-drawings';
import type {OpPayloads} from './envelope';

type Update = OpPayloads['costume-update'];
interface Version {
  seq: number;
  author: string;
  drawing: Drawing;
}

/** Whoever is further behind has been away. */
const VERSIONS = 8;
const MOST_LETTERS = 2 ** 20;

const keyOf = ({targetId, index, item}: Update): string => `${targetId} ${item ?? index}`;

/** The host's: every edit of a drawing has all of it, and would undo what others drew at the same moment. */
export class DrawnTogether {
  readonly #versions = new Map<string, Version[]>();

  /** The edit with what its author had not seen, whose last edit of somebody else had the number `seen`. */
  complete(update: Update, author: string, seen: number): Update {
    const drawing = read(update);
    const versions = this.#versions.get(keyOf(update)) ?? [];
    const isKnown = (version: Version): boolean => version.seq <= seen || version.author === author;
    const last = versions.at(-1);
    if (!drawing || !last || isKnown(last)) return update;
    return {...update, ...joinDrawings(versions.findLast(isKnown)?.drawing ?? null, last.drawing, drawing)};
  }

  note(update: Update, author: string, seq: number): void {
    const drawing = read(update);
    const versions = this.#versions.get(keyOf(update)) ?? [];
    this.#versions.set(keyOf(update), drawing ? [...versions, {seq, author, drawing}].slice(-VERSIONS) : []);
  }

  forget(): void {
    this.#versions.clear();
  }
}

function read({isVector, svg = '', rotationCenterX = 0, rotationCenterY = 0, assetRefs}: Update): Drawing | null {
  return isVector && !assetRefs && svg.length < MOST_LETTERS ? {svg, rotationCenterX, rotationCenterY} : null;
}
