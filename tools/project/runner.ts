/*
 * Loads one project into a fresh VM, steps it by hand and returns a report fit for JSON, with the
 * saved project if asked. `runProject` collects errors, lets `prepare` attach what the VM needs,
 * loads, then hands over to `run`, which moves the clock and steps the runtime until nothing runs
 * or the limit is reached. The canvas, renderer, storage and `touchingTime` are shared by every
 * run on the page, so two runs at once would mix.
 */
import {errorText} from '../../common/error-text';
import {BitmapAdapter} from '../../costume-image/bitmap-adapter';
import type {DrawableTarget} from '../../project/drawable-target';
import type {MonitorRecord} from '../../project/monitor-record';
import {StageRenderer} from '../../platform/renderer';
import {installProjectMetaStamping} from '../../serialization/sb3/meta-stamp';
import {GuiStorage} from '../../storage/gui-storage';
import {Timer} from '../../common/timer';
import {VM} from '../../vm/virtual-machine';
import {PageClock} from './clock';
import {SilentAudio} from './silent-audio';

export interface RunOptions {
  steps: number;
  compiler: boolean;
  warpTimer: boolean;
  flag: boolean;
  answers: string[];
  seed: number | null;
  save: boolean;
}

/** In milliseconds: what a test of touching counts in a step's time budget. Hundreds of blocks take less. */
const TOUCHING = 0.02;
/**
 * Only grows, also from one run to the next. `run` adds it to its count of looks at the clock,
 * where fifty tests weigh as much as one look: 50 × 0.02 = 1.
 */
let touchingTime = 0;

class TimedRenderer extends StageRenderer {
  override isTouchingColor(...question: Parameters<StageRenderer['isTouchingColor']>): boolean {
    touchingTime += TOUCHING;
    return super.isTouchingColor(...question);
  }

  override isTouchingDrawables(...question: Parameters<StageRenderer['isTouchingDrawables']>): boolean {
    touchingTime += TOUCHING;
    return super.isTouchingDrawables(...question);
  }
}

const canvas = document.createElement('canvas');
const renderer = new TimedRenderer(canvas, -240, 240, -180, 180);
const storage = new GuiStorage();

/** Opens a project as the editor does, runs it and tells what came of it. */
export async function runProject(
  bytes: ArrayBuffer,
  options: RunOptions
): Promise<{report: object; saved?: Uint8Array}> {
  const vm = new VM();
  const clock = new PageClock();
  const audio = new SilentAudio(clock);
  const errors: object[] = [];
  vm.runtime.on('SCRIPT_ERROR', (target: DrawableTarget | null, error: unknown) =>
    errors.push({target: target?.getName() ?? null, message: errorText(error)})
  );
  vm.runtime.on('COMPILE_ERROR', (target: DrawableTarget, error: unknown) => {
    const message = errorText(error);
    if (!message.includes('Script explicitly disables compilation')) errors.push({target: target.getName(), message});
  });
  try {
    prepare(vm, audio, options);
    await vm.loadProject(bytes);
    clock.install(options.seed);
    const figures = await run(vm, clock, audio, options);
    clock.uninstall();
    const report = {
      ...figures,
      targets: vm.runtime.targets.map(describeTarget),
      monitors: vm.runtime
        .getMonitorState()
        .values()
        .map(record => describeMonitor(vm, record)),
      errors
    };
    // The `await` has to stay inside `try`: `finally` clears the VM, which must not happen before
    // the save is done.
    return {report: plain(report) as object, ...(options.save && {saved: await vm.saveProjectSb3('uint8array')})};
  } finally {
    // Reached after a failed load, when the clock was never installed, and after a good run, when
    // it is already uninstalled: `uninstall` has to bear both.
    clock.uninstall();
    vm.clear();
  }
}

function prepare(vm: VM, audio: SilentAudio, {compiler, warpTimer}: RunOptions): void {
  vm.setCompatibilityMode(true);
  vm.runtime.cloudOptions.limit = Infinity;
  vm.setCompilerOptions({enabled: compiler, warpTimer});
  // The renderer outlives the VM, so a stage size left by an earlier project must be put back.
  renderer.setStageSize(-240, 240, -180, 180);
  vm.attachStorage(storage);
  vm.attachRenderer(renderer);
  vm.attachAudioEngine(audio as never);
  vm.attachV2BitmapAdapter(new BitmapAdapter() as never);
  installProjectMetaStamping(vm);
}

async function run(
  vm: VM,
  clock: PageClock,
  audio: SilentAudio,
  options: RunOptions
): Promise<{steps: number; running: number; ms: number}> {
  const {runtime} = vm;
  // A copy, because `shift` below would empty the caller's list.
  const answers = [...options.answers];
  let isAsked = false;
  runtime.on('QUESTION', (question: string | null) => {
    isAsked = question !== null;
  });
  // A step's time budget is spent in looks at the clock and tests of touching, so that slow machines give the same result.
  let looks = 0;
  // With `touchingTime` at 0, the first look reads 0 and the second 1. If fifty touching tests
  // come before the third, it reads 2 + 1 = 3.
  runtime.sequencer.timer = new Timer({now: () => looks++ + touchingTime});
  // A frame rate of 30 gives 33.3 ms; 0 falls back to 60, so 16.7 ms, and avoids a division by
  // zero.
  runtime.currentStepTime = 1000 / (runtime.frameLoop.framerate || 60);
  if (options.flag) vm.greenFlag();
  let steps = 0;
  let ms = 0;
  do {
    if (steps >= options.steps) break;
    clock.move(runtime.currentStepTime);
    // Sounds that end by the new time resolve their promises here. The `await` that follows, even
    // of null, lets their callbacks run before the step.
    audio.step();
    // What blocks wait for outside of the project arrives between steps.
    await (runtime.threads.some(thread => thread.status === 1) ? nextTask() : null);
    const start = PageClock.now();
    runtime._step();
    ms += PageClock.now() - start;
    steps++;
    // At most one answer goes out after each step. With none left, `isAsked` stays set and the
    // loop goes on as before.
    if (isAsked && answers.length) {
      isAsked = false;
      runtime.emit('ANSWER', answers.shift());
    }
  } while (countRunning(vm) > 0);
  return {steps, running: countRunning(vm), ms: Math.round(ms * 100) / 100};
}

/**
 * Threads that update monitors and hats still pending are left out, since they could keep the loop
 * going with no script at work. In the result, a count above 0 means that the step limit ended the
 * run.
 */
function countRunning({runtime}: VM): number {
  return runtime.threads.filter(
    thread => runtime.isActiveThread(thread) && !thread.updateMonitor && !thread.isHatPending
  ).length;
}

function nextTask(): Promise<void> {
  const {port1, port2} = new MessageChannel();
  return new Promise(resolve => {
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}

function describeTarget(target: DrawableTarget): object {
  const all = Object.values(target.variables);
  // Names are the keys: of two variables with the same type and name, the later one in
  // `target.variables` stands.
  const byName = (type: string): object =>
    Object.fromEntries(all.filter(v => v.type === type).map(({name, value}) => [name, value]));
  return {
    name: target.getName(),
    stage: target.isStage,
    clone: !target.isOriginal,
    x: target.x,
    y: target.y,
    direction: target.direction,
    size: target.size,
    visible: target.visible,
    costume: target.getCurrentCostume()?.name ?? null,
    bubble: target.getCustomState('Scratch.looks')?.text || null,
    variables: byName(''),
    lists: byName('list')
  };
}

const labels: Record<string, string> = {
  motion_direction: 'direction',
  motion_xposition: 'x position',
  motion_yposition: 'y position',
  looks_size: 'size',
  sound_volume: 'volume',
  sound_tempo: 'tempo',
  sensing_answer: 'answer',
  sensing_loudness: 'loudness',
  sensing_online: 'online',
  sensing_username: 'username',
  sensing_timer: 'timer',
  looks_costumenumbername: 'costume',
  looks_backdropnumbername: 'backdrop',
  dayofweek: 'day of week'
};

/**
 * The name of a variable or list comes first, then the runtime's label, then the table. There
 * `looks_costumenumbername` with the choice `number` gives `costume number`; an opcode without an
 * entry leaves just the choice, so DAYOFWEEK becomes `day of week`.
 */
function describeMonitor({runtime}: VM, {opcode, params, spriteName, value, visible}: MonitorRecord): object {
  const choice = String(params?.NUMBER_NAME ?? params?.CURRENTMENU ?? '').toLowerCase();
  const own =
    params?.VARIABLE ??
    params?.LIST ??
    runtime.getLabelForOpcode(opcode!)?.label ??
    [labels[opcode!], labels[choice] ?? choice].filter(Boolean).join(' ');
  return {opcode, label: spriteName ? `${spriteName}: ${own}` : own, value, visible};
}

/** Numbers that JSON lacks, as texts. */
function plain(value: unknown): unknown {
  if (typeof value === 'number') return Number.isFinite(value) ? value : String(value);
  if (Array.isArray(value)) return value.map(plain);
  if (typeof value === 'object' && value !== null) {
    return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, plain(member)]));
  }
  return value ?? null;
}
