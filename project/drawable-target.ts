/*
 * Holds the state of one instance on the stage and mirrors it to a drawable in the renderer. A
 * typical setter checks whether it may act, stores the value, passes it to the drawable if there
 * is one, reports the visual change and asks the runtime for a targets update. Without a drawable
 * the fields still change. Costumes, sounds and blocks belong to the sprite and are shared by its
 * instances, so an edit to them has to keep the other instances right. Code that writes fields
 * directly, as copying does, must call `updateAllDrawableProperties` afterwards.
 */
import {Cast} from '../common/cast';
import {vmLog} from '../common/logger';
import {unusedName} from '../common/names';
import {clamp, isNumber, wrapClamp} from '../common/numbers';
import type {Bounds, DrawableId, EffectName, StageRenderer} from '../platform/renderer';
import {
  BACKGROUND_LAYER,
  SPRITE_LAYER,
  type CostumeRecord,
  type EffectValues,
  type RotationStyle,
  type SoundRecord,
  type VideoState
} from './records';
import type {RuntimeInterface} from './runtime-interface';
import type {Sprite} from './sprite';
import {Target} from './target';

/**
 * A change request: fields that are absent stay as they are. `force` is no state of the target but
 * is handed on to `setXY`.
 */
export interface SpriteInfo {
  x?: number;
  y?: number;
  force?: boolean;
  direction?: number;
  draggable?: boolean;
  rotationStyle?: string;
  visible?: boolean;
  size?: number;
}
export type Rgb = readonly [r: number, g: number, b: number];

const effectNames = ['color', 'fisheye', 'whirl', 'pixelate', 'mosaic', 'brightness', 'ghost'] as const;
const infoFields = ['x', 'y', 'direction', 'draggable', 'rotationStyle', 'visible', 'size'] as const;
/** In stage units: what a costume's smaller side may shrink to. */
const SMALLEST_SIDE = 5;
/** Times the stage's size. */
const LARGEST_SIZE = 1.5;
/** Handed to the renderer, which copies what it keeps: moving a sprite makes no garbage. */
const place: [number, number] = [0, 0];
/**
 * Percent, x before y; a negative x mirrors the costume. It is refilled before each use, so
 * nothing may rely on its content between calls.
 */
const scale: [number, number] = [100, 100];

/** The stage, or one instance of a sprite: an original or a clone. */
export class DrawableTarget extends Target {
  static readonly ROTATION_STYLE_ALL_AROUND = 'all around';
  static readonly ROTATION_STYLE_LEFT_RIGHT = 'left-right';
  static readonly ROTATION_STYLE_NONE = "don't rotate";
  static readonly VIDEO_STATE = {OFF: 'off', ON: 'on', ON_FLIPPED: 'on-flipped'} as const;

  renderer: StageRenderer | null;
  drawableID: DrawableId | null = null;
  /** By the user, on the stage. */
  dragging = false;
  /**
   * The keys also serve as the list of names that `setEffect` accepts.
   */
  effects: EffectValues = {color: 0, fisheye: 0, whirl: 0, pixelate: 0, mosaic: 0, brightness: 0, ghost: 0};
  isOriginal = true;
  isStage = false;
  x = 0;
  y = 0;
  direction = 90;
  draggable = false;
  visible = true;
  size = 100;
  currentCostume = 0;
  currentSound = 0;
  rotationStyle: RotationStyle = DrawableTarget.ROTATION_STYLE_ALL_AROUND;
  volume = 100;
  tempo = 60;
  videoTransparency = 50;
  videoState: VideoState = DrawableTarget.VIDEO_STATE.ON;
  textToSpeechLanguage: string | null = null;
  /**
   * Called after a move with the position before it; the new one is already in `x` and `y`.
   */
  onTargetMoved: ((target: DrawableTarget, oldX: number, oldY: number, force?: boolean) => void) | null = null;
  onTargetVisualChange: ((target: DrawableTarget) => void) | null = null;
  interpolationData: any = null;
  /** Written by the sound blocks. */
  declare soundEffects?: {pitch: number; pan: number};
  /** Where the target stood in the pane and in the drawing order of the file that it came from. */
  declare targetPaneOrder?: number;
  declare layerOrder?: number;
  #player: {playSound(soundId: string): Promise<void>} | null = null;

  constructor(
    public sprite: Sprite,
    runtime: RuntimeInterface
  ) {
    // The block container is the sprite's own, so all its instances run and edit the same blocks.
    super(runtime, sprite.blocks);
    this.renderer = runtime.renderer;
  }

  /**
   * Call it once `isOriginal` is right, because that decides whether the clone hats start.
   * `makeClone` therefore clears the flag first.
   */
  initDrawable(layerGroup: string): void {
    if (this.renderer) this.drawableID = this.renderer.createDrawable(layerGroup);
    this.sprite.invalidateTouchingCandidates();
    if (!this.isOriginal) this.runtime.startHats('control_start_as_clone', null, this);
  }

  /** Sound needs no preparation; extensions still call this. */
  initAudio(): void {}

  /** The way to play sounds before sprites had a sound bank. */
  get audioPlayer(): {playSound(soundId: string): Promise<void>} {
    // The object is kept, so the deprecation warnings appear once per instance and not at each
    // sound. Without a sound bank the caller still gets a promise, already resolved.
    if (!this.#player) {
      vmLog.warn('get audioPlayer deprecated, please update to use .sprite.soundBank methods');
      vmLog.warn(new Error('stack for debug'));
      this.#player = {playSound: soundId => this.sprite.soundBank?.playSound(this, soundId) ?? Promise.resolve()};
    }
    return this.#player;
  }

  emitVisualChange(): void {
    this.onTargetVisualChange?.(this);
  }

  /**
   * A hidden instance changes nothing on screen, so its changes cause neither an event nor a
   * redraw.
   */
  private noteVisualChange(): void {
    if (!this.visible) return;
    this.emitVisualChange();
    this.runtime.requestRedraw();
  }

  // Motion

  setXY(x: number, y: number, force?: boolean): void {
    // While the user drags, scripts cannot move the target; the drag itself gets through with
    // `force`. Force also lets a move to the same place run in full, with its callback and update.
    // The stage does not move even then.
    if (this.isStage || (this.dragging && !force) || (x === this.x && y === this.y && !force)) return;
    const oldX = this.x;
    const oldY = this.y;
    if (this.renderer && this.drawableID !== null) {
      place[0] = x;
      place[1] = y;
      // The fence may answer with another position than the one asked for. The fields take the
      // answer, so that they agree with what is drawn.
      const position = this.runtime.runtimeOptions.fencing
        ? this.renderer.getFencedPositionOfDrawable(this.drawableID, place)
        : place;
      this.x = position[0];
      this.y = position[1];
      this.renderer.updateDrawablePosition(this.drawableID, position);
      this.noteVisualChange();
    } else {
      this.x = x;
      this.y = y;
    }
    this.onTargetMoved?.(this, oldX, oldY, force);
    this.runtime.requestTargetsUpdate(this);
  }

  setDirection(degrees: number): void {
    if (this.isStage || !Number.isFinite(degrees)) return;
    // Wraps into the range above -180 up to 180: 270 becomes -90, and -180 becomes 180.
    // `drawDirectionAndScale` relies on this when it takes a negative direction for facing left.
    this.direction = wrapClamp(degrees, -179, 180);
    this.drawDirectionAndScale();
    this.runtime.requestTargetsUpdate(this);
  }

  /** Brings direction, size and rotation style to the drawable. */
  private drawDirectionAndScale(): void {
    if (!this.renderer || this.drawableID === null) return;
    const {direction, size, rotationStyle} = this;
    // In left-right style the costume is mirrored instead of turned: direction -90 at size 50
    // gives the scale [-50, 50] with a shown direction of 90. Directions 0 and 180 are not
    // negative and so stay unmirrored.
    scale[0] = rotationStyle === DrawableTarget.ROTATION_STYLE_LEFT_RIGHT && direction < 0 ? -size : size;
    scale[1] = size;
    const shown = rotationStyle === DrawableTarget.ROTATION_STYLE_ALL_AROUND ? direction : 90;
    this.renderer.updateDrawableDirectionScale(this.drawableID, shown, scale);
    this.noteVisualChange();
  }

  setRotationStyle(style: string): void {
    // An unknown style leaves the present one in place; the redraw and the update below happen all
    // the same.
    if (
      style === DrawableTarget.ROTATION_STYLE_ALL_AROUND ||
      style === DrawableTarget.ROTATION_STYLE_LEFT_RIGHT ||
      style === DrawableTarget.ROTATION_STYLE_NONE
    )
      this.rotationStyle = style;
    this.drawDirectionAndScale();
    this.runtime.requestTargetsUpdate(this);
  }

  setDraggable(draggable: boolean): void {
    if (this.isStage || this.draggable === Boolean(draggable)) return;
    this.draggable = Boolean(draggable);
    this.runtime.requestTargetsUpdate(this);
  }

  /** The nearest position at which the whole instance is inside the fence; nothing without a renderer. */
  keepInFence(newX: number, newY: number, fence?: Bounds): [x: number, y: number] | undefined {
    // Only computes and moves nothing. The present bounds are shifted by the intended move and the
    // overhang is taken back: with a left bound of -20 at x 0 and a fence at -240, a wish for x
    // -230 puts the left side at -250, so the answer is -220.
    const bounds = this.getBounds();
    if (!bounds) return undefined;
    const {left, right, top, bottom} = fence ?? this.stageBounds();
    const movedX = newX - this.x;
    const movedY = newY - this.y;
    let x = newX;
    let y = newY;
    if (bounds.left + movedX < left) x += left - (bounds.left + movedX);
    if (bounds.right + movedX > right) x += right - (bounds.right + movedX);
    if (bounds.top + movedY > top) y += top - (bounds.top + movedY);
    if (bounds.bottom + movedY < bottom) y += bottom - (bounds.bottom + movedY);
    return [x, y];
  }

  private stageBounds(): Bounds {
    const {stageWidth, stageHeight} = this.runtime;
    // The origin is the middle of the stage and y grows upwards: 480 by 360 gives -240 to 240
    // across and 180 down to -180.
    return {left: -stageWidth / 2, right: stageWidth / 2, top: stageHeight / 2, bottom: -stageHeight / 2};
  }

  // Looks

  setVisible(visible: boolean): void {
    if (this.isStage || this.visible === Boolean(visible)) return;
    this.visible = Boolean(visible);
    if (this.renderer && this.drawableID !== null) {
      this.renderer.updateDrawableVisible(this.drawableID, this.visible);
      this.noteVisualChange();
    }
    this.runtime.requestTargetsUpdate(this);
  }

  setSize(percent: number): void {
    if (this.isStage) return;
    // The limits depend on the size of the costume's skin, which only the renderer knows. Without
    // a drawable the size is therefore stored as given.
    if (this.renderer && this.drawableID !== null) {
      this.size = this.limitSize(percent);
      this.drawDirectionAndScale();
    } else {
      this.size = percent;
    }
    this.runtime.requestTargetsUpdate(this);
  }

  private limitSize(percent: number): number {
    const {fencing} = this.runtime.runtimeOptions;
    // Without fencing there is no upper limit; only negative sizes are cut to 0.
    if (!fencing) return Math.max(0, percent);
    const [width, height] = this.renderer!.getCurrentSkinSize(this.drawableID!);
    const {stageWidth, stageHeight} = this.runtime;
    // For a costume of 100 by 50 the shorter side decides: 5 / 50 gives 0.1, so 10 percent is the
    // least. The cap at 1 lets a costume with a side under 5 still be shown at 100 percent, though
    // not smaller.
    const least = Math.min(1, Math.max(SMALLEST_SIDE / width, SMALLEST_SIDE / height));
    // The tighter of both sides counts. On a stage of 480 by 360, a costume of 100 by 50 gets
    // min(720 / 100, 540 / 50) = 7.2, so a request for 1000 percent ends at 720.
    const most = Math.min((LARGEST_SIZE * stageWidth) / width, (LARGEST_SIZE * stageHeight) / height);
    return clamp(percent / 100, least, most) * 100;
  }

  setEffect(name: string, value: number): void {
    // Names that are no effect are ignored, inherited ones such as 'toString' included. An equal
    // value returns early and spares the renderer a call and the stage a redraw.
    if (!Object.hasOwn(this.effects, name) || this.effects[name as EffectName] === value) return;
    this.effects[name as EffectName] = value;
    if (!this.renderer || this.drawableID === null) return;
    this.renderer.updateDrawableEffect(this.drawableID, name as EffectName, value);
    this.noteVisualChange();
  }

  clearEffects(): void {
    // The fields are reset first and in any case, so that a target without a drawable is cleared
    // as well.
    for (const name of effectNames) this.effects[name] = 0;
    if (!this.renderer || this.drawableID === null) return;
    for (const name of effectNames) this.renderer.updateDrawableEffect(this.drawableID, name, 0);
    this.noteVisualChange();
  }

  /** Indexes wrap around in both directions. */
  setCostume(index: number): void {
    const count = this.getCostumes().length;
    if (count > 0) {
      const whole = Math.round(index);
      // With four costumes, -1 selects the last and 4 the first. NaN and the infinities cannot be
      // wrapped and select the first. Without costumes the index stays untouched.
      this.currentCostume = Number.isFinite(whole) ? wrapClamp(whole, 0, count - 1) : 0;
      if (this.renderer && this.drawableID !== null) {
        this.drawCostume();
        this.noteVisualChange();
      }
    }
    this.runtime.requestTargetsUpdate(this);
  }

  private drawCostume(): void {
    const skin = this.getCurrentCostume()?.skinId;
    // A costume may have no skin yet; the drawable then keeps the one it has. Callers have already
    // made sure of the renderer and the drawable.
    if (typeof skin === 'number' && skin >= 0) this.renderer!.updateDrawableSkinId(this.drawableID!, skin);
  }

  /**
   * Sends the whole state at once, for fields that were written without their setters. Values go
   * out as stored: neither the fence nor the size limits are applied here.
   */
  updateAllDrawableProperties(): void {
    if (this.renderer && this.drawableID !== null) {
      place[0] = this.x;
      place[1] = this.y;
      this.renderer.updateDrawablePosition(this.drawableID, place);
      this.drawDirectionAndScale();
      this.renderer.updateDrawableVisible(this.drawableID, this.visible);
      this.drawCostume();
      for (const name of effectNames) this.renderer.updateDrawableEffect(this.drawableID, name, this.effects[name]);
      this.noteVisualChange();
    }
    this.runtime.requestTargetsUpdate(this);
  }

  // Costumes and sounds, shared by all instances

  addCostume(costume: CostumeRecord, index?: number): void {
    // The type check lets index 0 count as a position, where a test for truth would append the
    // costume.
    this.sprite.addCostumeAt(costume, isNumber(index) ? index : this.sprite.costumes.length);
  }

  renameCostume(index: number, name: string): void {
    const costume = this.sprite.costumes[index];
    if (!costume) return;
    const oldName = costume.name;
    // Its own present name is left out of the comparison; otherwise a rename to the same name
    // would count as a clash.
    costume.name = unusedName(
      name,
      this.sprite.costumes.filter(other => other !== costume).map(other => other.name)
    );
    // The old name goes on leading to this costume until `onStopAll` clears the map.
    this.sprite.formerCostumes.set(oldName, costume);
    // The name was changed in the record itself, so the sprite's lookup by name has to be told.
    this.sprite.invalidateCostumeIndexByName();
    if (this.isStage) {
      // Blocks of any sprite can name a backdrop, so all targets are searched. Originals are
      // enough, as clones share their blocks.
      for (const target of this.runtime.targets)
        if (target.isOriginal) target.blocks.updateAssetName(oldName, costume.name, 'backdrop');
    } else {
      this.blocks.updateAssetName(oldName, costume.name, 'costume');
    }
  }

  deleteCostume(index: number): CostumeRecord | null {
    const count = this.sprite.costumes.length;
    // The last remaining costume cannot be deleted. The positive range check, negated, also turns
    // away NaN.
    if (count === 1 || !(index >= 0 && index < count)) return null;
    const deleted = this.sprite.deleteCostumeAt(index)!;
    for (const instance of this.instances()) {
      const {currentCostume} = instance;
      // Keeps each instance on its costume where that still exists. With three costumes and the
      // third worn, deleting the first moves index 2 to 1. Deleting the worn one leaves the index,
      // which now means the next costume, unless it was the last; then the one before is taken.
      const moves = index < currentCostume || (index === currentCostume && index === count - 1);
      // Called even when the index stays, because another costume may now stand there and has to
      // be drawn.
      instance.setCostume(moves ? currentCostume - 1 : currentCostume);
    }
    return deleted;
  }

  /** Itself, the original and all clones: they share costumes, and each wears one. */
  private instances(): Set<DrawableTarget> {
    // The set removes the double when this instance is in `clones` too.
    return new Set([this, ...this.sprite.clones]);
  }

  addSound(sound: SoundRecord, index?: number): void {
    const {sounds} = this.sprite;
    // Writes the free name into the record that was passed in, so the caller's object changes.
    sound.name = unusedName(
      sound.name,
      sounds.map(other => other.name)
    );
    sounds.splice(isNumber(index) ? index : sounds.length, 0, sound);
  }

  renameSound(index: number, name: string): void {
    const sound = this.sprite.sounds[index];
    if (!sound) return;
    const oldName = sound.name;
    sound.name = unusedName(
      name,
      this.sprite.sounds.filter(other => other !== sound).map(other => other.name)
    );
    this.sprite.formerSounds.set(oldName, sound);
    // Only this target's blocks are updated; unlike backdrops, sounds are not looked for in other
    // targets.
    this.blocks.updateAssetName(oldName, sound.name, 'sound');
  }

  deleteSound(index: number): SoundRecord | null {
    if (!(index >= 0 && index < this.sprite.sounds.length)) return null;
    const [deleted] = this.sprite.sounds.splice(index, 1);
    this.runtime.requestTargetsUpdate(this);
    return deleted;
  }

  /** Notes which sound the user picked, for the editor. */
  setSound(index: number): void {
    this.currentSound = index;
  }

  getCostumeIndexByName(name: string): number {
    return this.sprite.getCostumeIndexByName(name);
  }

  getCurrentCostume(): CostumeRecord {
    return this.sprite.costumes[this.currentCostume];
  }

  getCostumes(): CostumeRecord[] {
    return this.sprite.costumes;
  }

  getSounds(): SoundRecord[] {
    return this.sprite.sounds;
  }

  reorderCostume(from: number, to: number): boolean {
    const last = this.sprite.costumes.length - 1;
    const source = clamp(from, 0, last);
    const goal = clamp(to, 0, last);
    if (source === goal) return false;
    // Remembers what each instance wears by record, since the move shifts the indexes.
    const shown = Array.from(this.instances(), instance => [instance, instance.getCurrentCostume()] as const);
    // The goal counts in the list after the removal: moving the first of [a, b, c] to 2 gives [b,
    // c, a].
    this.addCostume(this.sprite.deleteCostumeAt(source)!, goal);
    // Sets the field directly: an instance wears the same costume as before under a new index, so
    // nothing has to be drawn.
    for (const [instance, costume] of shown) instance.currentCostume = this.sprite.costumes.indexOf(costume);
    return true;
  }

  reorderSound(from: number, to: number): boolean {
    const last = this.sprite.sounds.length - 1;
    const source = clamp(from, 0, last);
    const goal = clamp(to, 0, last);
    if (source === goal) return false;
    // The sound is taken out before it is added, so `addSound` does not see its name as taken by
    // itself.
    this.addSound(this.deleteSound(source)!, goal);
    return true;
  }

  // Touching

  getName(): string {
    return this.sprite.name;
  }

  isSprite(): boolean {
    return !this.isStage && this.isOriginal;
  }

  getBounds(): Bounds | null {
    return this.renderer && this.drawableID !== null ? this.renderer.getBounds(this.drawableID) : null;
  }

  /** Around the whole costume: known at once, where `getBounds` may have to draw it first. */
  getOuterBounds(): Bounds | null {
    return this.renderer && this.drawableID !== null ? this.renderer.getOuterBounds(this.drawableID) : null;
  }

  getBoundsForBubble(): Bounds | null {
    return this.renderer && this.drawableID !== null ? this.renderer.getBoundsForBubble(this.drawableID) : null;
  }

  isTouchingObject(name: string): boolean {
    // These two names are tested before sprites are looked up, so a sprite called '_edge_' or
    // '_mouse_' cannot be found here.
    if (name === '_edge_') return this.isTouchingEdge();
    if (name !== '_mouse_') return this.isTouchingSprite(name);
    const {mouse} = this.runtime.ioDevices;
    return mouse ? this.isTouchingPoint(mouse.getClientX(), mouse.getClientY()) : false;
  }

  /**
   * Takes client coordinates, as the mouse device gives them, and not stage units.
   */
  isTouchingPoint(clientX: number, clientY: number): boolean {
    return this.renderer && this.drawableID !== null
      ? this.renderer.drawableTouching(this.drawableID, clientX, clientY)
      : false;
  }

  isTouchingEdge(): boolean {
    const bounds = this.getBounds();
    if (!bounds) return false;
    const halfWidth = this.runtime.stageWidth / 2;
    const halfHeight = this.runtime.stageHeight / 2;
    // The comparisons are strict: with a half width of 240, a right bound of exactly 240 does not
    // touch and 240.5 does.
    return (
      bounds.left < -halfWidth || bounds.right > halfWidth || bounds.top > halfHeight || bounds.bottom < -halfHeight
    );
  }

  isTouchingSprite(name: string): boolean {
    const other = this.runtime.getSpriteTargetByName(Cast.toString(name));
    if (!other || !this.renderer || this.drawableID === null) return false;
    // The candidates come from the other sprite and not from the single target that was found.
    // `initDrawable`, `startDrag` and `stopDrag` invalidate that list for their own sprite.
    return this.renderer.isTouchingDrawables(this.drawableID, other.sprite.getTouchingCandidates());
  }

  isTouchingColor(color: Rgb): boolean {
    return this.renderer && this.drawableID !== null ? this.renderer.isTouchingColor(this.drawableID, color) : false;
  }

  /** Whether the instance's pixels of the colour `mask` touch `color`. */
  colorIsTouchingColor(color: Rgb, mask: Rgb): boolean {
    return this.renderer && this.drawableID !== null
      ? this.renderer.isTouchingColor(this.drawableID, color, mask)
      : false;
  }

  // Layers: the drawing order and the order in which scripts start move together

  getLayerOrder(): number | null {
    return this.renderer && this.drawableID !== null ? this.renderer.getDrawableOrder(this.drawableID) : null;
  }

  goToFront(): void {
    // Infinity asks for the extreme place without knowing how many layers there are. The script
    // order is changed separately, so it moves even without a renderer.
    this.setLayer(Infinity, false);
    this.runtime.setExecutablePosition(this, Infinity);
  }

  goToBack(): void {
    this.setLayer(-Infinity, false);
    this.runtime.setExecutablePosition(this, -Infinity);
  }

  goForwardLayers(count: number): void {
    this.setLayer(count, true);
    this.runtime.moveExecutable(this, count);
  }

  goBackwardLayers(count: number): void {
    this.setLayer(-count, true);
    this.runtime.moveExecutable(this, -count);
  }

  goBehindOther(other: DrawableTarget): void {
    if (this.renderer && other.drawableID !== null) {
      // A relative move by 0 leaves the other drawable where it is and serves to read its order,
      // which is then the absolute goal for this one.
      this.setLayer(this.renderer.setDrawableOrder(other.drawableID, 0, SPRITE_LAYER, true), false);
    }
    this.runtime.setExecutablePosition(this, this.runtime.executableTargets.indexOf(other));
  }

  private setLayer(order: number, relative: boolean): void {
    if (this.renderer && this.drawableID !== null)
      this.renderer.setDrawableOrder(this.drawableID, order, SPRITE_LAYER, relative);
  }

  // Copies

  /** Null for the stage and at the limit of clones. The caller adds the clone to the runtime. */
  makeClone(): DrawableTarget | null {
    if (this.isStage || !this.runtime.clonesAvailable()) return null;
    // Paired with the -1 in `dispose`, which every instance that is not an original gives back.
    this.runtime.changeCloneCounter(1);
    const clone = this.sprite.createClone();
    clone.isOriginal = false;
    this.copyLookTo(clone);
    clone.variables = this.duplicateVariables();
    // A copy of its own, so that values set later on one instance do not appear on the other.
    clone._edgeActivatedHatValues = {...this._edgeActivatedHatValues};
    // The drawable has to exist before the next line, which would otherwise have nothing to bring
    // the copied look to.
    clone.initDrawable(SPRITE_LAYER);
    clone.updateAllDrawableProperties();
    return clone;
  }

  private copyLookTo(copy: DrawableTarget): void {
    copy.x = this.x;
    copy.y = this.y;
    copy.direction = this.direction;
    copy.draggable = this.draggable;
    copy.visible = this.visible;
    copy.size = this.size;
    copy.currentCostume = this.currentCostume;
    copy.rotationStyle = this.rotationStyle;
    // `setEffect` writes into this object, so a shared one would give both instances the same
    // effects.
    copy.effects = {...this.effects};
  }

  /** The original of a new sprite that equals this one, somewhere near the middle of the stage. */
  async duplicate(): Promise<DrawableTarget> {
    // Read before the wait, while they still describe the blocks about to be copied. Old and new
    // ids are later paired by position, which needs the copy to list its blocks in the same order.
    const oldIds = Object.keys(this.blocks._blocks);
    const {currentCostume} = this;
    const sprite = await this.sprite.duplicate();
    const newIds = Object.keys(sprite.blocks._blocks);
    const copy = sprite.createClone();
    this.copyLookTo(copy);
    // The costumes may have changed since they were copied.
    copy.currentCostume = currentCostume;
    // Gives x from -100 to 100 and, below, y from -75 to 75: a random 0.75 becomes 50 and 37.5.
    copy.x = (400 * (Math.random() - 0.5)) / 2;
    copy.y = (300 * (Math.random() - 0.5)) / 2;
    copy.variables = this.duplicateVariables(sprite.blocks);
    this.copyNotesTo(copy, new Map(oldIds.map((id, i) => [id, newIds[i]])));
    copy.updateAllDrawableProperties();
    return copy;
  }

  /** Comments and frames name blocks, which have other ids in the copy. */
  private copyNotesTo(copy: DrawableTarget, newIds: ReadonlyMap<string, string>): void {
    for (const {blockId, text, x, y, width, height, minimized} of Object.values(this.comments)) {
      // The null asks for a new id. A free comment has a null `blockId`, which passes through
      // without a lookup.
      copy.createComment(null, blockId && newIds.get(blockId), text, x, y, width, height, minimized);
    }
    // A block without a counterpart in the copy yields an empty list, which `flatMap` drops: with
    // only a mapped to p, [a, b] becomes [p].
    for (const {title, x, y, width, height, collapsed, blocks} of Object.values(this.frames)) {
      copy.createFrame(
        null,
        title,
        x,
        y,
        width,
        height,
        collapsed,
        blocks.flatMap(id => newIds.get(id) ?? [])
      );
    }
  }

  // The editor and the player

  onGreenFlag(): void {
    this.clearEffects();
  }

  onStopAll(): void {
    this.clearEffects();
    // Old names are of use only to scripts still running with them, and those have been stopped.
    this.sprite.formerCostumes.clear();
    this.sprite.formerSounds.clear();
  }

  /** Applies what the user changed in the sprite pane or by dragging on the stage. */
  postSpriteInfo(info: SpriteInfo): void {
    const before = infoFields.map(field => this[field]);
    // Tests for presence and not for truth, so that 0 and false count as values. A lone x keeps
    // the present y.
    if ('x' in info || 'y' in info) this.setXY(info.x ?? this.x, info.y ?? this.y, info.force);
    if ('direction' in info) this.setDirection(info.direction!);
    if ('draggable' in info) this.setDraggable(info.draggable!);
    if ('rotationStyle' in info) this.setRotationStyle(info.rotationStyle!);
    if ('visible' in info) this.setVisible(info.visible!);
    if ('size' in info) this.setSize(info.size!);
    // Compares the fields after the setters have limited or refused the wishes. The event thus
    // carries what really holds, such as -90 for a requested 270, and is left out when nothing
    // changed.
    const changed = infoFields.filter((field, i) => this[field] !== before[i]);
    if (!changed.length) return;
    this.runtime.emit('SPRITE_INFO_CHANGED', this, Object.fromEntries(changed.map(field => [field, this[field]])));
  }

  startDrag(): void {
    // From here on `setXY` ignores moves without `force`, until `stopDrag`.
    this.dragging = true;
    this.sprite.invalidateTouchingCandidates();
  }

  stopDrag(): void {
    this.dragging = false;
    this.sprite.invalidateTouchingCandidates();
  }

  /** What the editor shows of this instance. Lists and maps are the live ones. */
  toJSON(): Record<string, any> {
    // Effects, the drag state, the selected sound and the layer are not part of the result.
    const costumes = this.getCostumes();
    return {
      id: this.id,
      name: this.getName(),
      isStage: this.isStage,
      x: this.x,
      y: this.y,
      size: this.size,
      direction: this.direction,
      draggable: this.draggable,
      currentCostume: this.currentCostume,
      costume: this.getCurrentCostume(),
      costumeCount: costumes.length,
      visible: this.visible,
      rotationStyle: this.rotationStyle,
      comments: this.comments,
      frames: this.frames,
      blocks: this.blocks._blocks,
      variables: this.variables,
      costumes,
      sounds: this.getSounds(),
      textToSpeechLanguage: this.textToSpeechLanguage,
      tempo: this.tempo,
      volume: this.volume,
      videoTransparency: this.videoTransparency,
      videoState: this.videoState
    };
  }

  override dispose(): void {
    if (!this.isOriginal) this.runtime.changeCloneCounter(-1);
    this.runtime.stopForTarget(this);
    this.runtime.removeExecutable(this);
    // Has to come before the check of `clones` below, which would otherwise still count this
    // instance.
    this.sprite.removeClone(this);
    if (this.renderer && this.drawableID !== null) {
      this.renderer.destroyDrawable(this.drawableID, this.isStage ? BACKGROUND_LAYER : SPRITE_LAYER);
      // Setters and tests called later then take the path without a drawable instead of using a
      // destroyed id.
      this.drawableID = null;
      this.noteVisualChange();
    }
    // The sprite goes with its last instance; as long as one is left, it still needs the shared
    // costumes and sounds.
    if (!this.sprite.clones.length) this.sprite.dispose();
    super.dispose();
  }
}
