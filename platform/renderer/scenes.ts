/*
 * Builds pictures for a person to judge by eye. `showScenes` walks a table of named scenes, gives
 * each a fresh stage of 480 by 360 units with a caption, lets its `build` put drawables and pen
 * strokes there, and then draws some frames. Scenes share no stage, so a quality setting or size
 * changed in one does not reach the next. Within a scene, a skin must be ready before sprites wear
 * it, and a sprite must stand in place before its bubble is laid out.
 */
import {StageRenderer, type DrawableId, type EffectName, type PenStyle, type Point, type SkinId} from '.';

// Scenes for the eye; see scenes.html. Each says what to look for.

const robot = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 80 80" width="80" height="80">
  <rect x="8" y="18" width="64" height="54" rx="10" fill="#4c97ff" stroke="#1b3f73" stroke-width="3"/>
  <circle cx="28" cy="38" r="9" fill="#fff"/><circle cx="30" cy="39" r="4" fill="#222"/>
  <circle cx="52" cy="38" r="9" fill="#fff"/><circle cx="54" cy="39" r="4" fill="#222"/>
  <path d="M22 56 Q40 68 58 54" fill="none" stroke="#fff" stroke-width="3" stroke-linecap="round"/>
  <path d="M40 18 V6" stroke="#1b3f73" stroke-width="3"/><circle cx="40" cy="6" r="5" fill="#ffab19"/>
  <text x="12" y="69" font-size="8" fill="#fff">unit 7</text></svg>`;
/**
 * The broken side is deliberate: at one texel a unit `rasterSize` rounds 30.4 up to 31, so the
 * picture has to be stretched to fill its raster. The green reaches every edge, so a gap between
 * neighbours can only come from drawing.
 */
const tile = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 30.4 30.4" width="30.4" height="30.4">
  <rect width="30.4" height="30.4" fill="#59c059"/></svg>`;

class Scene {
  readonly stage: StageRenderer;

  constructor(scale: number) {
    this.stage = new StageRenderer(document.createElement('canvas'), -240, 240, -180, 180);
    this.stage.setLayerGroupOrdering(['background', 'pen', 'sprite']);
    this.stage.resize(480 * scale, 360 * scale);
  }

  /**
   * Waits because a skin has no picture until its first one is decoded: until then `place` and
   * `shape` return null.
   */
  async svg(text: string): Promise<SkinId> {
    const skin = this.stage.createSVGSkin(text);
    await this.stage.whenSkinReady(skin);
    return skin;
  }

  /**
   * `size` is in percent and goes to both axes; a direction of 90 leaves the costume unturned.
   */
  sprite(skin: SkinId, at: Point, size = 100, direction = 90, group = 'sprite'): DrawableId {
    const id = this.stage.createDrawable(group);
    this.stage.updateDrawableSkinId(id, skin);
    this.stage.updateDrawablePosition(id, at);
    this.stage.updateDrawableDirectionScale(id, direction, [size, size]);
    return id;
  }

  /**
   * The drawable stays centred, unturned and at 100 %. Callers get the skin rather than the
   * drawable, since strokes are addressed to the skin.
   */
  pen(): SkinId {
    const pen = this.stage.createPenSkin();
    this.sprite(pen, [0, 0], 100, 90, 'pen');
    return pen;
  }
}

/**
 * Five values a row, matching the five columns of the `effects` scene. The `Record` type makes the
 * compiler ask for a row when an effect is added.
 */
const strengths: Record<EffectName, readonly number[]> = {
  color: [25, 50, 100, 150, 199],
  fisheye: [-60, -30, 50, 100, 300],
  whirl: [-180, 60, 180, 360, 900],
  pixelate: [10, 25, 50, 100, 400],
  mosaic: [10, 20, 40, 80, 300],
  brightness: [-80, -40, 20, 50, 90],
  ghost: [10, 30, 50, 75, 95]
};

const scenes: Record<string, {look: string; build: (scene: Scene) => Promise<void>}> = {
  effects: {
    look: 'One effect a row, growing to the right: no foreign colours at edges, whirl anticlockwise for positive numbers',
    async build(scene) {
      const skin = await scene.svg(robot);
      Object.entries(strengths).forEach(([effect, values], row) =>
        values.forEach((value, column) => {
          // At 60 % a robot is 48 units high, so rows 51 apart just clear each other. Seven rows
          // run from 153 to -153; an eighth would lie at -204, below the stage.
          const id = scene.sprite(skin, [-190 + column * 95, 153 - row * 51], 60);
          scene.stage.updateDrawableEffect(id, effect as EffectName, value);
        })
      );
    }
  },
  order: {
    look: 'Behind and in front, see-through ones mixing; left-right sprites mirrored, not upside down; smooth turned edges',
    async build(scene) {
      const skin = await scene.svg(robot);
      for (let i = 0; i < 6; i++) scene.sprite(skin, [-190 + i * 35, 100 + (i % 2) * 20], 100, 90 + i * 15);
      for (let i = 0; i < 6; i++)
        scene.stage.updateDrawableEffect(scene.sprite(skin, [40 + i * 30, 110], 100), 'ghost', 50);
      scene.sprite(skin, [-150, -50], 150);
      // The second call replaces the scale that `sprite` has set; the negative width does the
      // mirroring.
      scene.stage.updateDrawableDirectionScale(scene.sprite(skin, [0, -50]), 90, [-150, 150]);
      const square = await scene.svg(tile);
      // At 150 % the square is 45.6 units wide, so steps of 25 make the turned edges overlap.
      for (let i = 0; i < 5; i++) scene.sprite(square, [110 + i * 25, -30 - i * 25], 150, 90 + i * 11);
    }
  },
  sizes: {
    look: 'Vector costumes at 20 %, 100 % and 800 %: sharp everywhere',
    async build(scene) {
      const skin = await scene.svg(robot);
      // 640 units wide, more than the stage, so only a part is seen. One skin serves all three
      // sizes: for a picture without grain, density 0.2 picks a raster of 0.25 texels a unit,
      // density 8 one of 8, if its sides allow.
      scene.sprite(skin, [130, -60], 800);
      for (let i = 0; i < 8; i++) scene.sprite(skin, [-225 + i * 20, 165], 20, 90 + i * 10);
      for (let i = 0; i < 3; i++) scene.sprite(skin, [-195.5 + i * 85, 100 + i * 0.25], 100);
    }
  },
  tiles: {
    look: 'Tiles of odd sizes side by side, at whole and broken positions and sizes: no seams',
    async build(scene) {
      const skin = await scene.svg(tile);
      // The step must equal the drawn side, or gaps and overlaps would come from the scene itself:
      // 30.4 here, 30.4 × 0.75 = 22.8 and 30.4 × 1.2 = 36.48 below.
      for (let x = 0; x < 7; x++) for (let y = 0; y < 5; y++) scene.sprite(skin, [-215 + x * 30.4, 155 - y * 30.4]);
      for (let x = 0; x < 9; x++) for (let y = 0; y < 6; y++) scene.sprite(skin, [20 + x * 22.8, 155 - y * 22.8], 75);
      for (let x = 0; x < 12; x++)
        for (let y = 0; y < 3; y++) scene.sprite(skin, [-215 + x * 36.48, -50 - y * 36.48], 120);
    }
  },
  bitmaps: {
    look: 'Pixel art large and turned: even, hard pixels; a fine photo-like picture small: no shimmering stripes',
    async build(scene) {
      const art = scene.stage.createBitmapSkin(
        paint(8, 8, (x, y) => ((x + y) % 2 ? [255, 102, 128, 255] : [64, 64, 96, 255]))
      );
      // 1233 % and the turn by 20 degrees keep the art's pixels from lining up with the screen's.
      for (const [at, size, direction] of [
        [[-170, 90], 1500, 90],
        [[-30, 90], 1233, 90],
        [[110, 90], 1100, 70]
      ] as const) {
        scene.sprite(art, at, size, direction);
      }
      const rings = scene.stage.createBitmapSkin(
        paint(600, 600, (x, y) => {
          // Rings narrow outwards: one is about 2827 / r pixels wide, 9.4 at r = 300, hence less
          // than a unit at 10 %. That is where stripes would appear.
          const light = 127 + 127 * Math.sin(((x - 300) ** 2 + (y - 300) ** 2) / 900);
          return [light, light, 255 - light / 2, 255];
        }),
        2
      );
      for (const [at, size] of [
        [[-150, -80], 50],
        [[0, -80], 33],
        [[100, -80], 20],
        [[170, -80], 10]
      ] as const)
        scene.sprite(rings, at, size);
    }
  },
  bubbles: {
    look: 'Bubbles at every edge: text inside, breaks between words and characters, tail towards the sprite',
    async build(scene) {
      const skin = await scene.svg(robot);
      // The long word offers no space to break at, and the joined family and the toned thumb must
      // each stay whole.
      const says = [
        ['say', 'Hello!', -205, 130],
        ['think', 'Hmm…', -205, 50],
        ['say', '你好，世界！今天天气很好，我们一起去公园玩吧。', 205, 120],
        ['think', 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft', -100, -40],
        ['say', '👩‍👩‍👧‍👦 family, 👍🏽 thumb: 🎉🎉🎉🎉🎉🎉🎉🎉🎉🎉🎉🎉🎉🎉', 205, 20],
        ['say', 'Down at the left edge', -205, -150],
        ['think', 'one\ntwo\n\nfour', 60, -150],
        ['say', '3.14', 205, -150]
      ] as const;
      for (const [type, text, x, y] of says) placeBubble(scene, scene.sprite(skin, [x, y], 60), type, text);
    }
  },
  pen: {
    look: 'Thin lines even and solid, dots round, no gaps at joints, the translucent line darker where it crosses itself',
    async build(scene) {
      drawWithPen(scene, scene.pen());
    }
  },
  'pen-resized': {
    look: 'The same at normal quality, drawn on a small stage that then grew',
    async build(scene) {
      // Read before shrinking, as the canvas then loses its old size. These are device pixels,
      // hence the division when growing back.
      const {width, height} = scene.stage.canvas;
      scene.stage.resize(240, 180);
      drawWithPen(scene, scene.pen());
      // Draws while the stage is still small, so that the growth meets finished strokes.
      scene.stage.draw();
      scene.stage.resize(width / devicePixelRatio, height / devicePixelRatio);
    }
  },
  'pen-high': {
    look: 'High quality: as sharp as the stage is large',
    async build(scene) {
      scene.stage.setUseHighQualityRender(true);
      drawWithPen(scene, scene.pen());
    }
  },
  'pen-high-resized': {
    look: 'High quality, drawn on a small stage that then grew: soft, but nothing lost',
    async build(scene) {
      const {width, height} = scene.stage.canvas;
      scene.stage.setUseHighQualityRender(true);
      scene.stage.resize(240, 180);
      drawWithPen(scene, scene.pen());
      scene.stage.draw();
      scene.stage.resize(width / devicePixelRatio, height / devicePixelRatio);
    }
  }
};

/**
 * A name that is not in the table shows nothing. Figures are appended, so a second call adds to
 * the first. A failing `build` rejects the promise and ends the run.
 */
export async function showScenes(only = '', scale = 1): Promise<void> {
  for (const [name, {look, build}] of Object.entries(scenes)) {
    if (only && name !== only) continue;
    const scene = new Scene(scale);
    const figure = document.body.appendChild(document.createElement('figure'));
    const caption = figure.appendChild(document.createElement('figcaption'));
    caption.textContent = `${name}: ${look}`;
    caption.style.width = `${480 * scale}px`;
    figure.append(scene.stage.canvas);
    await build(scene);
    // Finer rasters may take more than one frame.
    for (let frame = 0; frame < 5; frame++) {
      // `Skin.place` may hand out a coarser raster once its time is up, so the stage is drawn
      // again even though nothing moved.
      scene.stage.dirty = true;
      scene.stage.draw();
      await new Promise(requestAnimationFrame);
    }
  }
}

/** Beside the sprite's head, on the stage, as speaking sprites have it. */
function placeBubble({stage}: Scene, sprite: DrawableId, type: 'say' | 'think', text: string): void {
  const {left, right, top} = stage.getBoundsForBubble(sprite);
  let skin = stage.createTextSkin(type, text, true, [0, 0]);
  const [width, height] = stage.getSkinSize(skin),
    isOnRight = right + width <= 240;
  // The tail's side is part of the skin, so the other side needs a new one. With `right` 224 and a
  // width of 60 the end would be 284, past 240, and the bubble goes left.
  if (!isOnRight) skin = stage.createTextSkin(type, text, false, [0, 0]);
  const bubble = stage.createDrawable('sprite');
  stage.updateDrawableSkinId(bubble, skin);
  // With its centre at [0, 0] the skin hangs from its top left corner, so `top + height` rests it
  // on the sprite. A top of 154 and a height of 40 give 194, which is held at 180.
  stage.updateDrawablePosition(bubble, [isOnRight ? right : Math.max(-240, left - width), Math.min(180, top + height)]);
}

function drawWithPen({stage}: Scene, pen: SkinId): void {
  const style = (color: PenStyle['color'], diameter: number): PenStyle => ({color, diameter});
  for (let i = 0; i < 12; i++) {
    stage.penLine(pen, style([0.3, 0.3, 0.4, 1], 1 + (i % 4)), -230 + i * 10, 170, -230 + i * 10, 110);
    stage.penLine(pen, style([0.1, 0.5, 0.9, 1], 1 + (i % 4)), -100, 170 - i * 6, -40, 170 - i * 6);
    stage.penLine(
      pen,
      style([0.9, 0.3, 0.3, 1], 1 + i / 2),
      20,
      140,
      20 + 60 * Math.cos((i * Math.PI) / 6),
      140 + 40 * Math.sin((i * Math.PI) / 6)
    );
    // Start and end are the same point: a line without length must still leave a round dot, here 1
    // to 12 wide.
    const dot = -220 + i * 18;
    stage.penLine(pen, style([0.2, 0.7, 0.3, 1], 1 + i), dot, 85, dot, 85);
  }
  let before: Point = [200, 20];
  // 64 steps make a full turn, so this is a little over three, while the radius shrinks from 70 to
  // 14. The many short pieces show gaps at joints.
  for (let turn = 0; turn <= 200; turn++) {
    const next: Point = [
      130 + 70 * Math.cos((turn / 32) * Math.PI) * (1 - turn / 250),
      20 + 70 * Math.sin((turn / 32) * Math.PI) * (1 - turn / 250)
    ];
    stage.penLine(pen, style([1, 0.5, 0, 1], 3), ...before, ...next);
    before = next;
  }
  const star: readonly Point[] = [
    [-200, -140],
    [-140, 30],
    [-80, -140],
    [-220, -30],
    [-60, -30],
    [-200, -140]
  ];
  // Each line is a stroke of its own, so 0.4 laid over 0.4 covers 0.64 at crossings and corners
  // alike.
  for (let i = 1; i < star.length; i++) stage.penLine(pen, style([0.5, 0.2, 0.9, 0.4], 16), ...star[i - 1], ...star[i]);
  // Each triangle spans one radian and shares an edge with the next. Six fall short of a full
  // circle, so a narrow slice stays open.
  for (let i = 0; i < 6; i++) {
    stage.penTriangle(
      pen,
      style([i / 6, 0.6, 0.6, 0.6], 1),
      0,
      -100,
      50 * Math.cos(i),
      -100 + 50 * Math.sin(i),
      50 * Math.cos(i + 1),
      -100 + 50 * Math.sin(i + 1)
    );
  }
  stage.penText(pen, style([0.2, 0.2, 0.2, 1], 1), '20px serif', 'Written, jumping fox', 70, -120);
}

/**
 * `color` must give exactly four values, red to alpha, since `at` moves on by four and is not
 * reset between rows: in a width of 8, pixel (2, 1) starts at 40. Fractions are rounded and held
 * to 0 to 255 by the array.
 */
function paint(width: number, height: number, color: (x: number, y: number) => readonly number[]): ImageData {
  const image = new ImageData(width, height);
  for (let y = 0, at = 0; y < height; y++) for (let x = 0; x < width; x++, at += 4) image.data.set(color(x, y), at);
  return image;
}
