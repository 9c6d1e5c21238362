/*
 * Holds a frame's place, size, title and member blocks, brings loose constructor input into a
 * usable form, and writes the frame as XML for the block editor.
 */
import {joinIds} from '../common/id-list';
import {randomId} from '../common/random-id';
import {xmlEscape} from '../common/xml-escape';

/** A titled rectangle on the workspace that groups blocks and can be folded. */
export class BlockFrame {
  static readonly MIN_WIDTH = 100;
  static readonly MIN_HEIGHT = 54;
  static readonly DEFAULT_WIDTH = 320;
  static readonly DEFAULT_HEIGHT = 200;

  readonly id: string;
  title: string;
  width: number;
  height: number;
  blocks: string[];

  constructor(
    id: string | null | undefined,
    title: unknown,
    public x: number,
    public y: number,
    width: number,
    height: number,
    public collapsed = false,
    blocks?: unknown
  ) {
    this.id = id || randomId();
    this.title = typeof title === 'string' ? title : '';
    // A missing or unreadable size counts as 0 and is then raised to the minimum, so 40 by 10
    // becomes 100 by 54.
    this.width = Math.max(Number(width) || 0, BlockFrame.MIN_WIDTH);
    this.height = Math.max(Number(height) || 0, BlockFrame.MIN_HEIGHT);
    this.blocks = Array.isArray(blocks) ? blocks : [];
  }

  toXML(): string {
    // Members are listed just for a folded frame that has some; an open one writes no blocks
    // attribute.
    const members = this.collapsed && this.blocks.length ? ` blocks="${xmlEscape(joinIds(this.blocks))}"` : '';
    return `<frame id="${xmlEscape(this.id)}" x="${Number(this.x) || 0}" y="${Number(this.y) || 0}" w="${Number(this.width)}" h="${Number(
      this.height
    )}" collapsed="${Boolean(this.collapsed)}"${members}>${xmlEscape(this.title)}</frame>`;
  }
}
