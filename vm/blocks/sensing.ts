/*
 * Answers the sensing blocks: touching, distances, devices, attributes of other targets, date and
 * time, and questions to the user. Questions wait in a shared list: asking adds to its end and
 * returns a promise, and an ANSWER event removes the first, settles its promise and shows the
 * next. Stop events from the runtime clear the list, wholly or for one target. Mouse, keyboard,
 * clock and user name are read through util.ioQuery at each call, while loudness is kept between
 * calls.
 */
import {Cast} from '../../common/cast';
import {Timer} from '../../common/timer';
import type {DrawableTarget} from '../../project/drawable-target';
import {Variable} from '../../project/variable';
import type {BlockUtility} from '../engine/block-utility';
import type {Runtime} from '../engine/runtime';
import type {BlockArguments, BlockFunction, BlockPackage, MonitoredBlock} from './block-package';

/**
 * The last two values are taken when the question is asked. A sprite that hides afterwards still
 * counts as having a bubble, so the bubble is emptied on the answer.
 */
type Question = [text: string, complete: () => void, target: DrawableTarget, wasVisible: boolean, isStage: boolean];

const START_OF_2000 = Date.UTC(2000, 0, 1);
const DAY = 24 * 60 * 60 * 1000;
/**
 * The distance given when there is none to measure: from the stage, or to a sprite that is not
 * found.
 */
const FAR = 10000;

/**
 * Local time. JavaScript counts months and weekdays from 0, so the added 1 makes January 1 and
 * Sunday 1.
 */
const dateParts: Record<string, (now: Date) => number> = {
  year: now => now.getFullYear(),
  month: now => now.getMonth() + 1,
  date: now => now.getDate(),
  dayofweek: now => now.getDay() + 1,
  hour: now => now.getHours(),
  minute: now => now.getMinutes(),
  second: now => now.getSeconds()
};

const costumeName = (target: DrawableTarget): string => target.getCurrentCostume().name;
/**
 * The index counts from 0, the block's number from 1.
 */
const costumeNumber = (target: DrawableTarget): number => target.currentCostume + 1;
const stageAttributes: Record<string, (stage: DrawableTarget) => unknown> = {
  'background #': costumeNumber,
  'backdrop #': costumeNumber,
  'backdrop name': costumeName,
  volume: stage => stage.volume
};
const spriteAttributes: Record<string, (sprite: DrawableTarget) => unknown> = {
  'x position': sprite => sprite.x,
  'y position': sprite => sprite.y,
  direction: sprite => sprite.direction,
  'costume #': costumeNumber,
  'costume name': costumeName,
  size: sprite => sprite.size,
  volume: sprite => sprite.volume
};

export class SensingBlocks implements BlockPackage {
  _answer = '';
  /** Oldest first. The first one is shown. */
  _questionList: Question[] = [];
  readonly _timer = new Timer();
  _cachedLoudness = -1;
  _cachedLoudnessTimestamp = 0;

  constructor(private readonly runtime: Runtime) {
    const forgetAnswer = (): void => {
      this._answer = '';
    };
    runtime.on('ANSWER', (text: string) => this._onAnswer(text));
    // A new start forgets the last answer; stopping the project clears the questions but leaves
    // the answer readable.
    runtime.on('PROJECT_START', forgetAnswer);
    runtime.on('RUNTIME_DISPOSED', forgetAnswer);
    runtime.on('PROJECT_STOP_ALL', () => this._clearAllQuestions());
    runtime.on('STOP_FOR_TARGET', (target: DrawableTarget) => this._clearTargetQuestions(target));
    this._timer.start();
  }

  getPrimitives(): Record<string, BlockFunction> {
    return {
      sensing_touchingobject: this.touchingObject,
      sensing_touchingcolor: this.touchingColor,
      sensing_coloristouchingcolor: this.colorTouchingColor,
      sensing_distanceto: this.distanceTo,
      sensing_timer: this.getTimer,
      sensing_resettimer: this.resetTimer,
      sensing_of: this.getAttributeOf,
      sensing_mousex: this.getMouseX,
      sensing_mousey: this.getMouseY,
      sensing_setdragmode: this.setDragMode,
      sensing_mousedown: this.getMouseDown,
      sensing_keypressed: this.getKeyPressed,
      sensing_current: this.current,
      sensing_dayssince2000: this.daysSince2000,
      sensing_loudness: this.getLoudness,
      sensing_loud: this.isLoud,
      sensing_askandwait: this.askAndWait,
      sensing_answer: this.getAnswer,
      sensing_username: this.getUsername,
      sensing_userid: () => {},
      // An arrow function, so it finds the runtime whatever receiver it is called with.
      sensing_stagewidth: () => this.runtime.stageWidth,
      sensing_stageheight: () => this.runtime.stageHeight,
      sensing_online: this.isOnline
    };
  }

  getMonitored(): Record<string, MonitoredBlock> {
    // For these the monitor's id is simply the name. The block "current" has a menu, so its id is
    // made from its fields as well, which tells year from hour.
    const names = ['answer', 'mousedown', 'mousex', 'mousey', 'loudness', 'timer', 'dayssince2000', 'online'];
    return {
      ...Object.fromEntries(names.map(name => [`sensing_${name}`, {getId: () => name}])),
      sensing_current: {getId: (targetId, fields) => this.runtime.monitorIdForBlock('current', fields)}
    };
  }

  // Questions

  askAndWait(args: BlockArguments, {target}: BlockUtility): Promise<void> {
    return new Promise(complete => {
      this._questionList.push([Cast.toString(args.QUESTION), complete, target, target.visible, target.isStage]);
      // A length of 1 means that nothing was being shown. Otherwise the question waits until those
      // before it are answered or cleared.
      if (this._questionList.length === 1) this._askNextQuestion();
    });
  }

  getAnswer(): string {
    return this._answer;
  }

  _askNextQuestion(): void {
    const question = this._questionList[0];
    // After the last answer the list is empty and nothing more is announced.
    if (!question) return;
    const [text, , target] = question;
    if (inBubble(question)) this.runtime.emit('SAY', target, 'say', text);
    // An empty text still announces a question, one whose words are in the sprite's bubble; null,
    // sent elsewhere, means that there is none.
    this.runtime.emit('QUESTION', inBubble(question) ? '' : text);
  }

  _onAnswer(text: string): void {
    // Stored before the promise is settled, so that the waiting script finds its own answer when
    // it goes on.
    this._answer = text;
    // Removed before the next one is asked, since _askNextQuestion shows whatever stands first.
    const question = this._questionList.shift();
    if (!question) return;
    const [, complete, target] = question;
    if (inBubble(question)) this.runtime.emit('SAY', target, 'say', '');
    complete();
    this._askNextQuestion();
  }

  _clearAllQuestions(): void {
    // The dropped questions are not completed, so their promises stay pending.
    this._questionList = [];
    this.runtime.emit('QUESTION', null);
  }

  _clearTargetQuestions(target: DrawableTarget): void {
    // Must be read before the filter, which may put another target's question first.
    const wasShown = this._questionList[0]?.[2] === target;
    this._questionList = this._questionList.filter(question => question[2] !== target);
    // The target had only waiting questions, so the one on show stays as it is.
    if (!wasShown) return;
    this.runtime.emit('SAY', target, 'say', '');
    if (this._questionList.length) this._askNextQuestion();
    else this.runtime.emit('QUESTION', null);
  }

  // The stage

  touchingObject(args: BlockArguments, util: BlockUtility): boolean {
    return util.target.isTouchingObject(args.TOUCHINGOBJECTMENU);
  }

  touchingColor(args: BlockArguments, util: BlockUtility): boolean {
    return util.target.isTouchingColor(Cast.toRgbColorList(args.COLOR));
  }

  colorTouchingColor(args: BlockArguments, util: BlockUtility): boolean {
    return util.target.colorIsTouchingColor(Cast.toRgbColorList(args.COLOR2), Cast.toRgbColorList(args.COLOR));
  }

  distanceTo(args: BlockArguments, util: BlockUtility): number {
    const {target} = util;
    if (target.isStage) return FAR;
    // The mouse and a sprite both serve as a place with x and y. From (0, 0) to (3, 4) the
    // distance is 5.
    const place =
      args.DISTANCETOMENU === '_mouse_'
        ? {x: this.getMouseX(args, util), y: this.getMouseY(args, util)}
        : this.runtime.getSpriteTargetByName(Cast.toString(args.DISTANCETOMENU));
    return place ? Math.sqrt((target.x - place.x) ** 2 + (target.y - place.y) ** 2) : FAR;
  }

  setDragMode(args: BlockArguments, util: BlockUtility): void {
    util.target.setDraggable(args.DRAG_MODE === 'draggable');
  }

  /** An attribute of the sprite or the stage, else its own variable of that name. */
  getAttributeOf(args: BlockArguments): unknown {
    const target =
      args.OBJECT === '_stage_'
        ? this.runtime.getTargetForStage()
        : this.runtime.getSpriteTargetByName(Cast.toString(args.OBJECT));
    if (!target) return 0;
    const attributes = target.isStage ? stageAttributes : spriteAttributes;
    // Built-in attributes win over variables of the same name. The own-property test sends a name
    // such as "constructor" on to the variables, and a variable that does not exist gives 0.
    if (Object.hasOwn(attributes, args.PROPERTY)) return attributes[args.PROPERTY](target);
    return target.lookupVariableByNameAndType(args.PROPERTY, Variable.SCALAR_TYPE, true)?.value ?? 0;
  }

  // Devices

  getTimer(args: BlockArguments, util: BlockUtility): number {
    return util.ioQuery('clock', 'projectTimer');
  }

  resetTimer(args: BlockArguments, util: BlockUtility): void {
    util.ioQuery('clock', 'resetProjectTimer');
  }

  getMouseX(args: BlockArguments, util: BlockUtility): number {
    return util.ioQuery('mouse', 'getScratchX');
  }

  getMouseY(args: BlockArguments, util: BlockUtility): number {
    return util.ioQuery('mouse', 'getScratchY');
  }

  getMouseDown(args: BlockArguments, util: BlockUtility): boolean {
    return util.ioQuery('mouse', 'getIsDown');
  }

  getKeyPressed(args: BlockArguments, util: BlockUtility): boolean {
    return util.ioQuery('keyboard', 'getKeyIsDown', [args.KEY_OPTION]);
  }

  getUsername(args: BlockArguments, util: BlockUtility): string {
    return util.ioQuery('userData', 'getUsername');
  }

  /** From 0 to 100, measured at most once a step; -1 without a microphone. */
  getLoudness(): number {
    const {audioEngine, currentStepTime, recordingLeave} = this.runtime;
    // Leaves before the cache is touched, so an older measurement is not given out while the
    // microphone may not be used.
    if (!audioEngine || currentStepTime === null || !recordingLeave.has('Audio')) return -1;
    const now = this._timer.timeElapsed();
    // With a step time of 30, a measurement at 100 also serves a read at 120, and one at 130
    // measures again.
    if (now - this._cachedLoudnessTimestamp >= currentStepTime) {
      this._cachedLoudness = audioEngine.getLoudness();
      this._cachedLoudnessTimestamp = now;
    }
    return this._cachedLoudness;
  }

  isLoud(): boolean {
    // The -1 for a missing microphone counts as not loud.
    return this.getLoudness() > 10;
  }

  isOnline(): boolean {
    // Where there is no navigator object, the answer is true.
    return globalThis.navigator?.onLine ?? true;
  }

  // Date and time

  current(args: BlockArguments): number {
    const part = Cast.toString(args.CURRENTMENU).toLowerCase();
    // Handled before the table because it comes from the runtime and not from a date.
    if (part === 'refreshtime') return this.runtime.screenRefreshTime / 1000;
    // An unknown part gives 0.
    return Object.hasOwn(dateParts, part) ? dateParts[part](new Date()) : 0;
  }

  daysSince2000(): number {
    // Keeps the fraction and counts from midnight UTC: noon UTC on 2 January 2000 gives 1.5.
    return (Date.now() - START_OF_2000) / DAY;
  }
}

function inBubble([, , , wasVisible, isStage]: Question): boolean {
  // The stage and hidden sprites have no bubble to ask in, so their text goes out with the
  // QUESTION event.
  return wasVisible && !isStage;
}
