/*
 * Shows speech, switches costumes and backdrops, and changes effects, size and layers. Speech
 * takes a detour: the blocks emit a runtime event, the constructor's listener picks it up and
 * hands it to the speech bubbles, so other code can emit the same event. Costumes and backdrops
 * meet in `switchTo`, which turns a request into an index. Costume indexes count from 0 inside and
 * from 1 in what scripts see. A backdrop switch also starts the hats that listen for it.
 */
import {Cast} from '../../common/cast';
import {clamp} from '../../common/numbers';
import type {DrawableTarget} from '../../project/drawable-target';
import type {EffectValues} from '../../project/records';
import type {BlockUtility} from '../engine/block-utility';
import type {Runtime} from '../engine/runtime';
import type {Thread} from '../engine/thread';
import type {BlockArguments, BlockFunction, BlockPackage, MonitoredBlock} from './block-package';
import {SpeechBubbles, type BubbleState, type BubbleType} from './speech-bubbles';
import {startAndWait} from './started-scripts';

/**
 * For blocks that are accepted but have no effect, so a script containing them runs on past them.
 */
const nothing = (): void => {};

export class LooksBlocks implements BlockPackage {
  static readonly SAY_BUBBLE_LIMIT = 330;
  /** The runtime event that changes a bubble: target, "say" or "think", text. */
  static readonly SAY_OR_THINK = 'SAY';
  static readonly EFFECT_GHOST_LIMIT = {min: 0, max: 100};
  static readonly EFFECT_BRIGHTNESS_LIMIT = {min: -100, max: 100};

  readonly #bubbles: SpeechBubbles;

  constructor(private readonly runtime: Runtime) {
    // The formatter is passed without its instance. That works as long as it uses only static
    // members and never `this`.
    this.#bubbles = new SpeechBubbles(runtime, this._formatBubbleText);
    runtime.on(LooksBlocks.SAY_OR_THINK, (target: DrawableTarget, type: BubbleType, text: unknown) =>
      this._updateBubble(target, type, text)
    );
  }

  getPrimitives(): Record<string, BlockFunction> {
    return {
      looks_say: this.say,
      looks_sayforsecs: this.sayforsecs,
      looks_think: this.think,
      looks_thinkforsecs: this.thinkforsecs,
      looks_show: this.show,
      looks_hide: this.hide,
      looks_hideallsprites: nothing,
      looks_switchcostumeto: this.switchCostume,
      looks_nextcostume: this.nextCostume,
      looks_switchbackdropto: this.switchBackdrop,
      looks_switchbackdroptoandwait: this.switchBackdropAndWait,
      looks_nextbackdrop: this.nextBackdrop,
      looks_changeeffectby: this.changeEffect,
      looks_seteffectto: this.setEffect,
      looks_cleargraphiceffects: this.clearEffects,
      looks_changesizeby: this.changeSize,
      looks_setsizeto: this.setSize,
      looks_changestretchby: nothing,
      looks_setstretchto: nothing,
      looks_gotofrontback: this.goToFrontBack,
      looks_goforwardbackwardlayers: this.goForwardBackwardLayers,
      looks_size: this.getSize,
      looks_costumes: this.getCostumes,
      looks_costumenumbername: this.getCostumeNumberName,
      looks_backdropnumbername: this.getBackdropNumberName
    };
  }

  getMonitored(): Record<string, MonitoredBlock> {
    const {runtime} = this;
    return {
      looks_size: {isSpriteSpecific: true, getId: targetId => `${targetId}_size`},
      looks_costumenumbername: {
        isSpriteSpecific: true,
        // The fields take part in the id because this block can report a number or a name, and
        // each choice needs its own monitor. The backdrop's id below has no target, as it belongs
        // to the stage alone.
        getId: (targetId, fields) => runtime.monitorIdForBlock(`${targetId}_costumenumbername`, fields)
      },
      looks_backdropnumbername: {getId: (targetId, fields) => runtime.monitorIdForBlock('backdropnumbername', fields)}
    };
  }

  // Speech

  say(args: BlockArguments, util: BlockUtility): void {
    this._say(args.MESSAGE, util.target);
  }

  think(args: BlockArguments, util: BlockUtility): void {
    this._think(args.MESSAGE, util.target);
  }

  sayforsecs(args: BlockArguments, util: BlockUtility): Promise<void> {
    return this.#showFor('say', args, util.target);
  }

  thinkforsecs(args: BlockArguments, util: BlockUtility): Promise<void> {
    return this.#showFor('think', args, util.target);
  }

  _say(message: unknown, target: DrawableTarget): void {
    // Emits instead of calling `_updateBubble`, so that any other listener to the event hears of
    // the speech too.
    this.runtime.emit(LooksBlocks.SAY_OR_THINK, target, 'say', message);
  }

  _think(message: unknown, target: DrawableTarget): void {
    this.runtime.emit(LooksBlocks.SAY_OR_THINK, target, 'think', message);
  }

  #showFor(type: BubbleType, {MESSAGE, SECS}: BlockArguments, target: DrawableTarget): Promise<void> {
    // The text is announced first and its removal arranged afterwards. The returned promise is
    // what the script waits for; 2 seconds are passed on as 2000.
    this.runtime.emit(LooksBlocks.SAY_OR_THINK, target, type, MESSAGE);
    return this.#bubbles.clearAfter(target, 1000 * Number(SECS));
  }

  _getBubbleState(target: DrawableTarget): BubbleState {
    return this.#bubbles.stateOf(target);
  }

  _updateBubble(target: DrawableTarget, type: BubbleType, text: unknown): void {
    this.#bubbles.update(target, type, text);
  }

  _renderBubble(target: DrawableTarget): void {
    this.#bubbles.render(target);
  }

  _formatBubbleText(value: unknown): string {
    // Only fractions of at least 0.01 in size are cut to two places: 3.14159 becomes "3.14". Whole
    // numbers keep no ".00", and 0.001 is left alone, as it would otherwise read "0.00". Text that
    // looks like a number isn't rounded.
    const text =
      typeof value === 'number' && Math.abs(value) >= 0.01 && value % 1 !== 0 && Number.isFinite(value)
        ? value.toFixed(2)
        : Cast.toString(value);
    return text.slice(0, LooksBlocks.SAY_BUBBLE_LIMIT);
  }

  // Costumes and backdrops

  switchCostume(args: BlockArguments, util: BlockUtility): void {
    this._setCostume(util.target, args.COSTUME);
  }

  nextCostume(args: BlockArguments, util: BlockUtility): void {
    // `currentCostume` counts from 0, hence the `true`: without it, `switchTo` would take 1 off
    // and stay on the same costume.
    this._setCostume(util.target, util.target.currentCostume + 1, true);
  }

  switchBackdrop(args: BlockArguments): void {
    this._setBackdrop(this.#stage, args.BACKDROP);
  }

  switchBackdropAndWait(args: BlockArguments, util: BlockUtility): void {
    startAndWait(util, () => this._setBackdrop(this.#stage, args.BACKDROP));
  }

  nextBackdrop(): void {
    this._setBackdrop(this.#stage, this.#stage.currentCostume + 1, true);
  }

  /** Names go before numbers, and numbers count from 1 unless told otherwise. */
  _setCostume(target: DrawableTarget, requested: unknown, zeroBased = false): Thread[] {
    // Only a candidate: a costume that really bears this name wins over it. The result may be -1
    // or one past the last, and the range is left to `setCostume`.
    const keyword =
      requested === 'next costume'
        ? target.currentCostume + 1
        : requested === 'previous costume'
          ? target.currentCostume - 1
          : undefined;
    switchTo(target, requested, zeroBased, keyword);
    // A costume switch starts no scripts, and the empty list keeps the result alike for costumes
    // and backdrops.
    return [];
  }

  /** Answers the scripts that the switch started. */
  _setBackdrop(stage: DrawableTarget, requested: unknown, zeroBased = false): Thread[] {
    const {currentCostume} = stage;
    const count = stage.getCostumes().length;
    let keyword: number | undefined;
    switch (requested) {
      case 'next backdrop':
        keyword = currentCostume + 1;
        break;
      case 'previous backdrop':
        keyword = currentCostume - 1;
        break;
      case 'random backdrop':
        // Adds a step between 1 and count - 1, so that counting round the list never ends on the
        // current backdrop. With 4 backdrops and index 2 the sum is 3, 4 or 5, which stand for 3,
        // 0 and 1 once `setCostume` brings them into range. A lone backdrop gets a step of 0.
        keyword = currentCostume + (count > 1 ? 1 + Math.floor(Math.random() * (count - 1)) : 0);
        break;
      default:
    }
    switchTo(stage, requested, zeroBased, keyword);
    // Runs after the switch, so the hats get the name of the backdrop now shown and not the
    // requested text. They are started even if the request matched nothing and the backdrop
    // stayed.
    return this.runtime.startHats('event_whenbackdropswitchesto', {BACKDROP: stage.getCurrentCostume().name});
  }

  getCostumes(args: BlockArguments, util: BlockUtility): string {
    return JSON.stringify(util.target.getCostumes().map(costume => costume.name));
  }

  getCostumeNumberName(args: BlockArguments, util: BlockUtility): number | string {
    return numberOrName(util.target, args);
  }

  getBackdropNumberName(args: BlockArguments): number | string {
    return numberOrName(this.#stage, args);
  }

  get #stage(): DrawableTarget {
    // Looked up at each use and assumed to exist, so these blocks can't run before the project has
    // a stage.
    return this.runtime.getTargetForStage()!;
  }

  // Effects, size, layers

  show(args: BlockArguments, {target}: BlockUtility): void {
    target.setVisible(true);
    // Comes after the change of visibility, because the rendering is given only the target and has
    // to find the new state there.
    this._renderBubble(target);
  }

  hide(args: BlockArguments, {target}: BlockUtility): void {
    target.setVisible(false);
    this._renderBubble(target);
  }

  changeEffect(args: BlockArguments, {target}: BlockUtility): void {
    const effect = Cast.toString(args.EFFECT).toLowerCase() as keyof EffectValues;
    // An unknown effect has no current value to add to, and the sum would be NaN. `hasOwn` also
    // keeps out inherited names such as "constructor".
    if (!Object.hasOwn(target.effects, effect)) return;
    // The sum is limited, not the change: a ghost effect of 80 changed by 50 ends at 100, and a
    // later change by -10 gives 90.
    target.setEffect(effect, this.clampEffect(effect, target.effects[effect] + Cast.toNumber(args.CHANGE)));
  }

  setEffect(args: BlockArguments, {target}: BlockUtility): void {
    const effect = Cast.toString(args.EFFECT).toLowerCase();
    target.setEffect(effect, this.clampEffect(effect, Cast.toNumber(args.VALUE)));
  }

  clampEffect(effect: string, value: number): number {
    const limit =
      effect === 'ghost'
        ? LooksBlocks.EFFECT_GHOST_LIMIT
        : effect === 'brightness'
          ? LooksBlocks.EFFECT_BRIGHTNESS_LIMIT
          : null;
    // Effects other than ghost and brightness pass through unlimited.
    return limit ? clamp(value, limit.min, limit.max) : value;
  }

  clearEffects(args: BlockArguments, util: BlockUtility): void {
    util.target.clearEffects();
  }

  changeSize(args: BlockArguments, {target}: BlockUtility): void {
    // Works on the exact size, not on the rounded one that `getSize` reports, so small steps add
    // up without loss.
    target.setSize(target.size + Cast.toNumber(args.CHANGE));
  }

  setSize(args: BlockArguments, util: BlockUtility): void {
    util.target.setSize(Cast.toNumber(args.SIZE));
  }

  getSize(args: BlockArguments, util: BlockUtility): number {
    return Math.round(util.target.size);
  }

  goToFrontBack(args: BlockArguments, {target}: BlockUtility): void {
    if (target.isStage) return;
    // Any value but "front" means the back. The stage was turned away above, as it doesn't move
    // among the layers.
    if (args.FRONT_BACK === 'front') target.goToFront();
    else target.goToBack();
  }

  goForwardBackwardLayers(args: BlockArguments, {target}: BlockUtility): void {
    if (target.isStage) return;
    // As above, any value but "forward" moves backward.
    if (args.FORWARD_BACKWARD === 'forward') target.goForwardLayers(Cast.toNumber(args.NUM));
    else target.goBackwardLayers(Cast.toNumber(args.NUM));
  }
}

/** `keyword` is what the requested text stands for when no costume has it as its name. */
function switchTo(target: DrawableTarget, requested: unknown, zeroBased: boolean, keyword: number | undefined): void {
  const first = zeroBased ? 0 : 1;
  // A real number is never looked up as a name. The number 2 means the second costume even if
  // another is called "2", while the text "2" finds that one first.
  if (typeof requested === 'number') return target.setCostume(requested - first);
  const named = target.getCostumeIndexByName(Cast.toString(requested));
  // For text the order is name, keyword, number. A keyword is already an index from 0, so `first`
  // isn't taken off it; the text "3" without such a costume becomes index 2. Blank text is
  // excluded because `Number` reads it as 0. What fits none of these leaves the costume as it is.
  if (named !== -1) target.setCostume(named);
  else if (keyword !== undefined) target.setCostume(keyword);
  else if (!Number.isNaN(Number(requested)) && !Cast.isWhiteSpace(requested))
    target.setCostume(Number(requested) - first);
}

function numberOrName(target: DrawableTarget, args: BlockArguments): number | string {
  // Adds 1 to the index for the number; any other choice answers the name.
  return args.NUMBER_NAME === 'number' ? target.currentCostume + 1 : target.getCurrentCostume().name;
}
