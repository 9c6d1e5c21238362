import {clamp} from '../../common/numbers';
import {randomId} from '../../common/random-id';
import type {DrawableId, SkinId} from '../../platform/renderer';
import type {DrawableTarget} from '../../project/drawable-target';
import {SPRITE_LAYER} from '../../project/records';
import type {Runtime} from '../engine/runtime';

export type BubbleType = 'say' | 'think';
export interface BubbleState {
  type: BubbleType;
  /** As shown; empty while there is no bubble. */
  text: string;
  /** On which side of the target it stands. */
  onSpriteRight: boolean;
  drawableId: DrawableId | null;
  skinId: SkinId | null;
  /** Changes with every bubble, so that a timed one clears only itself. */
  usageId: string | null;
}

const STATE_KEY = 'Scratch.looks';
const noOffset = [0, 0] as const;

/** The speech and thought bubbles of one runtime, drawn beside their targets. */
export class SpeechBubbles {
  /** Bubbles that go by themselves, with the time at which they do on the project's clock. */
  #timed: Array<{end: number; finish: () => void}> = [];

  constructor(
    private readonly runtime: Runtime,
    private readonly format: (text: any) => string
  ) {
    runtime.on('AFTER_EXECUTE', () => {
      if (this.#timed.length) this.#finishTimed();
    });
    runtime.on('PROJECT_STOP_ALL', () => {
      this.#timed = [];
      runtime.targets.forEach(target => this.clear(target));
    });
    runtime.on('targetWasRemoved', (target: DrawableTarget) => this.remove(target));
    runtime.on('STAGE_SIZE_CHANGED', () => runtime.targets.forEach(this.follow));
  }

  stateOf(target: DrawableTarget): BubbleState {
    const present = target.getCustomState(STATE_KEY);
    if (present) return present;
    const state: BubbleState = {
      type: 'say',
      text: '',
      onSpriteRight: true,
      drawableId: null,
      skinId: null,
      usageId: null
    };
    target.setCustomState(STATE_KEY, state);
    return state;
  }

  update(target: DrawableTarget, type: BubbleType, text: unknown): void {
    const state = this.stateOf(target);
    state.type = type;
    state.text = this.format(text);
    state.usageId = randomId();
    this.render(target);
  }

  render(target: DrawableTarget): void {
    const {renderer} = this.runtime;
    if (!renderer) return;
    const state = this.stateOf(target);
    const {type, text, onSpriteRight} = state;
    if (!target.visible || text === '') return this.remove(target);
    if (state.skinId !== null) {
      renderer.updateTextSkin(state.skinId, type, text, onSpriteRight, noOffset);
    } else {
      target.onTargetVisualChange = this.follow;
      state.drawableId = renderer.createDrawable(SPRITE_LAYER);
      state.skinId = renderer.createTextSkin(type, text, onSpriteRight, noOffset);
      renderer.updateDrawableSkinId(state.drawableId, state.skinId);
    }
    this.position(target);
  }

  clear(target: DrawableTarget): void {
    if (target.getCustomState(STATE_KEY)?.text) this.update(target, 'say', '');
  }

  /** Clears the present bubble when its time is over, unless another one is shown by then. */
  clearAfter(target: DrawableTarget, milliseconds: number): Promise<void> {
    const {usageId} = this.stateOf(target);
    return new Promise(resolve => {
      this.#timed.push({
        end: this.runtime.currentMSecs + (milliseconds || 0),
        finish: () => {
          if (this.stateOf(target).usageId === usageId) this.update(target, this.stateOf(target).type, '');
          resolve();
        }
      });
    });
  }

  /** Scripts that waited go on in the next step, so what ends before it ends now. */
  #finishTimed(): void {
    const {currentMSecs, currentStepTime} = this.runtime;
    const isOver = ({end}: {end: number}): boolean => end <= currentMSecs + currentStepTime;
    const over = this.#timed.filter(isOver);
    if (!over.length) return;
    this.#timed = this.#timed.filter(bubble => !isOver(bubble));
    for (const {finish} of over) finish();
  }

  /** Takes the bubble off the stage. Its text stays, and shows again with the target. */
  remove(target: DrawableTarget): void {
    const state: BubbleState | undefined = target.getCustomState(STATE_KEY);
    if (!state || state.drawableId === null || state.skinId === null) return;
    this.runtime.renderer?.destroyDrawable(state.drawableId, SPRITE_LAYER);
    this.runtime.renderer?.destroySkin(state.skinId);
    state.drawableId = state.skinId = null;
    target.onTargetVisualChange = null;
    this.runtime.requestRedraw();
  }

  /** Beside the target's top, on the side where it stood unless only the other one has room. */
  position(target: DrawableTarget): void {
    const {renderer, stageWidth, stageHeight} = this.runtime;
    const state = this.stateOf(target);
    if (!renderer || state.drawableId === null || state.skinId === null) return;
    const [width, height] = renderer.getCurrentSkinSize(state.drawableId);
    // The stage speaks from its middle.
    const {left, right, bottom} = (!target.isStage && target.getBoundsForBubble()) || {left: 0, right: 0, bottom: 0};
    const edge = stageWidth / 2;
    const fitsLeft = left - width > -edge;
    const fitsRight = right + width < edge;
    const onSpriteRight = state.onSpriteRight ? fitsRight || !fitsLeft : fitsRight && !fitsLeft;
    if (onSpriteRight !== state.onSpriteRight) {
      state.onSpriteRight = onSpriteRight;
      renderer.updateTextSkin(state.skinId, state.type, state.text, onSpriteRight, noOffset);
    }
    const bubbleLeft = clamp(onSpriteRight ? right : left - width, -edge, edge - width);
    const bubbleTop = clamp(bottom + height, height - stageHeight / 2, stageHeight / 2);
    const [centreX, centreY] = renderer.getSkinRotationCenter(state.skinId);
    renderer.updateDrawablePosition(state.drawableId, [bubbleLeft + centreX, bubbleTop - centreY]);
    this.runtime.requestRedraw();
  }

  readonly follow = (target: DrawableTarget): void => {
    const state: BubbleState | undefined = target.getCustomState(STATE_KEY);
    if (state?.skinId == null) return;
    if (target.visible) this.position(target);
    else this.remove(target);
  };
}
