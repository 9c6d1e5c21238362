/*
 * Lets sprites draw on a layer shared by all of them: lines as they move, stamps, text and
 * triangles. Each target carries its own pen state, made when first asked for and copied to its
 * clones. While a pen is down, the target's `onTargetMoved` points to `#follow`, which draws a
 * line for each move. Drawing goes through `#prepare`, which creates the layer on first use and
 * asks for a redraw. Colour is kept as hue, saturation, brightness and transparency, from which
 * `updateColor` works out what the renderer gets, so it has to run after any of them changes.
 */
import {Cast} from '../../../common/cast';
import {ColorConversion} from '../../../common/color-conversion';
import {clamp, wrapClamp} from '../../../common/numbers';
import type {DrawableId, PenStyle, SkinId, StageRenderer} from '../../../platform/renderer';
import type {DrawableTarget} from '../../../project/drawable-target';
import {PEN_LAYER} from '../../../project/records';
import type {BlockArguments} from '../../blocks/block-package';
import type {BlockUtility} from '../../engine/block-utility';
import type {Runtime} from '../../engine/runtime';
import {ArgumentType, TargetType} from '../constants';
import {blocksOf, choice, icons, menu, message, number, words} from './description';

/** One sprite's or clone's pen. The four parts of its colour go from 0 to 100. */
export interface PenState {
  /**
   * Goes together with `onTargetMoved`: when one changes, so must the other, or the pen would be
   * down without drawing.
   */
  penDown: boolean;
  /**
   * The place on the colour wheel, where 100 stands for the full 360 degrees.
   */
  color: number;
  saturation: number;
  brightness: number;
  /**
   * 0 is opaque and 100 invisible.
   */
  transparency: number;
  /** Of older projects: 0 black, 50 the pure colour, 100 white. */
  _shade: number;
  /**
   * What the renderer is given. Its colour is derived from the parts above, with each channel from
   * 0 to 1, but the diameter is kept only here.
   */
  penAttributes: PenStyle;
}
type ColorParam = 'color' | 'saturation' | 'brightness' | 'transparency';

const STATE_KEY = 'Scratch.pen';
/**
 * The runtime option `miscLimits` decides which of the two applies.
 */
const SIZE_RANGE = {limited: {min: 1, max: 1200}, free: {min: 0, max: 100_000}};
const TEXT_FONT = '24px sans-serif';
const penIcons = icons(
  '<path d="m8 32 2-9L27 6a3 3 0 0 1 4 0l3 3a3 3 0 0 1 0 4L17 30Zm5-8 3 3 13-13-3-3Z"/><path d="M6 34h28v2H6z"/>'
);

export class PenExtension {
  /**
   * -1 until something is first drawn; `#prepare` then makes the skin and its drawable together,
   * so this one check covers both.
   */
  _penSkinId: SkinId = -1;
  #drawable: DrawableId = -1;

  constructor(private readonly runtime: Runtime) {
    runtime.on('targetWasCreated', this.#copyPen);
    runtime.on('RUNTIME_DISPOSED', this.#forget);
  }

  dispose(): void {
    const {renderer, targets} = this.runtime;
    this.runtime.off('targetWasCreated', this.#copyPen);
    this.runtime.off('RUNTIME_DISPOSED', this.#forget);
    // Only targets that still follow this very instance are released, since another handler may
    // have taken the place. Without this they would go on drawing to a layer that is gone.
    for (const target of targets) if (target.onTargetMoved === this.#follow) this._penUp(target);
    if (!renderer || this._penSkinId === -1) return;
    // The drawable shows the skin, so it goes first.
    renderer.destroyDrawable(this.#drawable, PEN_LAYER);
    renderer.destroySkin(this._penSkinId);
    this.runtime.requestRedraw();
  }

  getInfo() {
    const {command} = blocksOf('pen');
    const COLOR_PARAM = choice('colorParam', 'color');
    const legacy = {hideFromPalette: true};
    return {
      id: 'pen',
      name: message('pen.categoryName', 'Pen'),
      ...penIcons,
      blocks: [
        command('clear', 'erase all'),
        command('stamp', 'stamp'),
        command('penDown', 'pen down'),
        command('penUp', 'pen up'),
        command('setPenColorToColor', 'set pen color to [COLOR]', {COLOR: {type: ArgumentType.COLOR}}),
        command('changePenColorParamBy', 'change pen [COLOR_PARAM] by [VALUE]', {COLOR_PARAM, VALUE: number(10)}),
        command('setPenColorParamTo', 'set pen [COLOR_PARAM] to [VALUE]', {COLOR_PARAM, VALUE: number(50)}),
        command('changePenSizeBy', 'change pen size by [SIZE]', {SIZE: number(1)}),
        command('setPenSizeTo', 'set pen size to [SIZE]', {SIZE: number(1)}),
        command('printText', 'print [TEXT] at x: [X] y: [Y]', {
          TEXT: words('pen.defaultText', 'Hello!'),
          X: number(0),
          Y: number(0)
        }),
        command('drawTriangle', 'draw triangle between x: [X0] y: [Y0], x: [X1] y: [Y1] and x: [X2] y: [Y2]', {
          X0: number(0),
          Y0: number(0),
          X1: number(50),
          Y1: number(0),
          X2: number(0),
          Y2: number(50)
        }),
        command('setPenShadeToNumber', 'set pen shade to [SHADE]', {SHADE: number(1)}, legacy),
        command('changePenShadeBy', 'change pen shade by [SHADE]', {SHADE: number(1)}, legacy),
        command('setPenHueToNumber', 'set pen color to [HUE]', {HUE: number(1)}, legacy),
        command('changePenHueBy', 'change pen color by [HUE]', {HUE: number(1)}, legacy)
      ].map(block => (block.opcode === 'clear' ? block : {...block, filter: [TargetType.SPRITE]})),
      menus: {
        colorParam: menu('pen.colorMenu', {
          color: 'color',
          saturation: 'saturation',
          brightness: 'brightness',
          transparency: 'transparency'
        })
      }
    };
  }

  // Drawing

  clear(): void {
    const {renderer} = this.runtime;
    // Before the first drawing there is no layer, and erasing is no reason to create one.
    if (!renderer || this._penSkinId === -1) return;
    renderer.penClear(this._penSkinId);
    this.runtime.requestRedraw();
  }

  stamp(args: BlockArguments, util: BlockUtility): void {
    this._stamp(util.target);
  }

  _stamp(target: DrawableTarget): void {
    // `#prepare` runs before the arguments are read, so `_penSkinId` already holds the new skin
    // even on the very first call. The other drawing methods rely on this order too.
    if (target.drawableID !== null) this.#prepare()?.penStamp(this._penSkinId, target.drawableID);
  }

  penDown(args: BlockArguments, util: BlockUtility): void {
    this._penDown(util.target);
  }

  _penDown(target: DrawableTarget): void {
    const pen = this._getPenState(target);
    // The handler is set only on the change from up to down, which is why whatever sets the flag
    // elsewhere must set the handler as well.
    if (!pen.penDown) {
      pen.penDown = true;
      target.onTargetMoved = this.#follow;
    }
    // A line from the place to itself leaves a dot, even if the sprite never moves or the pen was
    // down already.
    this.#line(pen, target.x, target.y, target.x, target.y);
  }

  penUp(args: BlockArguments, util: BlockUtility): void {
    this._penUp(util.target);
  }

  _penUp(target: DrawableTarget): void {
    const pen = this._getPenState(target);
    // With the pen up the handler is not ours to clear.
    if (!pen.penDown) return;
    pen.penDown = false;
    target.onTargetMoved = null;
  }

  printText(args: BlockArguments, util: BlockUtility): void {
    this._printText(Cast.toString(args.TEXT), Cast.toNumber(args.X), Cast.toNumber(args.Y), util.target);
  }

  _printText(text: string, x: number, y: number, target: DrawableTarget): void {
    // Text takes its style from the pen as well, while the font is the same for all.
    const {penAttributes} = this._getPenState(target);
    this.#prepare()?.penText(this._penSkinId, penAttributes, TEXT_FONT, text, x, y);
  }

  drawTriangle({X0, Y0, X1, Y1, X2, Y2}: BlockArguments, util: BlockUtility): void {
    const [x0, y0, x1, y1, x2, y2] = [X0, Y0, X1, Y1, X2, Y2].map(Cast.toNumber);
    this._triangle(x0, y0, x1, y1, x2, y2, util.target);
  }

  _triangle(x0: number, y0: number, x1: number, y1: number, x2: number, y2: number, target: DrawableTarget): void {
    const {penAttributes} = this._getPenState(target);
    this.#prepare()?.penTriangle(this._penSkinId, penAttributes, x0, y0, x1, y1, x2, y2);
  }

  #line(pen: PenState, x0: number, y0: number, x1: number, y1: number): void {
    this.#prepare()?.penLine(this._penSkinId, pen.penAttributes, x0, y0, x1, y1);
  }

  /** The renderer, with a layer to draw on. */
  #prepare(): StageRenderer | null {
    const {renderer} = this.runtime;
    if (!renderer) return null;
    // Creates the layer when it is first needed, so a project that never draws has none.
    if (this._penSkinId === -1) {
      this._penSkinId = renderer.createPenSkin();
      this.#drawable = renderer.createDrawable(PEN_LAYER);
      renderer.updateDrawableSkinId(this.#drawable, this._penSkinId);
    }
    // Asked for here, before the caller draws, so that no drawing method has to remember it.
    this.runtime.requestRedraw();
    return renderer;
  }

  /** A sprite that the user drags leaves no line. */
  readonly #follow = (target: DrawableTarget, oldX: number, oldY: number, isDragged?: boolean): void => {
    // The target is at its new place already when this is called, so the line runs from the old
    // one to where it is now.
    if (!isDragged) this.#line(this._getPenState(target), oldX, oldY, target.x, target.y);
  };

  // Colour and size

  setPenColorToColor(args: BlockArguments, util: BlockUtility): void {
    this._setPenColorToColor(args.COLOR, util.target);
  }

  _setPenColorToColor(color: unknown, target: DrawableTarget): void {
    const pen = this._getPenState(target);
    const rgb = Cast.toRgbColorObject(color);
    setRgb(pen, rgb);
    // Alpha goes from 0 to 255 and counts as full if missing: 255 gives a transparency of 0, and
    // 128 about 49.8.
    pen.transparency = 100 * (1 - (rgb.a ?? 255) / 255);
    // Keeps the older shade blocks in step: full brightness becomes 50, the pure colour, and black
    // becomes 0.
    pen._shade = pen.brightness / 2;
    updateColor(pen);
  }

  changePenColorParamBy(args: BlockArguments, util: BlockUtility): void {
    this._setOrChangeColorParam(args.COLOR_PARAM, Cast.toNumber(args.VALUE), this._getPenState(util.target), true);
  }

  setPenColorParamTo(args: BlockArguments, util: BlockUtility): void {
    this._setOrChangeColorParam(args.COLOR_PARAM, Cast.toNumber(args.VALUE), this._getPenState(util.target), false);
  }

  _setOrChangeColorParam(param: string, value: number, pen: PenState, change: boolean): void {
    // The name comes from a block's input and may be any text, so it is checked before it is used
    // as a key to write to the state.
    if (!['color', 'saturation', 'brightness', 'transparency'].includes(param)) return;
    const name = param as ColorParam;
    const wanted = value + (change ? pen[name] : 0);
    // No colour lies at an infinite place on the wheel.
    if (name === 'color' && !Number.isFinite(wanted)) return;
    // Only the hue goes round; the other parts stop at 0 and 100, even when the value is infinite.
    pen[name] = name === 'color' ? wrapClamp(wanted, 0, 100) : clamp(wanted, 0, 100);
    updateColor(pen);
  }

  changePenSizeBy(args: BlockArguments, util: BlockUtility): void {
    this._changePenSizeBy(Cast.toNumber(args.SIZE), util.target);
  }

  _changePenSizeBy(change: number, target: DrawableTarget): void {
    // Adding to the diameter and setting it again applies the same limits to both blocks.
    this._setPenSizeTo(this._getPenState(target).penAttributes.diameter + change, target);
  }

  setPenSizeTo(args: BlockArguments, util: BlockUtility): void {
    this._setPenSizeTo(Cast.toNumber(args.SIZE), util.target);
  }

  _setPenSizeTo(size: number, target: DrawableTarget): void {
    const {min, max} = SIZE_RANGE[this.runtime.runtimeOptions.miscLimits ? 'limited' : 'free'];
    this._getPenState(target).penAttributes.diameter = clamp(size, min, max);
  }

  // Hue and shade of older projects

  setPenHueToNumber(args: BlockArguments, util: BlockUtility): void {
    this._setPenHueToNumber(Cast.toNumber(args.HUE), util.target);
  }

  changePenHueBy(args: BlockArguments, util: BlockUtility): void {
    this._changePenHueBy(Cast.toNumber(args.HUE), util.target);
  }

  /** Hues went from 0 to 200. */
  _setPenHueToNumber(hue: number, target: DrawableTarget): void {
    const pen = this._getPenState(target);
    // Half of the old scale fits the new one: 200 becomes 100, and 100 becomes 50, the opposite
    // side of the wheel.
    this._setOrChangeColorParam('color', hue / 2, pen, false);
    // Setting a hue makes the pen opaque again, whereas changing the hue keeps its transparency.
    this._setOrChangeColorParam('transparency', 0, pen, false);
    // Must come after the hue is set, since the shade is mixed from it. It also replaces the
    // saturation and brightness that were there.
    applyShade(pen);
  }

  _changePenHueBy(change: number, target: DrawableTarget): void {
    const pen = this._getPenState(target);
    this._setOrChangeColorParam('color', change / 2, pen, true);
    applyShade(pen);
  }

  setPenShadeToNumber(args: BlockArguments, util: BlockUtility): void {
    this._setPenShadeToNumber(Cast.toNumber(args.SHADE), util.target);
  }

  changePenShadeBy(args: BlockArguments, util: BlockUtility): void {
    this._changePenShadeBy(Cast.toNumber(args.SHADE), util.target);
  }

  _setPenShadeToNumber(shade: number, target: DrawableTarget): void {
    const pen = this._getPenState(target);
    // Shades repeat every 200, and the second remainder brings negative ones into range: -10
    // becomes 190, which `applyShade` treats like 10. An infinite value keeps the old shade.
    if (Number.isFinite(shade)) pen._shade = ((shade % 200) + 200) % 200;
    applyShade(pen);
  }

  _changePenShadeBy(change: number, target: DrawableTarget): void {
    this._setPenShadeToNumber(this._getPenState(target)._shade + change, target);
  }

  // State

  _getPenState(target: DrawableTarget): PenState {
    const present = target.getCustomState(STATE_KEY);
    // Hands out the stored object itself, so callers change the pen by writing to it and need not
    // store it again.
    if (present) return present;
    const pen: PenState = {
      penDown: false,
      color: 66.66,
      saturation: 100,
      brightness: 100,
      transparency: 0,
      _shade: 50,
      penAttributes: {color: [0, 0, 1, 1], diameter: 1}
    };
    // Replaces the colour written above by the one that follows from the four parts, so that both
    // agree from the start.
    updateColor(pen);
    target.setCustomState(STATE_KEY, pen);
    return pen;
  }

  readonly #copyPen = (created: DrawableTarget, source?: DrawableTarget): void => {
    const pen: PenState | undefined = source?.getCustomState(STATE_KEY);
    if (!pen) return;
    // A deep copy, because `penAttributes` is an object of its own; with a shallow one the clone
    // and its source would share size and colour.
    created.setCustomState(STATE_KEY, structuredClone(pen));
    // The copied flag already says that the pen is down, so `_penDown` would not set the handler
    // on the clone later.
    if (pen.penDown) created.onTargetMoved = this.#follow;
  };

  /**
   * Erases the drawing but keeps the layer, which only `dispose` destroys.
   */
  readonly #forget = (): void => this.clear();
}

function updateColor(pen: PenState): void {
  // The conversion takes degrees and parts of 1: the default colour of 66.66 is a hue of about 240
  // degrees, blue.
  const {r, g, b} = ColorConversion.hsvToRgb({h: pen.color * 3.6, s: pen.saturation / 100, v: pen.brightness / 100});
  pen.penAttributes.color = [r / 255, g / 255, b / 255, 1 - pen.transparency / 100];
}

/**
 * Writes hue, saturation and brightness only. The caller has to run `updateColor` afterwards, and
 * transparency and `_shade` stay as they are.
 */
function setRgb(pen: PenState, rgb: {r: number; g: number; b: number}): void {
  const {h, s, v} = ColorConversion.rgbToHsv(rgb);
  Object.assign(pen, {color: h / 3.6, saturation: s * 100, brightness: v * 100});
}

/** From black over the pure colour to white, and back beyond 100. */
function applyShade(pen: PenState): void {
  // The hue at full strength, whatever saturation and brightness the pen has now, so that applying
  // a shade repeatedly does not darken or fade it further.
  const pure = ColorConversion.hsvToRgb({h: pen.color * 3.6, s: 1, v: 1});
  // Beyond 100 the way leads back: 150 is the same as 50, the pure colour, and 190 the same as 10.
  const shade = pen._shade > 100 ? 200 - pen._shade : pen._shade;
  // The fraction starts at 10/60 for shade 0 and reaches 59/60 at 49; in the upper half it goes
  // from 0 at 50 to 50/60 at 100. Neither end is therefore quite black or quite white.
  setRgb(
    pen,
    shade < 50
      ? ColorConversion.mixRgb(ColorConversion.RGB_BLACK, pure, (10 + shade) / 60)
      : ColorConversion.mixRgb(pure, ColorConversion.RGB_WHITE, (shade - 50) / 60)
  );
  updateColor(pen);
}
