import {MATRIX, type Drawables} from './drawables';
import {isTinted, isWarped, LOOK} from './effects';
import {MARK_UNIT, Records, SPRITE_UNIT, type Graphics, type ProgramName, type Surface, type View} from './graphics';
import type {Place, PictureTexture} from './picture-store';
import type {DrawableId} from './types';

/** Shapes that follow each other and need no change of program or picture texture: one draw call. */
interface Run {
  program: ProgramName;
  texture: PictureTexture | null;
  first: number;
  count: number;
}

/** Programs for sprites, from the fastest to the one that can do everything. */
const PROGRAMS: readonly ProgramName[] = ['plain', 'tinted', 'warped'];
/**
 * Sprites without effects between others that have some go along with them, up to this area in square units. More are
 * worth a change to the program that they need, which takes half the time a pixel.
 */
const MOST_GUESTS = 10_000;

/** Sprites and pen marks in the order in which they are to be drawn, collected for few and large draw calls. */
export class Batch {
  readonly #sprites: Records;
  readonly #marks: Records;
  readonly #runs: Run[] = [];
  #runCount = 0;
  /** The sprites at the end of the last run that need less than its program. */
  #guests = 0;
  #guestArea = 0;
  #guestNeed = 0;

  constructor(readonly graphics: Graphics) {
    this.#sprites = new Records(graphics, 20, SPRITE_UNIT);
    this.#marks = new Records(graphics, 8, MARK_UNIT);
  }

  get isFull(): boolean {
    return this.#sprites.isFull || this.#marks.isFull;
  }

  /** The drawable as it is now, with its picture at `place`; exactly where scripts know it, or where it is to be seen. */
  addSprite(drawables: Drawables, id: DrawableId, place: Place, isExact = false): void {
    const skin = drawables.skins[id]!,
      {width, height} = skin,
      {looks} = drawables,
      look = id * LOOK;
    const m = drawables.matrices(id),
      matrix = id * MATRIX;
    const at = this.#sprites.next(),
      {data} = this.#sprites;
    data[at] = m[matrix] * width;
    data[at + 1] = m[matrix + 1] * width;
    data[at + 2] = m[matrix + 2] * height;
    data[at + 3] = m[matrix + 3] * height;
    data[at + 4] = m[matrix + 4] + (isExact ? 0 : drawables.offset(id, drawables.x));
    data[at + 5] = m[matrix + 5] + (isExact ? 0 : drawables.offset(id, drawables.y));
    data[at + 6] = skin.pen !== null || skin.picture!.grain > 0 ? -width : width;
    data[at + 7] = drawables.direction[id] % 90 === 0 ? height : -height;
    data[at + 8] = place.x;
    data[at + 9] = place.y;
    data[at + 10] = place.width;
    data[at + 11] = place.height;
    for (let i = 0; i < LOOK - 1; i++) data[at + 12 + i] = looks[look + i];
    data[at + 19] = place.layer;
    const area = Math.abs(data[at] * data[at + 3] - data[at + 1] * data[at + 2]);
    this.#join(isWarped(looks, look) ? 2 : isTinted(looks, look) ? 1 : 0, area, place.texture);
  }

  /** Two ends with diameter, colour, opacity; or three corners, see the pen's program. */
  addMark(x0: number, y0: number, x1: number, y1: number, size: number, color: number, x2: number, y2: number): void {
    const at = this.#marks.next(),
      {data} = this.#marks;
    data[at] = x0;
    data[at + 1] = y0;
    data[at + 2] = x1;
    data[at + 3] = y1;
    data[at + 4] = size;
    data[at + 5] = color;
    data[at + 6] = x2;
    data[at + 7] = y2;
    if (this.#runCount > 0 && this.#runs[this.#runCount - 1].program === 'pen') this.#runs[this.#runCount - 1].count++;
    else this.#begin('pen', null, this.#marks.count - 1);
  }

  /** Draws everything collected on each of the surfaces. */
  draw(view: View, ...surfaces: Array<Surface | null>): void {
    if (this.#runCount === 0) return;
    const {graphics} = this;
    if (this.#sprites.count) this.#sprites.upload();
    if (this.#marks.count) this.#marks.upload();
    for (const surface of surfaces) {
      if (!surface) continue;
      graphics.aim(surface, view);
      for (let i = 0; i < this.#runCount; i++) {
        const {program, texture, first, count} = this.#runs[i];
        if (texture) graphics.bindPicture(texture.handle);
        graphics.draw(program, first, count);
      }
    }
    this.clear();
  }

  clear(): void {
    this.#runCount = this.#sprites.count = this.#marks.count = 0;
  }

  #join(need: number, area: number, texture: PictureTexture): void {
    const run = this.#runCount > 0 ? this.#runs[this.#runCount - 1] : null,
      last = this.#sprites.count - 1;
    const able = run?.texture === texture ? PROGRAMS.indexOf(run.program) : -1;
    const isGuest = able > need;
    this.#guests = isGuest ? this.#guests + 1 : 0;
    this.#guestArea = isGuest ? this.#guestArea + area : 0;
    this.#guestNeed = isGuest ? Math.max(this.#guestNeed, need) : 0;
    if (!run || able < need) {
      this.#begin(PROGRAMS[need], texture, last);
    } else if (this.#guestArea > MOST_GUESTS) {
      run.count -= this.#guests - 1;
      this.#begin(PROGRAMS[this.#guestNeed], texture, last - this.#guests + 1);
      this.#runs[this.#runCount - 1].count = this.#guests;
      this.#guests = this.#guestArea = this.#guestNeed = 0;
    } else run.count++;
  }

  #begin(program: ProgramName, texture: PictureTexture | null, first: number): void {
    const run = (this.#runs[this.#runCount++] ??= {program, texture, first, count: 0});
    run.program = program;
    run.texture = texture;
    run.first = first;
    run.count = 1;
  }
}
