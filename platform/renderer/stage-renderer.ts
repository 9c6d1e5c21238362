import {EventEmitter} from '../../common/event-emitter';
import {clamp} from '../../common/numbers';
import {boundsOf, bubbleBoundsOf, fence, outerBoundsOf} from './bounds';
import {bubblePicture, type BubbleType} from './bubbles';
import {decodeDrawing} from './drawing-sheets';
import {BOX, Drawables} from './drawables';
import {openContext} from './graphics';
import {Layers} from './layers';
import {Painter} from './painter';
import {PenLayer} from './pen-layer';
import {
  bitmapPicture,
  decodeSvg,
  firstFamily,
  inlineCustomFonts,
  readSvg,
  renderLog,
  textPicture,
  type Picture,
  type SvgDrawing
} from './pictures';
import {Probe} from './probe';
import {levelDeadline, Skin} from './skin';
import {Touching} from './touching';
import type {
  BitmapSource,
  Bounds,
  DrawableId,
  EffectName,
  FontInliner,
  FontRules,
  PenStyle,
  Point,
  RenderStats,
  Rgb,
  SkinId
} from './types';

/** Sides of the pictures that are handed out, in pixels. */
const MOST_PICTURE_PIXELS = 4096;

/** Milliseconds that an idle moment must still have for one more costume, and the longest side of those, in units. */
const PREPARING_TIME = 2;
const MOST_PREPARED_SIDE = 256;
const MOST_PREPARED_AT_ONCE = 64;
/** So many begin after so many milliseconds although there was no idle moment: a frame that needs one waits longer. */
const FEWEST_PREPARED = 8;
const LONGEST_PREPARING_WAIT = 30;

let isSupported: boolean | undefined;

/**
 * Draws the stage of a project and answers what touches what. Sizes and positions are stage units with y upwards;
 * canvas positions are CSS pixels from its top left corner. Unknown ids and numbers that are not finite change nothing.
 */
export class StageRenderer {
  readonly overlayContainer: HTMLElement;
  /** Counts for tests and for whoever looks into slow projects. */
  readonly stats: RenderStats = {draws: 0, uploads: 0, readbacks: 0};
  /** Sprites touch beyond the stage as well. */
  offscreenTouching = false;
  /** True makes the next `draw` draw although nothing changed, as recorders need it. */
  dirty = true;
  /** Embeds the fonts of vector costumes. Whoever has the built-in fonts puts in an inliner that knows them, too. */
  inlineFonts: FontInliner = inlineCustomFonts;

  readonly #events = new EventEmitter();
  readonly #drawables = new Drawables();
  readonly #layers = new Layers();
  readonly #touching = new Touching(this.#drawables, this.#layers, (part, except) => {
    this.#flushPens();
    return this.#painter.readStage(part, {except, withoutPrivate: !this.#touching.isPrivateReadable});
  });
  readonly #skins = new Map<SkinId, Skin>();
  readonly #pens = new Map<SkinId, PenLayer>();
  readonly #probe = new Probe();
  #nextSkin = 0;
  #stage: Bounds;
  #painter: Painter;
  #snapshots: Array<(pngDataUrl: string) => void> = [];
  #customFonts: FontRules | null = null;
  #isHighQuality = false;
  #isLost = false;
  #isStageNew = false;
  #isDrawScheduled = false;
  #toPrepare: Array<[id: DrawableId, skin: SkinId]> = [];
  #isPreparing = false;
  /** How many preparations must end before the next frame. */
  #waits = 0;
  /** The size last asked for, and how many hold the canvas at the one that it has. */
  #cssSize: [width: number, height: number];
  #holds = 0;

  /** Whether this page can show a stage; tried once, unless there has been a renderer. */
  static isSupported(): boolean {
    if (isSupported === undefined) {
      const context = openContext(document.createElement('canvas'));
      isSupported = context !== null;
      context?.getExtension('WEBGL_lose_context')?.loseContext();
    }
    return isSupported;
  }

  constructor(
    readonly canvas: HTMLCanvasElement,
    xLeft: number,
    xRight: number,
    yBottom: number,
    yTop: number
  ) {
    this.#stage = {left: xLeft, right: xRight, bottom: yBottom, top: yTop};
    this.#cssSize = this.getNativeSize();
    // Before there is a context: with one, a new size waits until the graphics card has compiled all programs.
    [canvas.width, canvas.height] = this.#cssSize.map(side => Math.max(1, Math.round(side)));
    const gl = openContext(canvas);
    isSupported = gl !== null;
    if (!gl) throw new Error('This browser cannot draw the stage: WebGL 2 is missing or switched off.');
    this.#painter = new Painter(gl, this.#drawables, this.#layers, this.stats);
    this.overlayContainer = createOverlay();
    this.#fitOverlay();
    const {mostTexels} = this.#painter.graphics;
    if (canvas.width > mostTexels) canvas.width = mostTexels;
    if (canvas.height > mostTexels) canvas.height = mostTexels;
    canvas.addEventListener('webglcontextlost', event => {
      event.preventDefault();
      this.#isLost = true;
      renderLog.warn('The graphics context was lost.');
    });
    canvas.addEventListener('webglcontextrestored', () => this.#restore());
    // Zooming the page changes the pixels of a canvas whose size in CSS pixels stays.
    window.addEventListener('resize', () => this.#fitCanvas());
  }

  on(event: 'UseHighQualityRenderChanged', listener: (on: boolean) => void): void {
    this.#events.on(event, listener);
  }

  off(event: 'UseHighQualityRenderChanged', listener: (on: boolean) => void): void {
    this.#events.off(event, listener);
  }

  // Frame and size

  draw(): void {
    if (this.#isLost || ((!this.dirty || this.#waits) && !this.#snapshots.length)) return;
    this.dirty = false;
    if (this.#isStageNew) this.#fitPens();
    this.#isStageNew = false;
    this.#flushPens();
    const canvas = {framebuffer: null, width: this.canvas.width, height: this.canvas.height};
    this.#painter.store.frame++;
    this.#painter.graphics.clear(canvas, 1, 1, 1, 1);
    const isFinished = this.#painter.paint(canvas, this.#stage, {
      until: this.#snapshots.length ? Infinity : levelDeadline()
    });
    if (!isFinished) {
      this.dirty = true;
      this.#scheduleDraw();
    }
    if (!this.#snapshots.length) return;
    // In the same task: the canvas does not keep its picture for later readers.
    const png = this.canvas.toDataURL();
    for (const answer of this.#snapshots.splice(0)) answer(png);
  }

  resize(cssWidth: number, cssHeight: number): void {
    if (!(cssWidth > 0 && cssHeight > 0 && Number.isFinite(cssWidth * cssHeight))) return;
    this.#cssSize = [cssWidth, cssHeight];
    this.#fitOverlay();
    const {canvas} = this;
    // Most callers lay the canvas out themselves and tell its size afterwards.
    if (Math.abs(canvas.clientWidth - cssWidth) > 1 || Math.abs(canvas.clientHeight - cssHeight) > 1) {
      canvas.style.width = `${cssWidth}px`;
      canvas.style.height = `${cssHeight}px`;
    }
    this.#fitCanvas();
  }

  /**
   * Keeps the canvas at its number of pixels, whatever `resize` asks, until the answered function is called. It has at
   * least one for each unit then.
   */
  holdCanvasSize(): () => void {
    const {width, height} = this.canvas,
      native = this.getNativeSize();
    if (!this.#holds && width < native[0]) this.#setCanvasSize(native[0], Math.round((height / width) * native[0]));
    let isHeld = true;
    this.#holds++;
    return () => {
      if (!isHeld) return;
      isHeld = false;
      this.#holds--;
      this.#fitCanvas();
    };
  }

  setStageSize(xLeft: number, xRight: number, yBottom: number, yTop: number): void {
    if (!(xRight > xLeft && yTop > yBottom && Number.isFinite(xRight - xLeft + yTop - yBottom))) return;
    this.#stage = {left: xLeft, right: xRight, bottom: yBottom, top: yTop};
    // Nobody resizes a canvas that is not seen, and its snapshots would be squeezed.
    if (!this.canvas.clientWidth) this.#cssSize[1] = (this.#cssSize[0] * (yTop - yBottom)) / (xRight - xLeft);
    this.#fitOverlay();
    this.#fitPens();
    // The canvas gets its size for it before the next frame.
    this.#isStageNew = true;
    this.dirty = true;
    this.#fitCanvas();
  }

  getNativeSize(): [width: number, height: number] {
    return [this.#stage.right - this.#stage.left, this.#stage.top - this.#stage.bottom];
  }

  get useHighQualityRender(): boolean {
    return this.#isHighQuality;
  }

  setUseHighQualityRender(on: boolean): void {
    if (on === this.#isHighQuality) return;
    this.#isHighQuality = on;
    this.#fitPens();
    this.dirty = true;
    this.#events.emit('UseHighQualityRenderChanged', on);
  }

  /** The longest side, in pixels, at which vector costumes are drawn. */
  setMaxTextureDimension(pixels: number): void {
    if (!(pixels >= 1)) return;
    this.#flushPens();
    this.#painter.mostTexels = pixels;
    for (const skin of this.#skins.values()) skin.forgetPlaces(this.#painter.store);
    this.dirty = true;
  }

  setLayerGroupOrdering(groups: readonly string[]): void {
    this.#layers.setOrdering(groups);
    this.dirty = true;
  }

  get useRealLayerIndexes(): boolean {
    return this.#layers.hasRealIndexes;
  }

  set useRealLayerIndexes(on: boolean) {
    this.#layers.hasRealIndexes = on;
  }

  /** The project's own fonts, for the font inliner; null when it has none. */
  get customFonts(): FontRules | null {
    return this.#customFonts;
  }

  setCustomFonts(rules: FontRules | ReadonlyMap<string, string>): void {
    const before = this.#customFonts ?? {},
      now = rules instanceof Map ? Object.fromEntries(rules) : {...rules};
    const changed = Object.keys({...before, ...now})
      .filter(family => before[family] !== now[family])
      .map(firstFamily);
    this.#customFonts = Object.keys(now).length ? now : null;
    for (const {id, svg} of this.#skins.values()) {
      if (svg && changed.some(family => svg.text.includes(family))) this.updateSVGSkin(id, svg.text, svg.centre);
    }
  }

  /** Answers with the picture of the next `draw`. */
  requestSnapshot(callback: (pngDataUrl: string) => void): void {
    this.#snapshots.push(callback);
  }

  // Skins: size and centre are known at once, the picture may follow

  /** With `isPatient`, the picture is only decoded once somebody shows the skin or waits for it. */
  createSVGSkin(svg: string, centre?: Point, isPatient = false): SkinId {
    const drawing = readSvg(svg),
      skin = this.#createSkin();
    const show = (): void => this.#showDrawing(skin, svg, drawing, centre, decodeDrawing);
    if (!isPatient) {
      show();
      return skin.id;
    }
    this.#measureDrawing(skin, svg, drawing, centre);
    skin.begin = show;
    return skin.id;
  }

  /** The centre is in the drawing's own coordinates. Throws when the text holds no SVG. */
  updateSVGSkin(id: SkinId, svg: string, centre?: Point): void {
    const skin = this.#skins.get(id);
    if (skin) this.#showDrawing(skin, svg, readSvg(svg), centre);
  }

  createBitmapSkin(image: BitmapSource, resolution = 1, centre?: Point): SkinId {
    const skin = this.#createSkin();
    this.updateBitmapSkin(skin.id, image, resolution, centre);
    return skin.id;
  }

  /** Size and centre are units: the image's pixels divided by the resolution. */
  updateBitmapSkin(id: SkinId, image: BitmapSource, resolution = 1, centre?: Point): void {
    const skin = this.#skins.get(id);
    if (skin)
      this.#showAtOnce(skin, bitmapPicture(image, resolution > 0 && resolution < Infinity ? resolution : 1), centre);
  }

  /** The bubble's centre, which its drawable's position moves, is `offset` from its top left corner. */
  createTextSkin(type: BubbleType, text: string, onSpriteRight: boolean, offset: Point): SkinId {
    const skin = this.#createSkin();
    this.updateTextSkin(skin.id, type, text, onSpriteRight, offset);
    return skin.id;
  }

  updateTextSkin(id: SkinId, type: BubbleType, text: string, onSpriteRight: boolean, offset: Point): void {
    const skin = this.#skins.get(id);
    if (!skin) return;
    skin.isBubble = true;
    this.#showAtOnce(skin, bubblePicture(type, text, onSpriteRight), offset);
  }

  /** Rejects when the picture cannot be read. */
  whenSkinReady(id: SkinId): Promise<void> {
    const skin = this.#skins.get(id);
    skin?.begin?.();
    return skin?.ready ?? Promise.resolve();
  }

  getSkinSize(id: SkinId): [width: number, height: number] {
    return [...(this.#skins.get(id)?.size ?? [0, 0])];
  }

  /** As the skin would be given it: of a drawing, in its own coordinates. */
  getSkinRotationCenter(id: SkinId): [x: number, y: number] {
    const {centre, svg} = this.#skins.get(id) ?? {centre: [0, 0], svg: null};
    return [centre[0] + (svg?.left ?? 0), centre[1] + (svg?.top ?? 0)];
  }

  destroySkin(id: SkinId): void {
    const skin = this.#skins.get(id);
    if (!skin) return;
    this.#flushPens();
    this.#skins.delete(id);
    for (let drawable = 0; drawable < this.#drawables.capacity; drawable++) {
      if (this.#drawables.skins[drawable] === skin) this.#drawables.skins[drawable] = null;
    }
    skin.forgetPlaces(this.#painter.store);
    // What is still being made of it is dropped then.
    skin.picture = null;
    skin.pen?.dispose();
    this.#pens.delete(id);
    this.dirty = true;
  }

  /** Frees the skins that no drawable shows. */
  releaseUnattachedSkins(): void {
    const shown = new Set(this.#drawables.skins);
    for (const skin of this.#skins.values()) if (!shown.has(skin)) this.destroySkin(skin.id);
  }

  /** Scripts cannot read its colours while access is denied. */
  markSkinAsPrivate(id: SkinId): void {
    const skin = this.#skins.get(id);
    if (skin) skin.isPrivate = true;
  }

  setPrivateSkinAccess(allowed: boolean): void {
    this.#touching.isPrivateReadable = allowed;
  }

  // Drawables

  createDrawable(group: string): DrawableId {
    const id = this.#drawables.create();
    this.#layers.add(id, group);
    return id;
  }

  destroyDrawable(id: DrawableId, _group: string): void {
    if (!this.#drawables.has(id)) return;
    this.#layers.remove(id);
    this.#drawables.destroy(id);
    this.dirty = true;
  }

  updateDrawablePosition(id: DrawableId, position: Point): void {
    if (this.#drawables.has(id) && this.#drawables.move(id, position[0], position[1])) this.#noteChange(id);
  }

  updateDrawableDirectionScale(id: DrawableId, direction: number, scalePercent: Point): void {
    if (this.#drawables.has(id) && this.#drawables.turn(id, direction, scalePercent[0] / 100, scalePercent[1] / 100))
      this.#noteChange(id);
  }

  updateDrawableVisible(id: DrawableId, visible: boolean): void {
    if (!this.#drawables.has(id) || (this.#drawables.isVisible[id] === 1) === visible) return;
    this.#drawables.isVisible[id] = visible ? 1 : 0;
    this.dirty = true;
  }

  updateDrawableEffect(id: DrawableId, effect: EffectName, value: number): void {
    if (this.#drawables.has(id) && this.#drawables.setEffect(id, effect, value)) this.#noteChange(id);
  }

  updateDrawableSkinId(id: DrawableId, skinId: SkinId): void {
    const skin = this.#skins.get(skinId);
    skin?.begin?.();
    if (skin && this.#drawables.has(id) && this.#drawables.setSkin(id, skin)) this.#noteChange(id);
  }

  /** `pick` looks through it. */
  markDrawableAsNoninteractive(id: DrawableId): void {
    if (this.#drawables.has(id)) this.#drawables.isInteractive[id] = 0;
  }

  /** Counted over all groups, from the back. */
  getDrawableOrder(id: DrawableId): number {
    return this.#layers.indexOf(id);
  }

  /** An absolute order takes the place right below the drawable that has it; infinite ones mean the group's ends. */
  setDrawableOrder(id: DrawableId, order: number, _group: string, relative = false): number {
    if (!relative || order !== 0) this.dirty = true;
    return this.#layers.move(id, order, relative);
  }

  /**
   * Works out in an idle moment what the drawable will need once it shows this skin, so that a game does not stutter
   * when a costume comes for the first time.
   */
  prepareSkin(id: DrawableId, skin: SkinId): void {
    this.#toPrepare.push([id, skin]);
    this.#prepareSoon();
  }

  /** The same for all that is seen. The next frame waits for it: making hundreds of pictures would hold up the page. */
  async prepareStage(): Promise<void> {
    const {skins, capacity} = this.#drawables;
    const seen = Array.from({length: capacity}, (_, id) => id).filter(id => this.#drawables.isSeen(id));
    this.#painter.store.expected = seen.length;
    const slow = seen.filter(id => skins[id]!.picture?.rasterise);
    if (!slow.length) return;
    this.#waits++;
    await Promise.allSettled(slow.map(id => this.#prepare(id, skins[id]!.id)));
    this.#waits--;
    this.#scheduleDraw();
  }

  // Questions

  getCurrentSkinSize(id: DrawableId): [width: number, height: number] {
    return [...(this.#drawables.skins[id]?.size ?? [0, 0])];
  }

  getBounds(id: DrawableId): Bounds {
    return this.#drawables.has(id) ? boundsOf(this.#drawables, id) : {left: 0, right: 0, top: 0, bottom: 0};
  }

  /** Around the costume's whole rectangle, which is known without a look at its pixels. */
  getOuterBounds(id: DrawableId): Bounds {
    return outerBoundsOf(this.#drawables, id);
  }

  getBoundsForBubble(id: DrawableId): Bounds {
    return this.#drawables.has(id) ? bubbleBoundsOf(this.#drawables, id) : {left: 0, right: 0, top: 0, bottom: 0};
  }

  getFencedPositionOfDrawable(id: DrawableId, position: Point): [x: number, y: number] {
    if (!this.#drawables.has(id)) return [position[0], position[1]];
    if (!Number.isFinite(position[0] + position[1])) return [this.#drawables.x[id], this.#drawables.y[id]];
    return fence(this.#drawables, id, position[0], position[1], this.#stage);
  }

  /** The topmost sprite at a point. What has faded away entirely lets the pointer through. */
  pick(canvasX: number, canvasY: number): DrawableId | -1 {
    const [x, y] = this.#toStage(canvasX, canvasY);
    const {layers} = this.#layers;
    for (let layer = layers.length - 1; layer >= 0; layer--) {
      const {slots, start, end} = layers[layer];
      for (let slot = end - 1; slot >= start; slot--) {
        const id = slots[slot];
        if (id >= 0 && this.#drawables.isInteractive[id] && this.#drawables.isSeen(id) && this.#covers(id, x, y))
          return id;
      }
    }
    return -1;
  }

  /** Also for hidden drawables: scripts of hidden sprites may follow the pointer. */
  drawableTouching(id: DrawableId, canvasX: number, canvasY: number): boolean {
    return this.#drawables.has(id) && this.#covers(id, ...this.#toStage(canvasX, canvasY));
  }

  isTouchingDrawables(id: DrawableId, others: readonly DrawableId[]): boolean {
    return this.#drawables.has(id) && this.#touching.touchesAny(id, others, this.#stage, !this.offscreenTouching);
  }

  /** Whether the drawable covers a point where everything else shows the colour; only its parts in the mask's colour count. */
  isTouchingColor(id: DrawableId, color: Rgb, mask?: Rgb): boolean {
    return (
      this.#drawables.has(id) && this.#touching.touchesColor(id, color, mask, this.#stage, !this.offscreenTouching)
    );
  }

  /** The picture around a point of the canvas, a pixel for each CSS pixel, see-through beyond the stage. */
  extractColor(
    canvasX: number,
    canvasY: number,
    radius: number
  ): {data: Uint8ClampedArray; width: number; height: number; color: {r: number; g: number; b: number; a: number}} {
    const side = Math.max(1, Math.min(Math.round(radius * 2) || 1, MOST_PICTURE_PIXELS)),
      middle = side >> 1;
    const [left, top] = this.#toStage(Math.floor(canvasX) - middle, Math.floor(canvasY) - middle);
    const [right, bottom] = this.#toStage(Math.floor(canvasX) - middle + side, Math.floor(canvasY) - middle + side);
    const view = {left, right, bottom, top};
    this.#flushPens();
    const data = straighten(
      this.#painter.read(side, side, surface => {
        this.#painter.graphics.clearPart(surface, view, this.#stage, 1, 1, 1, 1);
        this.#painter.paint(surface, view);
      })
    );
    const at = (middle * side + middle) * 4;
    return {data, width: side, height: side, color: {r: data[at], g: data[at + 1], b: data[at + 2], a: data[at + 3]}};
  }

  /** The drawable alone, with its rectangle on the canvas. */
  extractDrawableScreenSpace(id: DrawableId): {
    imageData: ImageData;
    x: number;
    y: number;
    width: number;
    height: number;
  } {
    if (!this.#drawables.has(id)) return {imageData: new ImageData(1, 1), x: 0, y: 0, width: 1, height: 1};
    const [left, right, bottom, top] = this.#drawables.boxes(id).subarray(id * BOX);
    const [cssWidth, cssHeight] = this.#cssSize,
      [stageWidth, stageHeight] = this.getNativeSize();
    // Sprites may be any size; what lies far from the stage is not worth a picture.
    const x = Math.max(Math.floor(((left - this.#stage.left) / stageWidth) * cssWidth), -cssWidth);
    const y = Math.max(Math.floor(((this.#stage.top - top) / stageHeight) * cssHeight), -cssHeight);
    const width = Math.max(
      1,
      Math.min(Math.ceil(((right - this.#stage.left) / stageWidth) * cssWidth), 2 * cssWidth) - x
    );
    const height = Math.max(
      1,
      Math.min(Math.ceil(((this.#stage.top - bottom) / stageHeight) * cssHeight), 2 * cssHeight) - y
    );
    const density = Math.min(this.canvas.width / cssWidth, MOST_PICTURE_PIXELS / Math.max(width, height));
    const columns = Math.max(1, Math.round(width * density)),
      rows = Math.max(1, Math.round(height * density));
    const [viewLeft, viewTop] = this.#toStage(x, y),
      [viewRight, viewBottom] = this.#toStage(x + width, y + height);
    const view = {left: viewLeft, right: viewRight, bottom: viewBottom, top: viewTop};
    const bytes = this.#painter.read(columns, rows, surface => {
      if (this.#drawables.hasSize(id)) this.#painter.paintOne(surface, view, id);
    });
    return {imageData: new ImageData(straighten(bytes), columns, rows), x, y, width, height};
  }

  // Pen layer

  createPenSkin(): SkinId {
    const skin = this.#createSkin();
    skin.pen = new PenLayer(this.#painter.graphics, this.#stage);
    this.#pens.set(skin.id, skin.pen);
    this.#fitPens();
    return skin.id;
  }

  penClear(id: SkinId): void {
    this.#pen(id)?.erase();
  }

  /** A point when both ends agree. */
  penLine(id: SkinId, style: PenStyle, x0: number, y0: number, x1: number, y1: number): void {
    this.#pen(id)?.line(style, x0, y0, x1, y1);
  }

  penTriangle(
    id: SkinId,
    style: PenStyle,
    x0: number,
    y0: number,
    x1: number,
    y1: number,
    x2: number,
    y2: number
  ): void {
    this.#pen(id)?.triangle(style, x0, y0, x1, y1, x2, y2);
  }

  /** `font` is a CSS font in stage units; x and y are where the first letter stands. */
  penText(id: SkinId, style: PenStyle, font: string, text: string, x: number, y: number): void {
    if (!this.#pen(id) || !text || !Number.isFinite(x + y)) return;
    const {picture, centre} = textPicture(text, font, style.color);
    const skin = this.#createSkin(),
      drawable = this.#drawables.create();
    this.#showAtOnce(skin, picture, centre);
    this.#drawables.setSkin(drawable, skin);
    this.#drawables.move(drawable, x, y);
    this.penStamp(id, drawable);
    this.#drawables.destroy(drawable);
    this.destroySkin(skin.id);
  }

  /** The drawable's picture as it is now, hidden or not. */
  penStamp(id: SkinId, drawable: DrawableId): void {
    const pen = this.#pen(id),
      skin = this.#drawables.skins[drawable];
    if (!pen || !skin?.picture || skin.pen || !this.#drawables.hasSize(drawable)) return;
    const boxes = this.#drawables.boxes(drawable),
      at = drawable * BOX;
    // Between two units it would only get blurred on a layer that has one pixel for each.
    pen.stamp(
      batch => this.#painter.add(batch, drawable, pen.density, Infinity, !this.#isHighQuality),
      boxes[at] - 0.5,
      boxes[at + 1] + 0.5,
      boxes[at + 2] - 0.5,
      boxes[at + 3] + 0.5
    );
  }

  #pen(id: SkinId): PenLayer | undefined {
    const pen = this.#pens.get(id);
    if (pen) this.dirty = true;
    return pen;
  }

  #createSkin(): Skin {
    const skin = new Skin(this.#nextSkin++);
    this.#skins.set(skin.id, skin);
    return skin;
  }

  #showDrawing(skin: Skin, svg: string, drawing: SvgDrawing, centre: Point | undefined, decode = decodeSvg): void {
    const edition = ++skin.edition;
    skin.begin = undefined;
    this.#measureDrawing(skin, svg, drawing, centre);
    skin.ready = decode({...drawing, text: this.#withFonts(drawing.text)}).then(picture => {
      if (edition !== skin.edition || !this.#skins.has(skin.id)) return;
      this.#show(skin, picture);
      if (this.dirty) this.#scheduleDraw();
    });
    skin.ready.catch(error => renderLog.warn('A costume is not shown:', error));
  }

  #measureDrawing(skin: Skin, svg: string, {x, y, width, height}: SvgDrawing, centre: Point | undefined): void {
    skin.svg = {text: svg, centre, left: x, top: y};
    skin.measure(width, height, centre && [centre[0] - x, centre[1] - y]);
    this.#drawables.refresh(skin);
  }

  #showAtOnce(skin: Skin, picture: Picture, centre: Point | undefined): void {
    skin.edition++;
    skin.begin = undefined;
    skin.svg = null;
    skin.ready = Promise.resolve();
    skin.measure(picture.width, picture.height, centre);
    this.#show(skin, picture);
  }

  #show(skin: Skin, picture: Picture): void {
    // Stamps that wait need the picture that they were made with.
    this.#flushPens();
    skin.forgetPlaces(this.#painter.store);
    skin.show(picture);
    if (this.#drawables.refresh(skin)) this.dirty = true;
  }

  #flushPens(): void {
    for (const pen of this.#pens.values()) pen.flush();
  }

  /** For pictures that arrive when no script and nobody else asks for a frame. */
  #scheduleDraw(): void {
    if (this.#isDrawScheduled) return;
    this.#isDrawScheduled = true;
    requestAnimationFrame(() => {
      this.#isDrawScheduled = false;
      this.draw();
    });
  }

  #prepareSoon(): void {
    if (this.#isPreparing || !this.#toPrepare.length) return;
    this.#isPreparing = true;
    const begin = (idle: IdleDeadline): void => {
      const {store} = this.#painter;
      if (!store.hasRoom(MOST_PREPARED_SIDE)) this.#toPrepare = [];
      store.expected = store.size + this.#toPrepare.length;
      const begun: Array<Promise<void>> = [];
      const isMadeBeside = (): boolean => Boolean(this.#skins.get(this.#toPrepare[0][1])?.picture?.rasterise);
      // All others are made right here, where several would hold up the game.
      const hasTime = (): boolean =>
        begun.length < (isMadeBeside() ? FEWEST_PREPARED : 1) || idle.timeRemaining() > PREPARING_TIME;
      while (this.#toPrepare.length && begun.length < MOST_PREPARED_AT_ONCE && hasTime())
        begun.push(this.#prepare(...this.#toPrepare.shift()!));
      void Promise.allSettled(begun).then(() => {
        this.#isPreparing = false;
        this.#prepareSoon();
      });
    };
    requestIdleCallback(begin, {timeout: LONGEST_PREPARING_WAIT});
  }

  async #prepare(id: DrawableId, skinId: SkinId): Promise<void> {
    const skin = this.#skins.get(skinId);
    const isThere = (): boolean => this.#skins.get(skinId) === skin && this.#drawables.has(id) && !this.#isLost;
    if (!skin?.picture || !isThere()) return;
    // Backdrops and other large pictures would take the room of many small ones.
    if (Math.max(skin.width, skin.height) > MOST_PREPARED_SIDE) return;
    const scale = Math.max(Math.abs(this.#drawables.scaleX[id]), Math.abs(this.#drawables.scaleY[id]));
    if (!(scale > 0 && scale <= 1)) return;
    const density = this.canvas.height / (this.#stage.top - this.#stage.bottom);
    // All others are made at once, while the idle moment lasts.
    if (skin.picture.rasterise) await this.#painter.rasterise(id, skin, density);
    if (!isThere()) return;
    // First: it needs the raster that has been made, and the other may be a smaller one.
    this.#painter.prepare(id, skin, density);
    skin.shape(scale, false);
  }

  #withFonts(svg: string): string {
    if (!/\bfont(-family)?\s*[:=]|<style/.test(svg)) return svg;
    try {
      return this.inlineFonts(svg, this.#customFonts);
    } catch (error) {
      renderLog.warn('The fonts of a costume could not be embedded:', error);
      return svg;
    }
  }

  #noteChange(id: DrawableId): void {
    if (this.#drawables.isVisible[id]) this.dirty = true;
  }

  #covers(id: DrawableId, x: number, y: number): boolean {
    const skin = this.#drawables.skins[id];
    if (!skin || skin.pen) return false;
    const boxes = this.#drawables.boxes(id),
      at = id * BOX;
    return (
      x >= boxes[at] &&
      x <= boxes[at + 1] &&
      y >= boxes[at + 2] &&
      y <= boxes[at + 3] &&
      this.#probe.aim(this.#drawables, id, false).covers(x, y)
    );
  }

  #toStage(canvasX: number, canvasY: number): [x: number, y: number] {
    const [cssWidth, cssHeight] = this.#cssSize,
      [width, height] = this.getNativeSize();
    return [this.#stage.left + (canvasX / cssWidth) * width, this.#stage.top - (canvasY / cssHeight) * height];
  }

  /** As many pixels as the screen has for the canvas. */
  #fitCanvas(): void {
    const density = window.devicePixelRatio || 1,
      [width, height] = this.#cssSize.map(side => Math.round(side * density));
    if (!this.#holds) this.#setCanvasSize(width, height);
  }

  #setCanvasSize(wantedWidth: number, wantedHeight: number): void {
    const {canvas} = this,
      most = this.#painter.graphics.mostTexels;
    const width = clamp(wantedWidth, 1, most),
      height = clamp(wantedHeight, 1, most);
    if (canvas.width === width && canvas.height === height) return;
    canvas.width = width;
    canvas.height = height;
    this.#fitPens();
    this.dirty = true;
    // A new size clears the canvas, which must not be seen.
    this.draw();
  }

  #fitPens(): void {
    for (const [id, pen] of this.#pens) {
      const skin = this.#skins.get(id)!;
      pen.fit(this.#stage, this.#isHighQuality, this.canvas);
      skin.measure(...this.getNativeSize(), [-this.#stage.left, this.#stage.top]);
      this.#drawables.refresh(skin);
    }
  }

  #fitOverlay(): void {
    const [width, height] = this.getNativeSize(),
      [cssWidth, cssHeight] = this.#cssSize;
    Object.assign(this.overlayContainer.style, {
      width: `${width}px`,
      height: `${height}px`,
      transform: `scale(${cssWidth / width}, ${cssHeight / height})`
    });
  }

  /** Everything on the graphics card is gone and made again from what the page still has. */
  #restore(): void {
    const {gl, mostTexels} = this.#painter;
    this.#painter = new Painter(gl, this.#drawables, this.#layers, this.stats);
    this.#painter.mostTexels = mostTexels;
    for (const skin of this.#skins.values()) {
      skin.forgetPlaces();
      skin.pen?.restore(this.#painter.graphics);
    }
    this.#isLost = false;
    this.dirty = true;
    renderLog.info('The graphics context is back.');
    this.#scheduleDraw();
  }
}

/** Colours that are multiplied by their opacity, as an image holds them. */
function straighten(bytes: Uint8Array<ArrayBuffer>): Uint8ClampedArray<ArrayBuffer> {
  const data = new Uint8ClampedArray(bytes.buffer);
  for (let at = 0; at < data.length; at += 4) {
    const alpha = data[at + 3];
    if (alpha > 0 && alpha < 255) for (let i = 0; i < 3; i++) data[at + i] = (data[at + i] * 255) / alpha;
  }
  return data;
}

/** The overlay lets the pointer through to the stage; what is put into it does not. */
function createOverlay(): HTMLElement {
  const overlay = document.createElement('div');
  Object.assign(overlay.style, {
    position: 'absolute',
    top: '0',
    left: '0',
    transformOrigin: 'top left',
    pointerEvents: 'none'
  });
  overlay.attachShadow({mode: 'open'}).innerHTML = '<style>::slotted(*) { pointer-events: auto; }</style><slot></slot>';
  return overlay;
}
