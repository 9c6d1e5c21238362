import {randomId} from '../common/random-id';
import {xmlEscape} from '../common/xml-escape';

/** A comment on a target's workspace, free or attached to a block. */
export class Comment {
  static readonly MIN_WIDTH = 20;
  static readonly MIN_HEIGHT = 20;
  static readonly DEFAULT_WIDTH = 100;
  static readonly DEFAULT_HEIGHT = 100;

  readonly id: string;
  width: number;
  height: number;
  blockId: string | null = null;

  constructor(
    id: string | null | undefined,
    public text: string,
    public x: number | null,
    public y: number | null,
    width: number,
    height: number,
    public minimized = false
  ) {
    this.id = id || randomId();
    this.width = Math.max(Number(width) || 0, Comment.MIN_WIDTH);
    this.height = Math.max(Number(height) || 0, Comment.MIN_HEIGHT);
  }

  toXML(): string {
    return `<comment id="${xmlEscape(this.id)}" x="${place(this.x)}" y="${place(this.y)}" w="${Number(
      this.width
    )}" h="${Number(this.height)}" pinned="${this.blockId !== null}" minimized="${Boolean(this.minimized)}">${xmlEscape(this.text)}</comment>`;
  }
}

/** A comment that leaves its target with its block. */
export type TravellingComment = Omit<Comment, 'toXML'>;

/** Copies of the comments on these blocks. */
export function commentsOn(
  comments: Readonly<Record<string, Comment>>,
  blocks: ReadonlyArray<{id: string}>
): TravellingComment[] {
  const ids = new Set(blocks.map(({id}) => id));
  return Object.values(comments)
    .filter(({blockId}) => blockId !== null && ids.has(blockId))
    .map(comment => ({...comment}));
}

/** Files can hold anything here. */
const place = (value: unknown): number | null => (value === null || value === undefined ? null : Number(value) || 0);
