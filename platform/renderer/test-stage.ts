/*
 * Builds scenes inside the page and reads back what they look like. TestStage puts a renderer on a
 * canvas of its own: skins come first, sprite() shows them, and colors() and covered() draw the
 * stage anew through pixels() before they read it. compareTwins needs no TestStage; it hands the
 * same drawables and layers to Painter and to Touching and counts where their colours part. crowd
 * fills a given TestStage and answers a function that moves and draws one frame per call. Random
 * numbers come from fixed seeds, so that runs repeat.
 */
import {Drawables} from './drawables';
import {effects} from './effects';
import {openContext} from './graphics';
import {StageRenderer, type DrawableId, type EffectName, type Point, type SkinId} from '.';
import {Layers} from './layers';
import {Painter} from './painter';
import {bitmapPicture} from './pictures';
import {Skin} from './skin';
import {seededRandom} from '../../common/seeded-random';
import {Touching} from './touching';

export {seededRandom};
export {decodeDrawing} from './drawing-sheets';
export {decodeSvg, readSvg} from './pictures';

// What the browser tests and benchmarks of this folder build their scenes with, inside the page.

export type Color = readonly [r: number, g: number, b: number, a?: number];

export class TestStage {
  readonly renderer: StageRenderer;

  constructor(width = 480, height = 360) {
    const canvas = document.body.appendChild(document.createElement('canvas'));
    this.renderer = new StageRenderer(canvas, -width / 2, width / 2, -height / 2, height / 2);
    this.renderer.setLayerGroupOrdering(['background', 'video', 'pen', 'sprite']);
  }

  /** A costume of one colour, or of one for each pixel. */
  bitmap(
    width: number,
    height: number,
    color: Color | ((x: number, y: number) => Color),
    resolution = 1,
    centre?: Point
  ): SkinId {
    return this.renderer.createBitmapSkin(picture(width, height, color), resolution, centre);
  }

  async svg(text: string, centre?: Point): Promise<SkinId> {
    const skin = this.renderer.createSVGSkin(text, centre);
    // The id is handed out only once the skin is ready, so that a test can draw right after
    // awaiting this.
    await this.renderer.whenSkinReady(skin);
    return skin;
  }

  sprite(
    skin: SkinId,
    x = 0,
    y = 0,
    options: {
      size?: number | Point;
      direction?: number;
      group?: string;
      effects?: Partial<Record<EffectName, number>>;
    } = {}
  ): DrawableId {
    const {renderer} = this,
      {size = 100, direction = 90, group = 'sprite', effects: changes = {}} = options;
    const id = renderer.createDrawable(group);
    renderer.updateDrawableSkinId(id, skin);
    renderer.updateDrawablePosition(id, [x, y]);
    renderer.updateDrawableDirectionScale(id, direction, typeof size === 'number' ? [size, size] : size);
    for (const [name, value] of Object.entries(changes)) renderer.updateDrawableEffect(id, name as EffectName, value);
    return id;
  }

  pen(): SkinId {
    const pen = this.renderer.createPenSkin();
    this.sprite(pen, 0, 0, {group: 'pen'});
    return pen;
  }

  /** What the canvas shows at points of the stage, as "r g b". */
  colors(...points: Point[]): string[] {
    const pixels = this.pixels(),
      {canvas} = this.renderer,
      [width, height] = this.renderer.getNativeSize();
    return points.map(([x, y]) => {
      // Scales from stage units to canvas pixels, as the two sizes may differ. Where both are 480
      // by 360, [0, 0] is column 240 of row 180. Points must lie left of the right edge and above
      // the bottom one: x = 240 would give column 480, which is already the start of the next row.
      const column = Math.floor((x / width + 0.5) * canvas.width),
        row = Math.floor((0.5 - y / height) * canvas.height);
      return pixels
        .subarray((row * canvas.width + column) * 4)
        .subarray(0, 3)
        .join(' ');
    });
  }

  pixels(): Uint8ClampedArray {
    const {canvas} = this.renderer,
      copy = document.createElement('canvas');
    // Drawing and copying follow each other without an await, because a canvas drawn by the
    // graphics card may be emptied once the browser has shown it.
    this.renderer.dirty = true;
    this.renderer.draw();
    copy.width = canvas.width;
    copy.height = canvas.height;
    const context = copy.getContext('2d')!;
    context.drawImage(canvas, 0, 0);
    return context.getImageData(0, 0, copy.width, copy.height).data;
  }

  /** The pixels that are not white, as "column,row" from the middle of the stage. */
  covered(): string[] {
    const pixels = this.pixels(),
      {width, height} = this.renderer.canvas,
      result: string[] = [];
    for (let at = 0; at < pixels.length; at += 4) {
      // White sums to 765, so faint traces still pass for white: a grey of 234 gives 702 and is
      // left out, one of 233 gives 699 and is listed.
      if (pixels[at] + pixels[at + 1] + pixels[at + 2] < 700) {
        // Counts in canvas pixels, each named by its lower left corner. At 480 by 360 the first
        // pixel is "-240,179" and the last "239,-180".
        result.push(`${((at / 4) % width) - width / 2},${height / 2 - 1 - Math.floor(at / 4 / width)}`);
      }
    }
    return result;
  }
}

export function picture(width: number, height: number, color: Color | ((x: number, y: number) => Color)): ImageData {
  const image = new ImageData(width, height);
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      const [r, g, b, a = 255] = typeof color === 'function' ? color(x, y) : color;
      image.data.set([r, g, b, a], at);
    }
  }
  return image;
}

const NEAR: readonly Point[] = [
  [0, 0],
  [-1 / 16, 0],
  [1 / 16, 0],
  [0, -1 / 16],
  [0, 1 / 16]
];

/**
 * Random scenes, drawn by the graphics card and worked out by the page: the share of pixels whose colours differ by more
 * than 2 of 255, scene by scene.
 */
export function compareTwins(count: number, size: number): number[] {
  const drawables = new Drawables(),
    layers = new Layers();
  const canvas = document.createElement('canvas');
  const painter = new Painter(openContext(canvas)!, drawables, layers, {draws: 0, uploads: 0, readbacks: 0});
  // colorAt() does not use the reader, so null will do, and this side of the comparison stays free
  // of the graphics card.
  const touching = new Touching(drawables, layers, () => null);
  const half = size / 2,
    stage = {left: -half, right: half, bottom: -half, top: half};
  const names = Object.keys(effects) as EffectName[];
  return Array.from({length: count}, (_, scene) => {
    // The scene's number is its seed, so one bad scene can be made again from its index. Each call
    // takes the next number: adding or moving one changes everything after it in the scene.
    const random = seededRandom(scene),
      between = (low: number, high: number): number => low + random() * (high - low);
    const ids = Array.from({length: 6}, (_each, index) => {
      const skin = new Skin(index),
        width = Math.ceil(between(5, 60)),
        height = Math.ceil(between(5, 60));
      const light = between(0, 255);
      // Smooth, so that a place that is a hair off shows a colour that is a hair off.
      const image = bitmapPicture(
        picture(width, height, (x, y) => [
          (x / width) * 255,
          (y / height) * 255,
          light,
          Math.min(255, 60 + (x / width) * 400)
        ]),
        (scene % 2) + 1
      );
      skin.measure(image.width, image.height, undefined);
      skin.show(image);
      const id = drawables.create();
      layers.add(id, 'sprite');
      drawables.setSkin(id, skin);
      drawables.move(id, between(-half, half), between(-half, half));
      const scale = between(0.4, 3);
      drawables.turn(
        id,
        random() < 0.5 ? Math.floor(between(0, 4)) * 90 : between(0, 360),
        random() < 0.3 ? -scale : scale,
        scale
      );
      if (random() < 0.6) drawables.setEffect(id, names[Math.floor(between(0, names.length))], between(-90, 90));
      return id;
    });
    const drawn = painter.readStage(stage, {})!;
    let different = 0;
    for (let row = 0, at = 0; row < size; row++) {
      for (let column = 0; column < size; column++, at += 4) {
        // Middle of the pixel, rows from the top as in the bytes read: with a size of 100 the
        // first is at -49.5, 49.5.
        const x = column + 0.5 - half,
          y = half - row - 0.5;
        // Graphics cards know corners to a sixteenth of a pixel only: what lies between is as good.
        const low = [255, 255, 255],
          high = [0, 0, 0];
        // Widens the range with each spot instead of judging spots alone. If red is 100 at the
        // first and 110 at the second, the range grows from 98–102 to 98–112, and a drawn 105
        // passes. A channel that fails ends the spot, so the channels after it are not widened by
        // it.
        const isWithin = ([right, up]: Point): boolean =>
          touching
            .colorAt(x + right, y + up)
            .subarray(0, 3)
            .every((part, i) => {
              low[i] = Math.min(low[i], part * 255 - 2);
              high[i] = Math.max(high[i], part * 255 + 2);
              return drawn[at + i] >= low[i] && drawn[at + i] <= high[i];
            });
        if (!NEAR.some(isWithin)) different++;
      }
    }
    // The next scene uses the same drawables and layers, and would show whatever is left here.
    for (const id of ids) {
      layers.remove(id);
      drawables.destroy(id);
    }
    return different / size / size;
  });
}

/** Clones of ten costumes, some turned or coloured, that all move each frame while the pen redraws its lines. */
export function crowd(stage: TestStage, clones: number, lines: number): () => void {
  const {renderer} = stage,
    random = seededRandom(1),
    pen = stage.pen();
  const skins = Array.from({length: 10}, (_, i) =>
    stage.bitmap(20, 20, (x, y) => [i * 25, x * 12, y * 12, x + y > 5 ? 255 : 0])
  );
  // Every third clone is turned by its own index in degrees, and every seventh gets a colour
  // effect.
  const ids = Array.from({length: clones}, (_, i) =>
    stage.sprite(skins[i % 10], 0, 0, {direction: i % 3 ? 90 : i, effects: i % 7 ? {} : {color: i % 200}})
  );
  // Clones read two numbers each and lines four, from the same array, so four times the larger
  // count is enough for both. They are shares of the stage, from -0.5 to 0.5.
  const places = Float64Array.from({length: Math.max(clones, lines) * 4}, () => random() - 0.5);
  const style = {color: [0.2, 0.4, 0.8, 1] as const, diameter: 2},
    position: [number, number] = [0, 0];
  let step = 0;
  return () => {
    step++;
    ids.forEach((id, i) => {
      position[0] = places[i * 2] * 480 + (step % 7);
      position[1] = places[i * 2 + 1] * 360;
      renderer.updateDrawablePosition(id, position);
    });
    renderer.penClear(pen);
    for (let i = 0; i < lines * 4; i += 4) {
      const x = places[i] * 480,
        y = places[i + 1] * 360;
      renderer.penLine(pen, style, x, y, x + places[i + 2] * 20 + (step % 5), y + places[i + 3] * 20);
    }
    renderer.draw();
  };
}
