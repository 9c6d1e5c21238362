/*
 * Tests the renderer in a real browser, since its results depend on WebGL, SVG decoding and page
 * layout. One page is opened before the first test and shared until the last, so whatever a test
 * leaves behind on it is still there for the next. Each test builds its own stages inside
 * page.evaluate, gathers plain data there and compares it outside the page. Stage points have
 * their origin in the middle with y upwards, while picking and mouse positions count canvas pixels
 * from the upper left.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, test} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../testing/browser';

type Bench = typeof import('./test-stage');
declare const window: {bench: Bench};

let browser: BrowserBench;
let page: Page;
beforeAll(async () => {
  browser = await startBrowserBench();
  page = await browser.open('platform/renderer/test-stage.ts');
});
afterAll(() => browser.close());

test('the graphics card draws what the page works out for touching', async () => {
  const shares = await page.evaluate(() => window.bench.compareTwins(30, 140));
  expect(Math.max(...shares)).toBeLessThan(0.01);
  // One share may come close to a hundredth, but small differences in all of them would fail here.
  // An empty list fails as well, because reduce without a start value throws.
  expect(shares.reduce((sum, share) => sum + share) / shares.length).toBeLessThan(0.001);
});

test('costumes, effects and order give the expected colours', async () => {
  const seen = await page.evaluate(async () => {
    const {TestStage} = window.bench;
    type Stage = InstanceType<Bench['TestStage']>;
    const red = [255, 0, 0] as const,
      blue = [0, 0, 255] as const;
    /** Left half red, right half blue, the lower right quarter see-through. */
    const halves = (x: number, y: number): readonly [number, number, number, number] =>
      x < 20 ? [255, 0, 0, 255] : [0, 0, 255, y < 20 ? 255 : 0];
    const svg = (box: string, inside: string): string =>
      `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${box}">${inside}</svg>`;
    // Builds a scene on a stage of its own, so that no case sees the sprites of another, and
    // returns the colours at the points as one string.
    const draw = async (
      build: (stage: Stage) => void | Promise<void>,
      ...points: Array<readonly [number, number]>
    ): Promise<string> => {
      const stage = new TestStage();
      await build(stage);
      const colors = stage.colors(...points).join(', ');
      // The canvas goes once its colours are read, so that the many stages of this test do not
      // pile up on the page.
      stage.renderer.canvas.remove();
      return colors;
    };
    // On a 40 by 40 bitmap around the middle, a point (x, y) falls on column x + 20 and row 20 -
    // y. So (-10, 0) is in the red half, and (10, 10) hits column 30, row 10, which is blue. The
    // point (10, -10) hits row 30, the see-through quarter.
    const sides = [
      [-10, 0],
      [10, 10]
    ] as const;
    return {
      plain: await draw(
        s => {
          s.sprite(s.bitmap(40, 40, halves));
        },
        ...sides,
        [10, -10],
        [-21, 0],
        [-19.5, 19.5]
      ),
      resolution2: await draw(
        s => {
          // At resolution 2 the 40 pixels span 20 units, so the sprite ends at -10 and the point
          // at -11 is already white.
          s.sprite(s.bitmap(40, 40, halves, 2));
        },
        [-5, 0],
        [5, 5],
        [-11, 0]
      ),
      turned: await draw(
        s => {
          // Direction 90 is upright, so 180 is a quarter turn clockwise: the red left half comes
          // to the top and the see-through quarter to the lower left.
          s.sprite(s.bitmap(40, 40, halves), 0, 0, {direction: 180});
        },
        [0, 10],
        [10, -10],
        [-10, -10]
      ),
      mirrored: await draw(
        s => {
          s.sprite(s.bitmap(40, 40, halves), 0, 0, {size: [-100, 100]});
        },
        [10, 10],
        [-10, 10],
        [-10, -10]
      ),
      // The rotation centre is in the drawing's own coordinates.
      origin: await draw(
        async s => {
          // The centre (100, 70) is the lower left corner of the square, which therefore reaches
          // from 0 to 20 to the right and upwards. Points one unit to the left or below miss it.
          s.sprite(
            await s.svg(svg('100 50 20 20', '<rect x="100" y="50" width="20" height="20" fill="#f00"/>'), [100, 70])
          );
        },
        [1, 1],
        [19, 19],
        [-1, 1],
        [1, -1]
      ),
      order: await draw(
        s => {
          const back = s.sprite(s.bitmap(40, 40, red)),
            front = s.sprite(s.bitmap(40, 40, blue), 20, 0);
          s.sprite(s.bitmap(480, 360, [0, 255, 0]), 0, 0, {group: 'background'});
          // The infinite steps swap the two: red, created first, comes to the front where both
          // cover (10, 0). The green backdrop is created last and still stays behind, because its
          // group is the background.
          s.renderer.setDrawableOrder(back, Infinity, 'sprite');
          s.renderer.setDrawableOrder(front, -Infinity, 'sprite');
        },
        [10, 0],
        [30, 0],
        [100, 0]
      ),
      ghost: await draw(
        s => {
          // At ghost 60 the red keeps 40 percent over white: 255 × 0.6 leaves 153 of green and
          // blue.
          s.sprite(s.bitmap(40, 40, red), 0, 0, {effects: {ghost: 60}});
        },
        [0, 0]
      ),
      color: await draw(
        s => {
          // The effect goes once around the colour circle in 200 steps, so a third of that turns
          // red into green.
          s.sprite(s.bitmap(40, 40, red), 0, 0, {effects: {color: 200 / 3}});
        },
        [0, 0]
      ),
      blackColor: await draw(
        s => {
          // Black has no hue that could turn, yet the expected result is a very dark green, 0 14
          // 0, and not black.
          s.sprite(s.bitmap(40, 40, [0, 0, 0]), 0, 0, {effects: {color: 200 / 3}});
        },
        [0, 0]
      ),
      brightness: await draw(
        s => {
          // Brightness 20 adds a fifth of 255, which is 51, to each channel; red is at its maximum
          // already and stays there.
          s.sprite(s.bitmap(40, 40, red), 0, 0, {effects: {brightness: 20}});
        },
        [0, 0]
      ),
      mosaic: await draw(
        s => {
          // Mosaic 10 repeats the costume twice in each direction. Every copy is 20 units wide, so
          // red and blue alternate every 10 units.
          s.sprite(s.bitmap(40, 40, halves), 0, 0, {effects: {mosaic: 10}});
        },
        [-15, 15],
        [-5, 15],
        [5, 15],
        [15, 15]
      ),
      pixelate: await draw(
        s => {
          // The point at -2 lies on column 18, which is red in the bitmap. It is expected to be
          // blue, because its whole block takes a single colour from further right.
          s.sprite(s.bitmap(40, 40, halves), 0, 0, {effects: {pixelate: 160}});
        },
        [-6, 18],
        [-2, 18],
        [14, 18]
      ),
      // Around the middle a quarter turn, anticlockwise: what was above left is now below left.
      whirl: await draw(
        s => {
          s.sprite(
            s.bitmap(40, 40, (x, y) => (x < 20 && y < 20 ? red : blue)),
            0,
            0,
            {effects: {whirl: 122}}
          );
        },
        [-2, -2],
        [-2, 2],
        [-19, 19]
      ),
      fisheye: await draw(
        s => {
          // The red disc has a radius of 5, so red at a distance of 8 shows that the middle is
          // magnified, and blue at 12 that the magnification has its limits.
          s.sprite(
            s.bitmap(40, 40, (x, y) => (Math.hypot(x - 20, y - 20) < 5 ? red : blue)),
            0,
            0,
            {effects: {fisheye: 100}}
          );
        },
        [0, 0],
        [8, 0],
        [12, 0]
      ),
      offStage: await draw(
        s => {
          // The sprite covers 230 to 270 and the stage ends at 240: at 239 its visible strip is
          // found, at 229 nothing.
          s.sprite(s.bitmap(40, 40, red), 250, 0);
        },
        [239, 0],
        [229, 0]
      ),
      bubble: await draw(
        s => {
          // With its centre at (0, 0) the bubble extends right and downwards from its position.
          // One unit inside its upper left corner the red background still shows.
          const {renderer} = s,
            skin = renderer.createTextSkin('say', 'Hi', true, [0, 0]);
          s.sprite(s.bitmap(480, 360, red), 0, 0, {group: 'background'});
          s.sprite(skin, 0, 0);
        },
        [-1, -1],
        [60, -10],
        [1, -1]
      ),
      badNumbers: await draw(
        s => {
          const id = s.sprite(s.bitmap(40, 40, red)),
            {renderer} = s;
          // None of these calls may throw or make the sprite vanish: numbers that are not finite,
          // an effect that does not exist, and ids of a skin and a drawable that were never
          // created. The cast only gets the unknown effect past the type checker.
          renderer.updateDrawablePosition(id, [NaN, 5]);
          renderer.updateDrawableDirectionScale(id, Infinity, [100, 100]);
          renderer.updateDrawableEffect(id, 'ghost', NaN);
          renderer.updateDrawableEffect(id, 'shine' as 'ghost', 50);
          renderer.updateDrawableSkinId(id, 999);
          renderer.setDrawableOrder(id, NaN, 'sprite');
          renderer.resize(NaN, 0);
          renderer.updateDrawablePosition(999, [1, 1]);
        },
        [0, 0]
      )
    };
  });
  // Colours are compared as text, red, green and blue separated by spaces. White is what shows
  // where nothing was drawn.
  const red = '255 0 0',
    blue = '0 0 255',
    white = '255 255 255';
  expect(seen).toEqual({
    plain: [red, blue, white, white, red].join(', '),
    resolution2: [red, blue, white].join(', '),
    turned: [red, blue, white].join(', '),
    mirrored: [red, blue, white].join(', '),
    origin: [red, red, white, white].join(', '),
    order: [red, blue, '0 255 0'].join(', '),
    ghost: '255 153 153',
    color: '0 255 0',
    blackColor: '0 14 0',
    brightness: '255 51 51',
    mosaic: [red, blue, red, blue].join(', '),
    pixelate: [red, blue, blue].join(', '),
    whirl: [red, blue, red].join(', '),
    fisheye: [red, red, blue].join(', '),
    offStage: [red, white].join(', '),
    bubble: [red, white, red].join(', '),
    badNumbers: red
  });
});

test('sprites touch pixel by pixel, the mouse and the edges', async () => {
  const touching = await page.evaluate(async () => {
    const {TestStage} = window.bench;
    const stage = new TestStage(),
      {renderer} = stage;
    const red = [255, 0, 0] as const;
    const square = stage.bitmap(20, 20, red),
      disc = stage.bitmap(20, 20, (x, y) => [255, 0, 0, Math.hypot(x - 9.5, y - 9.5) < 10 ? 255 : 0]);
    // Each call adds another sprite, which stays on the stage, so later answers are given with all
    // the earlier ones present.
    const at = (x: number, y: number, options = {}, skin = square): number => stage.sprite(skin, x, y, options);
    const me = at(0, 0),
      touches = (...others: number[]): boolean => renderer.isTouchingDrawables(me, others);
    const hidden = at(0, 0);
    renderer.updateDrawableVisible(hidden, false);
    // Both lie beyond the right edge at 240 but overlap each other by 10 units, so only the place
    // decides whether they touch.
    const far = at(400, 0),
      farther = at(410, 0);
    const whole = stage.bitmap(480, 360, red),
      backdrop = at(0, 0, {}, whole);
    // The square turned by 45 degrees reaches 14.14 units sideways and the asking one 10, together
    // 24.14: at a distance of 23 they meet, at 24.6 they do not. The discs are 17 apart on both
    // axes, which is 24.04 from middle to middle and more than the two radii of 10 together.
    const answers = {
      // Side by side is not touching; one pixel deep is, also across corners of turned sprites.
      beside: touches(at(20, 0)),
      overlapping: touches(at(19, 0)),
      corner: touches(at(23, 0, {direction: 45})),
      cornerAway: touches(at(24.6, 0, {direction: 45})),
      // Boxes meet, pixels do not.
      discs: renderer.isTouchingDrawables(at(0, 100, {}, disc), [at(17, 117, {}, disc)]),
      itself: touches(me),
      several: touches(at(100, 0), at(10, 10)),
      hidden: touches(hidden),
      hiddenAsks: renderer.isTouchingDrawables(hidden, [me]),
      ghost: touches(at(10, 0, {effects: {ghost: 100}})),
      unknown: touches(999),
      offStage: renderer.isTouchingDrawables(far, [farther])
    };
    // This has to come after the answers above, where the same pair off the stage must not touch
    // yet.
    renderer.offscreenTouching = true;
    const beyond = renderer.isTouchingDrawables(far, [farther]);
    renderer.destroyDrawable(backdrop, 'sprite');
    return {
      answers,
      beyond,
      bounds: [renderer.getBounds(me), renderer.getBounds(at(0, 0, {direction: 45, size: 200}, disc))],
      between: renderer.getBounds(at(3.4, 2.5)),
      exact: renderer.getBounds(at(0, 0, {}, whole)).left,
      // A tall costume whose head is narrow: bubbles sit beside the head.
      head: renderer.getBoundsForBubble(
        at(
          0,
          0,
          {},
          stage.bitmap(40, 80, (x, y) => [0, 0, 0, y < 20 && Math.abs(x - 19.5) > 5 ? 0 : 255])
        )
      ),
      fence: [
        [0, 0],
        [1000, 0],
        [-1000, 400],
        [230, 0],
        [NaN, 0]
      ].map(point => renderer.getFencedPositionOfDrawable(me, point as [number, number])),
      mouse: [renderer.drawableTouching(hidden, 240, 180), renderer.drawableTouching(hidden, 251, 180)]
    };
  });
  expect(touching.answers).toEqual({
    beside: false,
    overlapping: true,
    corner: true,
    cornerAway: false,
    discs: false,
    itself: false,
    several: true,
    hidden: false,
    hiddenAsks: false,
    ghost: true,
    unknown: false,
    offStage: false
  });
  expect(touching.beyond).toBe(true);
  // Edges are met by the middles of the outer units, and at whole positions.
  expect(touching.bounds[0]).toEqual({left: -9.5, right: 9.5, top: 9.5, bottom: -9.5});
  // The position (3.4, 2.5) is rounded to (3, 3), and 9.5 to either side of that gives -6.5 and
  // 12.5 on both axes.
  expect(touching.between).toEqual({left: -6.5, right: 12.5, top: 12.5, bottom: -6.5});
  // Round things stay as wide when they turn.
  expect(touching.bounds[1].right).toBeGreaterThan(18);
  // At twice its size the disc has a radius of about 20. The corners of its square bitmap, turned
  // by 45 degrees, would reach as far as 28.
  expect(touching.bounds[1].right).toBeLessThan(20.5);
  // A costume as wide as the stage starts at -240, and the middle of its first unit is half a unit
  // further in.
  expect(touching.exact).toBe(-239.5);
  // In the upper 20 rows only columns 15 to 24 are filled, with their middles at -4.5 to 4.5. The
  // full 40 columns of the body must not widen this.
  expect(touching.head).toEqual({left: -4.5, right: 4.5, top: 39.5, bottom: 39.5});
  // Each axis is limited on its own, so (-1000, 400) becomes (-240, 180). A position within reach,
  // such as 230, comes back unchanged, and NaN turns into 0.
  expect(touching.fence).toEqual([
    [0, 0],
    [240, 0],
    [-240, 180],
    [230, 0],
    [0, 0]
  ]);
  // The mouse finds even a hidden sprite when asked about that one. The pixel (240, 180) is the
  // middle of the stage, and 251 is 11 units to its right, just past the half width of 10.
  expect(touching.mouse).toEqual([true, false]);
});

test('picking finds the topmost drawable that is there', async () => {
  const picked = await page.evaluate(() => {
    const {TestStage} = window.bench;
    const stage = new TestStage(),
      {renderer} = stage;
    // Two canvas pixels for each stage unit from here on, so mixing up the two kinds of
    // coordinates would show: (480, 360) is the middle.
    renderer.resize(960, 720);
    // A square with a round hole of radius 10, through which the sprite below can be picked.
    const ring = stage.bitmap(40, 40, (x, y) => [0, 0, 0, Math.hypot(x - 19.5, y - 19.5) > 10 ? 255 : 0]);
    const below = stage.sprite(stage.bitmap(40, 40, [255, 0, 0])),
      above = stage.sprite(ring),
      video = stage.sprite(ring);
    // This one is created last and lies on top, but it is fully transparent and must not catch the
    // pick. The ring marked as noninteractive in the next step must not either.
    stage.sprite(ring, 0, 0, {effects: {ghost: 100}});
    renderer.markDrawableAsNoninteractive(video);
    const pen = stage.pen();
    // A line that ends where it starts leaves a round dot, here around canvas pixel (680, 360).
    // Picking there has to give -1, because pen marks are no drawables to pick.
    renderer.penLine(pen, {color: [0, 0, 0, 1], diameter: 50}, 100, 0, 100, 0);
    // A radius of 20 gives a square of 40 by 40 pixels with four bytes each, 6400 in all. Around
    // (0, 0) its upper left part lies outside the canvas and stays transparent, while its last
    // pixel is on the white stage.
    const {color} = renderer.extractColor(480, 360, 20),
      loupe = renderer.extractColor(0, 0, 20);
    // The 40 units of the sprite are 80 canvas pixels and start at 480 - 40 = 440 and 360 - 40 =
    // 320.
    const drag = renderer.extractDrawableScreenSpace(below);
    return {
      below: renderer.pick(480, 360) === below,
      above: renderer.pick(445, 325) === above,
      none: renderer.pick(700, 360),
      pen: renderer.pick(680, 360),
      color,
      size: [loupe.width, loupe.height, loupe.data.length],
      corner: [...loupe.data.subarray(0, 4)],
      inside: [...loupe.data.subarray(-4)],
      drag: [drag.x, drag.y, drag.width, drag.height, drag.imageData.width],
      dragged: [...drag.imageData.data.subarray(0, 4)]
    };
  });
  expect(picked).toEqual({
    below: true,
    above: true,
    none: -1,
    pen: -1,
    color: {r: 255, g: 0, b: 0, a: 255},
    size: [40, 40, 6400],
    corner: [0, 0, 0, 0],
    inside: [255, 255, 255, 255],
    drag: [440, 320, 80, 80, 80],
    dragged: [255, 0, 0, 255]
  });
});

test('colours are sensed within their tolerance, on all layers below and above', async () => {
  const sensed = await page.evaluate(() => {
    const {TestStage} = window.bench;
    const stage = new TestStage(),
      {renderer} = stage;
    stage.sprite(stage.bitmap(480, 360, [100, 100, 100]), 0, 0, {group: 'background'});
    // The two halves have different colours, so that a mask can choose one of them as the part
    // that senses.
    const me = stage.sprite(stage.bitmap(20, 20, x => (x < 10 ? [200, 0, 0] : [0, 200, 0])));
    const touches = (color: [number, number, number], mask?: [number, number, number]): boolean =>
      renderer.isTouchingColor(me, color, mask);
    // 100 is 0110 0100: five bits are compared, of blue four.
    const limits = {
      same: touches([96, 103, 96]),
      red: touches([104, 100, 100]),
      green: touches([100, 95, 100]),
      blueNear: touches([100, 100, 111]),
      blue: touches([100, 100, 112]),
      own: touches([200, 0, 0])
    };
    // The blue spot lies wholly on the red half, so it is touched with the red mask and not with
    // the green one.
    const spot = stage.sprite(stage.bitmap(4, 4, [0, 0, 250]), -5, 0);
    // The mask is compared more strictly, by six bits: 200 and 203 both begin with 110010, 204
    // with 110011.
    const mask = {
      left: touches([0, 0, 250], [200, 0, 0]),
      right: touches([0, 0, 250], [0, 200, 0]),
      near: touches([0, 0, 250], [203, 0, 0]),
      far: touches([0, 0, 250], [204, 0, 0])
    };
    renderer.updateDrawableEffect(spot, 'ghost', 50);
    // Half of the blue over the grey: (0 + 100) / 2 is 50 and (250 + 100) / 2 is 175. Sensing thus
    // works on mixed colours, not on those of single costumes.
    const ghost = touches([50, 50, 175]);
    // A hidden sprite can still sense colours, unlike touching other sprites, where it gets false.
    // It stays hidden for the questions that follow.
    renderer.updateDrawableVisible(me, false);
    const hiddenAsks = touches([100, 100, 100]);
    // Nothing else on the stage is white, so the expected false means that bubbles are left out of
    // sensing.
    const bubble = stage.sprite(renderer.createTextSkin('say', 'Hi', true, [0, 0]), -30, 20);
    const bubbleSeen = touches([255, 255, 255]);
    renderer.destroyDrawable(bubble, 'sprite');
    const before = renderer.stats.readbacks;
    const pen = stage.pen();
    // Asked once before and once after the yellow dot is drawn on the sprite; the two questions
    // together may read the pen layer back twice.
    const first = touches([255, 255, 0]);
    renderer.penLine(pen, {color: [1, 1, 0, 1], diameter: 4}, 5, 5, 5, 5);
    const drawn = touches([255, 255, 0]);
    const reads = renderer.stats.readbacks - before;
    // These lines run far above the sprite. Although the layer changes each time, asking about an
    // untouched area must not read it back again.
    for (let i = 0; i < 100; i++) {
      renderer.penLine(pen, {color: [1, 1, 0, 1], diameter: 4}, 100, 100, 200, 100);
      touches([255, 255, 0]);
    }
    const readsElsewhere = renderer.stats.readbacks - before - reads;
    // The yellow dot under the sprite has to be forgotten with the erased layer, although it was
    // read before.
    renderer.penClear(pen);
    const erased = touches([255, 255, 0]);
    const camera = stage.bitmap(480, 360, [0, 255, 255]);
    stage.sprite(camera, 0, 0, {group: 'video'});
    renderer.markSkinAsPrivate(camera);
    // The same question is asked with and without access to private skins: first the cyan is
    // found, then the picture counts as not there.
    const video = [touches([0, 255, 255])];
    renderer.setPrivateSkinAccess(false);
    video.push(touches([0, 255, 255]));
    // Large ones are answered by the graphics card, and alike.
    const large = stage.sprite(stage.bitmap(480, 360, [9, 9, 9])),
      askLarge = (color: [number, number, number]): boolean => renderer.isTouchingColor(large, color);
    renderer.updateDrawableVisible(large, false);
    // Each sprite lies 10 units further right than the one below it, so a strip of the lowest,
    // with blue 30, stays visible at the left. The topmost has blue 130, and both are found. The
    // cyan camera picture is still private and is not.
    for (let i = 0; i < 3; i++) stage.sprite(stage.bitmap(400, 300, [10, 20, 30 + i * 50]), i * 10, 0);
    // Compared after the questions: the count must have grown, which shows that the graphics card
    // gave the answers.
    const cardReads = renderer.stats.readbacks;
    return {
      limits,
      mask,
      ghost,
      hiddenAsks,
      bubbleSeen,
      first,
      drawn,
      reads,
      readsElsewhere,
      erased,
      video,
      large: [askLarge([10, 20, 130]), askLarge([10, 20, 30]), askLarge([0, 255, 255]), askLarge([9, 9, 9])],
      byCard: renderer.stats.readbacks > cardReads
    };
  });
  expect(sensed).toEqual({
    limits: {same: true, red: false, green: false, blueNear: true, blue: false, own: false},
    mask: {left: true, right: false, near: true, far: false},
    ghost: true,
    hiddenAsks: true,
    bubbleSeen: false,
    first: false,
    drawn: true,
    reads: 2,
    readsElsewhere: 0,
    erased: false,
    video: [true, false],
    large: [true, true, false, false],
    byCard: true
  });
});

test('pen marks cover whole pixels, keep their order and survive new sizes', async () => {
  const pen = await page.evaluate(async () => {
    const {TestStage} = window.bench;
    const black = [0, 0, 0, 1] as const,
      red = [1, 0, 0, 1] as const;
    // Draws one dot on a tiny stage and lists the covered pixels as texts such as "3,3".
    const dot = (diameter: number): string[] => {
      const stage = new TestStage(40, 40),
        pen = stage.pen();
      stage.renderer.penLine(pen, {color: black, diameter}, 3, 3, 3, 3);
      const covered = stage.covered();
      stage.renderer.canvas.remove();
      return covered;
    };
    const stage = new TestStage(),
      {renderer} = stage,
      layer = stage.pen();
    // No picture is asked for between these lines and the clearing, so clearing must also leave
    // none of them to appear later.
    for (let i = 0; i < 1000; i++) renderer.penLine(layer, {color: black, diameter: 5}, -200, i % 180, 200, -(i % 180));
    renderer.penClear(layer);
    const erased = stage.covered().length;
    const blue = stage.bitmap(20, 20, [0, 0, 255]),
      stamp = stage.sprite(blue);
    // A hidden sprite can still be stamped.
    renderer.updateDrawableVisible(stamp, false);
    renderer.penLine(layer, {color: black, diameter: 10}, -50, 0, 50, 0);
    renderer.penStamp(layer, stamp);
    renderer.penLine(layer, {color: red, diameter: 4}, 0, -50, 0, 50);
    // The stamp stays as it was when its sprite has changed.
    renderer.updateBitmapSkin(blue, new ImageData(1, 1));
    renderer.updateDrawablePosition(stamp, [100, 100]);
    // An infinite width and a NaN coordinate must neither throw nor change any of the points
    // looked at below.
    renderer.penLine(layer, {color: red, diameter: Infinity}, 0, NaN, 0, 50);
    // In this order: the black line, the stamp above it, the red line above the stamp, the red
    // line alone, the stamp alone, and the place to which the sprite moved after stamping.
    const probes = [
      [-30, 0],
      [-6, 0],
      [0, 0],
      [0, 30],
      [-6, 8],
      [100, 100]
    ] as const;
    const order = stage.colors(...probes).join(', ');
    // The marks have to be carried over to a canvas of twice the size without moving or changing
    // their order.
    renderer.resize(960, 720);
    const larger = stage.colors(...probes).join(', ');
    const events: boolean[] = [];
    renderer.on('UseHighQualityRenderChanged', on => events.push(on));
    renderer.setUseHighQualityRender(true);
    // The second call changes nothing, so just one event is expected.
    renderer.setUseHighQualityRender(true);
    const high = stage.colors(...probes).join(', ');
    // Sprites between two units are drawn there, too.
    const green = stage.sprite(stage.bitmap(2, 2, [0, 255, 0]), 150.5, 100),
      between = [
        [149, 100.5],
        [149.75, 100.5],
        [151.25, 100.5]
      ] as const;
    const fine = stage.colors(...between).join(', ');
    renderer.destroyDrawable(green, 'sprite');
    renderer.penLine(layer, {color: black, diameter: 1}, -100, 100, -60, 100);
    // Half a unit high: two of the canvas's rows.
    const thin = stage.colors([-80, 100.25], [-80, 99.75], [-80, 100.75], [-80, 99.25]).join(', ');
    const sensesThin = renderer.isTouchingColor(stage.sprite(stage.bitmap(10, 10, [9, 9, 9]), -80, 100), [0, 0, 0]);
    // Going down to half the size and up again must not lose any of the marks.
    renderer.resize(480, 360);
    renderer.resize(960, 720);
    const back = stage.colors(...probes).join(', ');
    // The marks keep their stage coordinates when the stage grows around them, so the same points
    // give the same colours.
    renderer.setStageSize(-300, 300, -200, 200);
    return {
      dots: [1, 2, 3, 10].map(dot),
      erased,
      order,
      larger,
      high,
      fine,
      thin,
      sensesThin,
      back,
      events,
      stageChanged: stage.colors(...probes).join(', ')
    };
  });
  expect(pen.dots[0]).toEqual(['3,3']);
  // Sorted, because the order in which the pixels are listed does not matter.
  expect(pen.dots[1].sort()).toEqual(['2,2', '2,3', '3,2', '3,3']);
  expect(pen.dots[2]).toContain('2,3');
  expect(pen.dots[2]).toContain('4,3');
  expect(pen.dots[2]).not.toContain('1,3');
  // A circle of diameter 10 has an area of about 78.5, and the limits leave room for how the
  // pixels on its rim are counted.
  expect(pen.dots[3].length).toBeGreaterThan(70);
  expect(pen.dots[3].length).toBeLessThan(95);
  expect(pen.erased).toBe(0);
  const order = '0 0 0, 0 0 255, 255 0 0, 255 0 0, 0 0 255, 255 255 255';
  // Compares only the results listed here; the dots, the erased layer and the thin line have
  // checks of their own.
  expect(pen).toMatchObject({
    order,
    larger: order,
    high: order,
    back: order,
    stageChanged: order,
    fine: '255 255 255, 0 255 0, 0 255 0',
    events: [true],
    sensesThin: true
  });
  // At two rows a unit, a line of width 1 around 100 fills 99.5 to 100.5. The samples at 99.75 and
  // 100.25 are black, those at 99.25 and 100.75 white.
  expect(pen.thin).toBe('0 0 0, 0 0 0, 255 255 255, 255 255 255');
});

test('thin pen lines stay sharp at high quality, on small canvases and while those or the stage change', async () => {
  const darkest = await page.evaluate(() => {
    const {TestStage} = window.bench;
    // From 480 to 952 in steps of 8, so that a layer resampled at every step would blur more and
    // more.
    const steps = Array.from({length: 60}, (_, i) => 480 + 8 * i);
    return [
      {widths: steps, density: 2, hasStage: true},
      {widths: [640, 480], hasStage: true},
      {widths: [480]},
      {widths: [240, 480]},
      {widths: steps}
    ].map(({widths, density = 1, hasStage = false}) => {
      // The property has to be configurable, otherwise the next case could not define it again.
      Object.defineProperty(window, 'devicePixelRatio', {value: density, configurable: true});
      const stage = new TestStage(),
        {renderer} = stage;
      renderer.setUseHighQualityRender(true);
      const pen = stage.pen();
      for (const width of widths) {
        // Stage and canvas grow together here, so the scale stays the same. Without hasStage the
        // stage keeps its size and each new width changes the scale.
        if (hasStage) renderer.setStageSize(-width / 2, width / 2, -180, 180);
        renderer.resize(width, hasStage ? 360 : width * 0.75);
        // The line is drawn at the first width only; at all the later ones it has to survive the
        // change.
        if (width === widths[0]) renderer.penLine(pen, {color: [0, 0, 0, 1], diameter: 1}, -50, 0, 50, 0);
        renderer.draw();
      }
      // Nine samples across the line from -2 to 2 in half units. The darkest counts, so a line
      // that has moved slightly still passes and a blurred one does not.
      const column = Array.from({length: 9}, (_, i) => stage.colors([0, i / 2 - 2])[0]);
      return Math.min(...column.map(color => Number(color.split(' ')[0])));
    });
  });
  expect(darkest.slice(0, 4)).toEqual([0, 0, 0, 0]);
  // Sixty different scales cost some sharpness, but the line has to stay clearly dark.
  expect(darkest[4]).toBeLessThan(100);
});

test('frames are drawn when something changed or somebody insists, in the size that the canvas is held at', async () => {
  const frames = await page.evaluate(async () => {
    const {TestStage} = window.bench;
    const stage = new TestStage(),
      {renderer} = stage,
      {canvas, stats} = renderer;
    // Counts the draw calls of a change and the frame after it, so 0 means that the frame was
    // skipped.
    const draws = (change: () => void): number => {
      const before = stats.draws;
      change();
      renderer.draw();
      return stats.draws - before;
    };
    const me = stage.sprite(stage.bitmap(20, 20, [255, 0, 0])),
      hidden = stage.sprite(stage.bitmap(20, 20, [255, 0, 0]));
    renderer.updateDrawableVisible(hidden, false);
    // The first frame shows the new sprites and the second finds nothing new. Moving a hidden
    // sprite, or a visible one to where it already is, costs no frame; a real move and setting
    // dirty cost one each.
    const counts = [
      draws(() => {}),
      draws(() => {}),
      draws(() => renderer.updateDrawablePosition(hidden, [5, 5])),
      draws(() => renderer.updateDrawablePosition(me, [0, 0])),
      draws(() => renderer.updateDrawablePosition(me, [5, 5])),
      draws(() => {
        renderer.dirty = true;
      })
    ];
    renderer.resize(240, 180);
    const release = renderer.holdCanvasSize();
    renderer.resize(960, 720);
    // While held, the canvas keeps its 480 pixels and is only shown 960 wide. Picking goes by the
    // shown size: (490, 350) is stage point (5, 5), the middle of the sprite.
    const held = [canvas.width, canvas.style.width, renderer.pick(490, 350) === me];
    release();
    const button = renderer.overlayContainer.appendChild(document.createElement('button'));
    // The button is measured in stage units and the overlay is stretched with the canvas, so 240
    // units reach to pixel 480. At 490 the overlay itself must let the mouse through to the
    // canvas.
    button.style.cssText = 'position: absolute; left: 0; top: 0; width: 240px; height: 180px';
    // In the page's upper left corner, canvas pixels and the coordinates of elementFromPoint are
    // the same.
    const host = document.body.insertBefore(document.createElement('div'), document.body.firstChild);
    host.style.cssText = 'position: absolute; left: 0; top: 0';
    host.append(canvas, renderer.overlayContainer);
    const hit = (x: number, y: number): string => document.elementFromPoint(x, y)!.localName;
    const overlay = [hit(470, 350), hit(490, 350)];
    host.remove();
    let png = '';
    // The answer comes with the next frame, so the picture is there as soon as draw returns.
    renderer.requestSnapshot(answer => {
      png = answer;
    });
    renderer.draw();
    const image = new Image();
    image.src = png;
    await image.decode();
    const after = canvas.width;
    // It is no longer on the page.
    renderer.setStageSize(-200, 200, -200, 200);
    return {
      counts,
      held,
      after,
      overlay,
      snapshot: [image.width, image.height],
      hidden: canvas.width === canvas.height
    };
  });
  expect(frames).toEqual({
    counts: [1, 0, 0, 0, 1, 1],
    held: [480, '960px', true],
    after: 960,
    overlay: ['button', 'canvas'],
    snapshot: [960, 720],
    hidden: true
  });
});

test('a lost graphics context comes back with the project still showing', async () => {
  const probes = await page.evaluate(async () => {
    const {TestStage} = window.bench;
    const stage = new TestStage(),
      {renderer} = stage,
      {canvas} = renderer;
    const drawing = await stage.svg(
      '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 40"><rect width="40" height="40" fill="#f00"/></svg>'
    );
    const me = stage.sprite(drawing),
      pen = stage.pen();
    renderer.penLine(pen, {color: [0, 0, 1, 1], diameter: 10}, 50, 0, 100, 0);
    // Sensing has read the pen layer, so it can be given back.
    renderer.isTouchingColor(
      stage.sprite(stage.bitmap(10, 10, [0, 0, 0]), 75, 0, {effects: {ghost: 100}}),
      [0, 0, 255]
    );
    const points = [
        [0, 0],
        [75, 0],
        [150, 0]
      ] as const,
      before = stage.colors(...points);
    // Asking for the same kind of context again returns the one that the renderer uses.
    const loser = (canvas.getContext('webgl2') as WebGL2RenderingContext).getExtension('WEBGL_lose_context')!;
    const event = (name: string): Promise<unknown> =>
      new Promise(resolve => canvas.addEventListener(name, resolve, {once: true}));
    // The listener is added before the loss is caused, so that the event cannot be missed.
    const lost = event('webglcontextlost');
    loser.loseContext();
    await lost;
    let png = '';
    // Requested while there is no context: it stays empty for now and has to be answered after the
    // restoration.
    renderer.requestSnapshot(answer => {
      png = answer;
    });
    renderer.draw();
    // Touching and sensing still answer without the graphics card. A radius of 1 gives 2 by 2
    // pixels, which are 16 bytes even now.
    const meanwhile = {
      touches: renderer.drawableTouching(me, 240, 180),
      color: renderer.isTouchingColor(me, [255, 255, 255]),
      png,
      pixel: renderer.extractColor(240, 180, 1).data.length
    };
    const restored = event('webglcontextrestored');
    // Chromium restores only what it was told to keep, and not within the same task.
    await new Promise(resolve => setTimeout(resolve, 10));
    loser.restoreContext();
    await restored;
    const after = stage.colors(...points);
    // The first 22 characters are just the header of a PNG data URL, enough to tell a picture from
    // an empty answer.
    return {before, meanwhile, after, snapshot: png.slice(0, 22)};
  });
  expect(probes.before).toEqual(['255 0 0', '0 0 255', '255 255 255']);
  expect(probes.meanwhile).toEqual({touches: true, color: true, png: '', pixel: 16});
  expect(probes.after).toEqual(probes.before);
  expect(probes.snapshot).toBe('data:image/png;base64,');
});

test('thousands of clones and pen lines need few draw calls, no reading back and no new memory', async () => {
  const frames = await page.evaluate(() => {
    const {TestStage, crowd} = window.bench;
    const stage = new TestStage(),
      {renderer} = stage,
      frame = crowd(stage, 5000, 20_000);
    frame();
    // A copy, because the renderer goes on counting in the same object. The frame before it has
    // taken the one-time uploads.
    const before = {...renderer.stats};
    frame();
    return {
      draws: renderer.stats.draws - before.draws,
      readbacks: renderer.stats.readbacks - before.readbacks,
      uploads: renderer.stats.uploads - before.uploads
    };
  });
  expect(frames.draws).toBeLessThanOrEqual(6);
  expect(frames).toMatchObject({readbacks: 0, uploads: 2});
});

test('a costume is prepared in idle moments, so that nothing is left to do once it is shown', async () => {
  const uploads = await page.evaluate(async () => {
    const stage = new window.bench.TestStage(),
      {renderer} = stage;
    const me = stage.sprite(stage.bitmap(20, 20, [255, 0, 0])),
      next = stage.bitmap(30, 30, [0, 0, 255]);
    const uploadsOf = (change: () => void): number => {
      const before = renderer.stats.uploads;
      change();
      renderer.draw();
      return renderer.stats.uploads - before;
    };
    renderer.draw();
    // What a frame uploads when a sprite merely moves. Showing the prepared costume may not cost
    // more than this.
    const moving = uploadsOf(() => renderer.updateDrawablePosition(me, [5, 5]));
    const before = renderer.stats.uploads;
    renderer.prepareSkin(me, next);
    // Waits until an idle moment has uploaded something. If none ever does, the test runs into its
    // time limit.
    while (renderer.stats.uploads === before) await new Promise(resolve => setTimeout(resolve, 10));
    return {moving, showing: uploadsOf(() => renderer.updateDrawableSkinId(me, next))};
  });
  expect(uploads.showing).toBe(uploads.moving);
});

test('no more bitmaps are prepared than an idle moment has time for', async () => {
  const prepared = await page.evaluate(async () => {
    const stage = new window.bench.TestStage(),
      {renderer} = stage;
    const me = stage.sprite(stage.bitmap(20, 20, [0, 200, 0]));
    const moments: IdleRequestCallback[] = [];
    const original = globalThis.requestIdleCallback;
    // Idle moments are collected instead of run, so the test decides when one comes and how long
    // it lasts. The new length from push serves as the handle.
    globalThis.requestIdleCallback = moment => moments.push(moment);
    for (let i = 0; i < 40; i++) renderer.prepareSkin(me, stage.bitmap(20, 20, [i, 0, 0]));
    const before = renderer.stats.uploads;
    // Each takes one of its five milliseconds.
    moments[0]({didTimeout: false, timeRemaining: () => 5 - (renderer.stats.uploads - before)});
    await new Promise(resolve => setTimeout(resolve));
    globalThis.requestIdleCallback = original;
    return renderer.stats.uploads - before;
  });
  expect(prepared).toBeGreaterThan(0);
  expect(prepared).toBeLessThan(5);
});

test('pictures that cannot be read say so, and the rest goes on', async () => {
  const bad = await page.evaluate(async () => {
    const {TestStage} = window.bench;
    const stage = new TestStage(),
      {renderer} = stage;
    // Turns success and failure into a text, so that both can be returned from the page and
    // compared.
    const message = async (work: () => unknown): Promise<string> => {
      try {
        await work();
        return 'fine';
      } catch (error) {
        return (error as Error).message;
      }
    };
    const empty = renderer.createSVGSkin(
      '<svg xmlns="http://www.w3.org/2000/svg" width="0" height="0" viewBox="0 0 0 0"/>'
    );
    // The markup is damaged after the root's start tag, so the size 30 by 20 can still be read
    // although the picture cannot.
    const broken = renderer.createSVGSkin('<svg viewBox="0 0 30 20"><rect</svg>');
    const image = await createImageBitmap(new ImageData(10, 10));
    stage.sprite(renderer.createBitmapSkin(image));
    // The source is closed before any frame is asked for, so the skin must not depend on it later.
    image.close();
    stage.sprite(broken);
    stage.sprite(empty);
    stage.sprite(stage.bitmap(20, 20, [255, 0, 0]), 50, 0);
    // Drawings are made again when a font that they name comes or goes.
    const fonts: string[] = [];
    // Notes the names of the fonts at each call, which shows how often a drawing is made again.
    renderer.inlineFonts = (svg, rules) => {
      fonts.push(Object.keys(rules ?? {}).join());
      return svg;
    };
    await stage.svg('<svg viewBox="0 0 9 9"><text font-family="Lobster">a</text></svg>');
    renderer.setCustomFonts(new Map([['"Lobster", serif', '@font-face {}']]));
    // Only a font that the drawing does not name is added here, so no new call is expected. The
    // three entries come from the first drawing, from adding Lobster and from removing it.
    renderer.setCustomFonts({'"Lobster", serif': '@font-face {}', '"Other"': ''});
    renderer.setCustomFonts({});
    // The tag inside the comment must not be taken for the root. One inch is 96 pixels, and the
    // centre is half of the size in each direction.
    const skin = await stage.svg(
      '<!-- <svg> --><svg width="1in" height="48"><rect width="96" height="48" fill="red"/></svg>'
    );
    return {
      text: await message(() => renderer.createSVGSkin('hello')),
      broken: await message(() => renderer.whenSkinReady(broken)),
      brokenSize: renderer.getSkinSize(broken),
      empty: await message(() => renderer.whenSkinReady(empty)),
      size: renderer.getSkinSize(skin),
      centre: renderer.getSkinRotationCenter(skin),
      unknown: renderer.getSkinSize(999),
      fonts,
      shown: stage.colors([50, 0])
    };
  });
  expect(bad).toEqual({
    text: 'The picture holds no SVG drawing.',
    broken: 'The vector picture could not be read.',
    brokenSize: [30, 20],
    empty: 'fine',
    size: [96, 48],
    centre: [48, 24],
    unknown: [0, 0],
    fonts: ['', '"Lobster", serif', ''],
    shown: ['255 0 0']
  });
});

test('drawings that arrive together look as each does alone, and a damaged one harms no other', async () => {
  const result = await page.evaluate(async () => {
    const {decodeDrawing, decodeSvg, readSvg} = window.bench;
    const drawing = (root: string, content: string): string =>
      `<svg xmlns="http://www.w3.org/2000/svg" ${root}>${content}</svg><!--rotationCenter:1:1-->`;
    // Two drawings use this with different colours but the same id, so a shared document would mix
    // them up unless ids are kept apart.
    const shade = (colour: string): string =>
      `<defs><linearGradient id="shade"><stop offset="0" stop-color="${colour}"/><stop offset="1"/></linearGradient>` +
      '</defs><circle cx="30" cy="30" r="25" fill="url(#shade)" stroke="#345" stroke-width="3"/>';
    const font = new Uint8Array(await (await fetch('/static/default-assets/fonts/arcade.ttf')).arrayBuffer());
    // The font is embedded as base64, so the drawing brings it along and loads nothing else.
    const fontRule = `@font-face {font-family: "Own"; src: url("data:font/ttf;base64,${btoa(Array.from(font, byte => String.fromCharCode(byte)).join(''))}");}`;
    const withFont = (text: string): string =>
      `<defs><style type="text/css">${fontRule}</style></defs><text font-family="Own" x="4" y="15">${text}</text>`;
    // Each entry has something that could leak into a neighbour or be cut off: equal ids, a rule
    // for all circles, shapes far beyond the edge, sizes with fractions and embedded fonts.
    const drawings = {
      first: drawing('width="10" height="10"', '<rect width="5" height="5"/>'),
      shade: drawing('width="60" height="60"', shade('red')),
      'other shade': drawing('width="60" height="60"', shade('blue')),
      'parts of a pixel': drawing('viewBox="3.5 -2.25 70.718 41.301"', '<path d="M5 0L60 30L20 35z" fill="#08f"/>'),
      'beyond its edge': drawing('width="40" height="30"', '<rect x="-900" width="1900" height="20" fill="#0a0"/>'),
      style: drawing('width="20" height="20"', '<style>circle {fill: lime}</style><circle r="15"/>'),
      neighbour: drawing('width="40" height="40"', '<circle r="30"/>'),
      words: drawing('width="50" height="20"', '<text y="15">Hi</text>'),
      'words in a font': drawing('width="50" height="20"', withFont('Go!')),
      'other words in it': drawing('width="60.4" height="20"', withFont('Stop')),
      large: drawing('width="700" height="600"', '<circle r="90" fill="#a0a"/>')
    };
    const context = document.createElement('canvas').getContext('2d', {willReadFrequently: true})!;
    const look = (picture: Awaited<ReturnType<typeof decodeSvg>>): string => {
      const [width, height] = [Math.ceil(picture.width * 2), Math.ceil(picture.height * 2)];
      // Setting the size also empties the canvas, even when it stays the same, so nothing of the
      // picture before shows through.
      Object.assign(context.canvas, {width, height});
      picture.paint(context, width, height);
      return context.getImageData(0, 0, width, height).data.join();
    };
    const read = Object.values(drawings).map(readSvg);
    // All the drawings are requested in one go, so they arrive together; the next step decodes the
    // same ones by the other function for comparison.
    const together = (await Promise.all(read.map(decodeDrawing))).map(look);
    const alone = (await Promise.all(read.map(decodeSvg))).map(look);
    // The first has tags that do not match. The second closes its root early and opens another,
    // which would break out of a document shared with others.
    const damaged = ['<g><path d="M0 0h9v9z"></g>', '</svg><svg>'].map(content =>
      readSvg(drawing('width="9" height="9"', content))
    );
    // The damaged ones stand between two good ones and must be the only ones rejected.
    const outcomes = await Promise.allSettled([read[0], ...damaged, read[1]].map(decodeDrawing));
    return {
      different: Object.keys(drawings).filter((_, i) => together[i] !== alone[i]),
      looks: new Set(together).size,
      outcomes: outcomes.map(({status}) => status)
    };
  });
  expect(result).toEqual({
    different: [],
    looks: 11,
    outcomes: ['fulfilled', 'rejected', 'rejected', 'fulfilled']
  });
});
