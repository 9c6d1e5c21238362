import {joinDrawings, type Drawing} from '../../../../paint/drawing/join-drawings';
import type {OpPayloads} from '../protocol/envelope';

type Update = OpPayloads['costume-update'];
interface Version {
  seq: number;
  author: string;
  drawing: Drawing;
  /** What its author had at first, without what others had drawn meanwhile. */
  sent: Drawing;
}

/** Whoever is further behind has been away. */
const VERSIONS = 8;
const MOST_LETTERS = 2 ** 20;

const keyOf = ({targetId, index, item}: Pick<Update, 'targetId' | 'index' | 'item'>): string =>
  `${targetId} ${item ?? index}`;

/** The host's: every edit of a drawing has all of it, and would undo what others drew at the same moment. */
export class DrawnTogether {
  readonly #versions = new Map<string, Version[]>();

  /** The edit with what its author had not seen, whose last edit of somebody else had the number `seen`. */
  complete(update: Update, author: string, seen: number): Update {
    const drawing = read(update);
    const versions = this.#versions.get(keyOf(update)) ?? [];
    const last = versions.at(-1);
    if (!drawing || !last) return update;
    // Own drawings stay as they are there until they come back.
    const own = versions.findLast(version => version.seq > seen && version.author === author);
    const base = own?.sent ?? versions.findLast(version => version.seq <= seen)?.drawing ?? null;
    return base?.svg === last.drawing.svg ? update : {...update, ...joinDrawings(base, last.drawing, drawing)};
  }

  /** `sent` is the edit as it came. */
  note(update: Update, author: string, seq: number, sent = update): void {
    const drawing = read(update);
    const versions = this.#versions.get(keyOf(update)) ?? [];
    this.#versions.set(
      keyOf(update),
      drawing ? [...versions, {seq, author, drawing, sent: read(sent)!}].slice(-VERSIONS) : []
    );
  }

  /** The costume gets another name, or is gone. */
  rename(costume: OpPayloads['costume-delete'], name: string | null): void {
    const versions = this.#versions.get(keyOf(costume));
    this.#versions.delete(keyOf(costume));
    if (versions && name !== null) this.#versions.set(keyOf({...costume, item: name}), versions);
  }

  forget(): void {
    this.#versions.clear();
  }
}

function read({isVector, svg = '', rotationCenterX = 0, rotationCenterY = 0, assetRefs}: Update): Drawing | null {
  return isVector && !assetRefs && svg.length < MOST_LETTERS ? {svg, rotationCenterX, rotationCenterY} : null;
}
