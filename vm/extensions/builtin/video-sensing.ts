/*
 * Measures motion in the camera's picture, over all of it or only around a sprite, and controls
 * the camera. After the runtime's execution #takeFrame feeds frames to the motion detector at a
 * limited rate, and the blocks read amount and direction from there. The video state and its
 * transparency live on the stage, and #applyState carries them to the device, so it has to follow
 * every change of them. When a project without these blocks has loaded, the camera sleeps until a
 * block measures or toggles it.
 */
import {Cast} from '../../../common/cast';
import {clamp} from '../../../common/numbers';
import type {DrawableTarget} from '../../../project/drawable-target';
import type {VideoState} from '../../../project/records';
import type {BlockArguments} from '../../blocks/block-package';
import type {BlockUtility} from '../../engine/block-utility';
import type {Runtime} from '../../engine/runtime';
import {VideoDevice} from '../../io/video';
import {blocksOf, choice, icons, menu, message, number, plainMenu} from './description';
import {MotionDetector, type Motion} from './motion-detector';

/**
 * In milliseconds, which allows about 30 frames a second.
 */
const FRAME_INTERVAL = 33;
const cameraIcons = icons('<path d="M4 11h20v18H4Zm22 7 10-6v16l-10-6Z"/>');

export class VideoSensingExtension {
  readonly #detector = new MotionDetector();
  #lastFrame = 0;
  /** In a project without any of these blocks the camera stays off until one runs. */
  #isAsleep = false;

  constructor(private readonly runtime: Runtime) {
    runtime.on('PROJECT_LOADED', this.#begin);
    runtime.on('AFTER_EXECUTE', this.#takeFrame);
    this.#applyState();
  }

  dispose(): void {
    this.runtime.off('PROJECT_LOADED', this.#begin);
    this.runtime.off('AFTER_EXECUTE', this.#takeFrame);
    this.runtime.ioDevices.video.disableVideo();
  }

  getInfo() {
    const {command, hat, reporter} = blocksOf('videoSensing');
    return {
      id: 'videoSensing',
      name: message('videoSensing.categoryName', 'Video Sensing'),
      ...cameraIcons,
      blocks: [
        hat('whenMotionGreaterThan', 'when video motion > [REFERENCE]', {REFERENCE: number(10)}),
        reporter('videoOn', 'video [ATTRIBUTE] on [SUBJECT]', {
          ATTRIBUTE: choice('ATTRIBUTE', 'motion'),
          SUBJECT: choice('SUBJECT', 'this sprite')
        }),
        command('videoToggle', 'turn video [VIDEO_STATE]', {VIDEO_STATE: choice('VIDEO_STATE', 'on')}),
        command('setVideoTransparency', 'set video transparency to [TRANSPARENCY]', {TRANSPARENCY: number(50)})
      ],
      menus: {
        ATTRIBUTE: menu('videoSensing', {motion: 'motion', direction: 'direction'}),
        SUBJECT: plainMenu([
          {text: message('videoSensing.sprite', 'sprite'), value: 'this sprite'},
          {text: message('videoSensing.stage', 'stage'), value: 'Stage'}
        ]),
        VIDEO_STATE: menu('videoSensing', {off: 'off', on: 'on', 'on-flipped': 'on flipped'})
      }
    };
  }

  whenMotionGreaterThan(args: BlockArguments, util: BlockUtility): boolean {
    return this.#measure(util.target).amount > Cast.toNumber(args.REFERENCE);
  }

  videoOn(args: BlockArguments, util: BlockUtility): number {
    const {amount, direction} = this.#measure(args.SUBJECT === 'Stage' ? this.#stage! : util.target);
    return args.ATTRIBUTE === 'direction' ? direction : amount;
  }

  videoToggle(args: BlockArguments): void {
    const state = Cast.toString(args.VIDEO_STATE) as VideoState;
    // The cast above only satisfies the type checker. Any other text that a reporter drops into
    // the input is turned away here.
    if (!['off', 'on', 'on-flipped'].includes(state)) return;
    this.#stage!.videoState = state;
    // Without waking first, #applyState would keep the camera off even for "on".
    this.#isAsleep = false;
    this.#applyState();
  }

  setVideoTransparency(args: BlockArguments): void {
    // 150 becomes 100 and -20 becomes 0.
    this.#stage!.videoTransparency = clamp(Cast.toNumber(args.TRANSPARENCY), 0, 100);
    this.#applyState();
  }

  get #stage(): DrawableTarget | undefined {
    return this.runtime.getTargetForStage();
  }

  readonly #begin = (): void => {
    // Opcodes begin with the extension's id, so a single such block in any target, used in a
    // script or lying loose, keeps the camera awake.
    this.#isAsleep = !this.runtime.targets.some(({blocks}) =>
      Object.values(blocks._blocks).some(({opcode}) => opcode.startsWith('videoSensing_'))
    );
    this.#applyState();
  };

  #applyState(): void {
    const stage = this.#stage;
    // Without a stage there is no state to apply yet.
    if (!stage) return;
    const {video} = this.runtime.ioDevices;
    video.setPreviewGhost(stage.videoTransparency);
    if (this.#isAsleep || stage.videoState === 'off') {
      video.disableVideo();
      // Frames from before the pause must not be compared with those that come after it.
      this.#detector.reset();
    } else {
      // Like a mirror, which is how people know themselves.
      video.mirror = stage.videoState === 'on';
      // Whoever refuses the camera goes on without it.
      video.enableVideo()?.catch(() => {});
    }
  }

  readonly #takeFrame = (): void => {
    const {
      currentMSecs,
      ioDevices: {video}
    } = this.runtime;
    // The time is noted only for a frame that is really asked for, so a camera that has just
    // become ready does not wait another interval.
    if (currentMSecs - this.#lastFrame < FRAME_INTERVAL || !video.videoReady) return;
    this.#lastFrame = currentMSecs;
    const frame: ImageData | null = video.getFrame({dimensions: MotionDetector.size, cacheTimeout: FRAME_INTERVAL / 2});
    if (frame) this.#detector.addFrame(frame.data);
  };

  #measure(target: DrawableTarget): Motion {
    // The first block that measures wakes the camera, which then starts unless the stage's state
    // is "off".
    if (this.#isAsleep) {
      this.#isAsleep = false;
      this.#applyState();
    }
    // The stage, or a sprite without bounds, is measured over the whole picture.
    const bounds = target.isStage ? null : target.getBounds();
    if (!bounds) return this.#detector.measure();
    // The picture has this size in the middle of every stage.
    const [width, height] = VideoDevice.DIMENSIONS;
    // Stage coordinates start in the middle with y upwards, these fractions at the top left with y
    // downwards. For a picture of 480 by 360, a left edge at -120 gives 0.25 and a top edge at 90
    // gives 0.25. A sprite beyond the picture's edge gives values below 0 or above 1.
    return this.#detector.measure({
      left: bounds.left / width + 0.5,
      right: bounds.right / width + 0.5,
      top: 0.5 - bounds.top / height,
      bottom: 0.5 - bounds.bottom / height
    });
  }
}
