import {parse, stringify} from '../../common/json';
import {vmLog} from '../../common/logger';
import {randomId} from '../../common/random-id';
import type {Comment} from '../../project/comment';
import {platform} from '../../project/records';
import type {Runtime} from './runtime';

/** Ends the line of a stage comment that holds the project's options. Other editors look for it too. */
const MARKER = ' // _zpconfig_';

type Options = Record<string, unknown>;

export function findProjectOptionsComment(runtime: Runtime): Comment | null {
  const comments = runtime.getTargetForStage()?.comments ?? {};
  return Object.values(comments).find(comment => comment.text.includes(MARKER)) ?? null;
}

/** Reads the comment of a loaded project and applies what it says. */
export function parseProjectOptions(runtime: Runtime): void {
  runtime._storedProjectOptions = null;
  const comment = findProjectOptionsComment(runtime);
  if (!comment) return;
  const line = comment.text.split('\n').find(l => l.endsWith(MARKER));
  if (!line) {
    vmLog.warn('Config comment does not contain valid line');
    return;
  }
  let options: any;
  try {
    options = parse(line.slice(0, -MARKER.length));
    if (typeof options !== 'object' || options === null) throw new Error('Invalid object');
  } catch (error) {
    vmLog.warn('Config comment has invalid JSON', error);
    return;
  }
  runtime._storedProjectOptions = options;
  if (typeof options.framerate === 'number') runtime.setFramerate(options.framerate);
  if (options.turbo) {
    runtime.turboMode = true;
    runtime.emit('TURBO_MODE_ON');
  }
  if (options.interpolation) runtime.setInterpolation(true);
  if (options.runtimeOptions) runtime.setRuntimeOptions(options.runtimeOptions);
  if (options.hq) runtime.renderer?.setUseHighQualityRender(true);
  const width = Number(options.width) || runtime.stageWidth;
  const height = Number(options.height) || runtime.stageHeight;
  if (width !== runtime.stageWidth || height !== runtime.stageHeight) runtime.setStageSize(width, height);
}

export function generateAllProjectOptions(runtime: Runtime): Options {
  return {
    framerate: runtime.frameLoop.framerate,
    runtimeOptions: runtime.runtimeOptions,
    interpolation: runtime.interpolationEnabled,
    turbo: runtime.turboMode,
    hq: runtime.renderer ? runtime.renderer.useHighQualityRender : false,
    width: runtime.stageWidth,
    height: runtime.stageHeight
  };
}

export function differences(current: Options, defaults: Options): Options {
  const result: Options = {};
  for (const [name, value] of Object.entries(current)) {
    if (typeof value === 'object' && value !== null) {
      const inner = differences(value as Options, (defaults[name] ?? {}) as Options);
      if (Object.keys(inner).length) result[name] = inner;
    } else if (value !== defaults[name]) {
      result[name] = value;
    }
  }
  return result;
}

/** Writes the options that differ from the defaults into the comment, and the editor's theme when it is given. */
export function storeProjectOptions(runtime: Runtime, extra?: Record<string, unknown> | null): void {
  const options = runtime.generateDifferingProjectOptions();
  if (typeof extra === 'object' && extra !== null && Object.hasOwn(extra, 'oveltTheme')) options.oveltTheme = extra.oveltTheme;
  const text = `Configuration for ${platform.url || platform.name}
You can move, resize, and minimize this comment, but don't edit it by hand. This comment can be deleted to remove the stored settings.
${stringify(options)}${MARKER}`;
  const comment = findProjectOptionsComment(runtime);
  if (comment) comment.text = text;
  else runtime.getTargetForStage()?.createComment(randomId(), null, text, 50, 50, 350, 170, false);
  runtime.emitProjectChanged();
}
