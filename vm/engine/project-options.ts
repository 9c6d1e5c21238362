/*
 * Keeps a project's settings, such as frame rate and stage size, as a line of JSON in a stage
 * comment and applies them to the runtime. Before a new comment is parsed, changeProjectOptions
 * takes back what the last one set, as renewProjectOptions shows; storing goes the other way, from
 * the runtime's values through their differences from the defaults to the comment's text. The maps
 * ownValues and firstValues tell what the project set from what was there before, so parsing and
 * storing both have to note their values.
 */
import {parse, stringify} from '../../common/json';
import {vmLog} from '../../common/logger';
import {randomId} from '../../common/random-id';
import type {ScriptEdit} from '../../platform/block-editor/script-edits';
import type {Comment} from '../../project/comment';
import {platform} from '../../project/records';
import type {Runtime} from './runtime';
import {operations} from './runtime-operations';

/** Ends the line of a stage comment that holds the project's options. Other editors look for it too. */
const MARKER = ' // _zpconfig_';

type Options = Record<string, unknown>;

/**
 * A bare name in a method's body means the module's function and not the method, so
 * parseProjectOptions does not call itself here.
 */
export const projectOptionOperations = operations({
  findProjectOptionsComment(): Comment | null {
    return findProjectOptionsComment(this);
  },

  parseProjectOptions(): void {
    parseProjectOptions(this);
  },

  getStoredProjectOptions(): Record<string, any> | null {
    return this._storedProjectOptions;
  },

  _generateAllProjectOptions(): Options {
    return generateAllProjectOptions(this);
  },

  generateDifferingProjectOptions(): Options {
    // Gets the values through the runtime's method, so replacing that method also changes what is
    // stored.
    return differences(this._generateAllProjectOptions(), this._defaultStoredSettings);
  },

  storeProjectOptions(extra?: Record<string, unknown> | null): void {
    storeProjectOptions(this, extra);
  }
});

function findProjectOptionsComment(runtime: Runtime): Comment | null {
  const comments = runtime.getTargetForStage()?.comments ?? {};
  // Accepts the marker anywhere in the text; readOptions is stricter and wants it at the end of a
  // line. Of several such comments the first counts.
  return Object.values(comments).find(comment => comment.text.includes(MARKER)) ?? null;
}

/** What makes the comment, or its text, the same in another place that shows the stage's comments. */
export function projectOptionsEdits(runtime: Runtime): ScriptEdit[] {
  const comment = findProjectOptionsComment(runtime);
  if (!comment) return [];
  const {id: commentId, text, x, y, width, height} = comment;
  // The creation serves a place that lacks the comment, the change one that holds it with another
  // text.
  return [
    {type: 'comment_create', commentId, text, xy: {x: x ?? 0, y: y ?? 0}, width, height},
    {type: 'comment_change', commentId, oldContents_: {}, newContents_: {text}}
  ];
}

/** Reads the comment of a loaded project and applies what it says. */
function parseProjectOptions(runtime: Runtime): void {
  const options = readOptions(findProjectOptionsComment(runtime)?.text);
  runtime._storedProjectOptions = options;
  if (!options) return;
  // Taken before anything is applied, since noteOwnValues finds the project's own values by
  // comparing with it.
  const before = valuesOf(runtime);
  // The type test lets 0 through, which a test for truth would drop; the frame loop takes 0 as one
  // step for each refresh.
  if (typeof options.framerate === 'number') runtime.setFramerate(options.framerate);
  // False or missing leaves turbo, interpolation and hq as they are. Switching them off is the
  // work of setValues, when the former values come back.
  if (options.turbo) setTurbo(runtime, true);
  if (options.interpolation) runtime.setInterpolation(true);
  if (options.runtimeOptions) runtime.setRuntimeOptions(options.runtimeOptions);
  if (options.hq) runtime.renderer?.setUseHighQualityRender(true);
  setStageSize(runtime, options);
  noteOwnValues(runtime, before);
}

function readOptions(text = ''): Record<string, any> | null {
  if (!text.includes(MARKER)) return null;
  const line = text.split('\n').find(l => l.endsWith(MARKER));
  if (!line) {
    vmLog.warn('Config comment does not contain valid line');
    return null;
  }
  try {
    const options = parse(line.slice(0, -MARKER.length));
    // JSON such as 5 or null parses but holds no options. Throwing leads it to the same warning
    // and null result as a syntax error.
    if (typeof options !== 'object' || options === null) throw new Error('Invalid object');
    return options;
  } catch (error) {
    vmLog.warn('Config comment has invalid JSON', error);
    return null;
  }
}

function setStageSize(runtime: Runtime, options: Options): void {
  // Missing, zero or unreadable numbers keep the present size: with a stage of 480 by 360, a width
  // of 640 alone gives 640 by 360.
  const width = Number(options.width) || runtime.stageWidth;
  const height = Number(options.height) || runtime.stageHeight;
  if (width !== runtime.stageWidth || height !== runtime.stageHeight) runtime.setStageSize(width, height);
}

function setTurbo(runtime: Runtime, on: boolean): void {
  runtime.turboMode = on;
  runtime.emit(on ? 'TURBO_MODE_ON' : 'TURBO_MODE_OFF');
}

/** Option names, those of the runtime options behind a dot, and their values. */
type Values = Map<string, unknown>;
/** What the open project has set itself, with what was there before: that comes back after it. */
const ownValues = new WeakMap<Runtime, Map<string, {before: unknown; own: unknown}>>();
/** What the user had chosen when the open project came. */
const firstValues = new WeakMap<Runtime, Values>();

function valuesOf(runtime: Runtime): Values {
  const {runtimeOptions, ...others} = generateAllProjectOptions(runtime);
  // Flattens the runtime options so that each is compared and restored by itself. The dot keeps
  // their names from clashing with the outer ones, and setValues cuts it off again.
  return new Map([
    ...Object.entries(others),
    ...Object.entries(runtimeOptions as Options).map(([name, value]) => [`.${name}`, value] as const)
  ]);
}

function noteOwnValues(runtime: Runtime, before: Values): void {
  const known = ownValues.get(runtime) ?? new Map();
  for (const [name, own] of valuesOf(runtime)) {
    // Keeps the oldest value from before: if the project raises the frame rate from 30 to 60 and a
    // later store notes 90, the entry becomes before 30 and own 90, so closing the project still
    // leads back to 30.
    if (!Object.is(own, before.get(name)))
      known.set(name, {before: known.has(name) ? known.get(name).before : before.get(name), own});
  }
  ownValues.set(runtime, known);
}

function setValues(runtime: Runtime, values: Values): void {
  const present = valuesOf(runtime);
  // Only real changes are applied, so an unchanged frame rate does not restart the loop and an
  // unchanged turbo mode sends no event.
  const changes: Options = Object.fromEntries(
    [...values].filter(([name, value]) => !Object.is(value, present.get(name)))
  );
  const runtimeOptions = Object.entries(changes)
    .filter(([name]) => name.startsWith('.'))
    .map(([name, value]) => [name.slice(1), value]);
  if ('framerate' in changes) runtime.setFramerate(changes.framerate as number);
  if ('turbo' in changes) setTurbo(runtime, Boolean(changes.turbo));
  if ('interpolation' in changes) runtime.setInterpolation(Boolean(changes.interpolation));
  if (runtimeOptions.length) runtime.setRuntimeOptions(Object.fromEntries(runtimeOptions));
  if ('hq' in changes) runtime.renderer?.setUseHighQualityRender(Boolean(changes.hq));
  setStageSize(runtime, changes);
}

/**
 * Ends what the open project's comment has set, except where the user has chosen something else since. The stage gets
 * the next project's size at once: its monitors are placed by that. Answers how to put everything back.
 */
export function changeProjectOptions(runtime: Runtime, nextComments: ReadonlyArray<{text?: unknown}>): () => void {
  const values = valuesOf(runtime);
  const own = ownValues.get(runtime);
  const first = firstValues.get(runtime);
  const before = new Map(values);
  // With 30 before and 60 set by the project, a present 60 goes back to 30, but a present 120 was
  // chosen since and stays.
  for (const [name, value] of own ?? []) if (Object.is(values.get(name), value.own)) before.set(name, value.before);
  ownValues.delete(runtime);
  // The next project's comments are not in the runtime yet, so they come as plain data whose text
  // may be missing or of another type.
  const next = readOptions(nextComments.map(({text}) => String(text)).find(text => text.includes(MARKER)));
  setValues(
    runtime,
    new Map([
      ...before,
      ...(['width', 'height'] as const).map(name => [name, Number(next?.[name]) || before.get(name)] as const)
    ])
  );
  // Leaves out the next project's size, so that a later store counts that size as the project's
  // own.
  firstValues.set(runtime, before);
  // Notes the size just set. When the comment is parsed later the size is already in place and
  // would not show up as a change, so it would outlive the project.
  noteOwnValues(runtime, before);
  return () => {
    // Values first, then the notes about them, where there were any.
    setValues(runtime, values);
    if (own) ownValues.set(runtime, own);
    if (first) firstValues.set(runtime, first);
  };
}

/** Applies what the comment says after somebody else has changed it. */
export function renewProjectOptions(runtime: Runtime): void {
  // Taking everything back first lets an option that was removed from the comment return to its
  // former value; parsing alone would leave it set.
  changeProjectOptions(runtime, Object.values(runtime.getTargetForStage()?.comments ?? {}));
  parseProjectOptions(runtime);
}

function generateAllProjectOptions(runtime: Runtime): Options {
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

function differences(current: Options, defaults: Options): Options {
  const result: Options = {};
  for (const [name, value] of Object.entries(current)) {
    if (typeof value === 'object' && value !== null) {
      // Nested options are compared one by one, so a single changed runtime option does not store
      // the whole group. A group without differences is left out.
      const inner = differences(value as Options, (defaults[name] ?? {}) as Options);
      if (Object.keys(inner).length) result[name] = inner;
    } else if (value !== defaults[name]) {
      result[name] = value;
    }
  }
  return result;
}

/** Writes the options that differ from the defaults into the comment, and the editor's theme when it is given. */
function storeProjectOptions(runtime: Runtime, extra?: Record<string, unknown> | null): void {
  const options = runtime.generateDifferingProjectOptions();
  // The differences never contain the theme, which is no runtime value, so it is kept only when
  // the caller passes it.
  if (typeof extra === 'object' && extra !== null && Object.hasOwn(extra, 'oveltTheme'))
    options.oveltTheme = extra.oveltTheme;
  runtime._storedProjectOptions = options;
  // What differs from the user's first values is now in the comment and belongs to the project.
  // Without first values the comparison is with the present ones and notes nothing new.
  noteOwnValues(runtime, firstValues.get(runtime) ?? valuesOf(runtime));
  // The options stand on the last line, directly before the marker, because readOptions parses
  // just the line that ends with it.
  const text = `Configuration for ${platform.url || platform.name}
You can move, resize, and minimize this comment, but don't edit it by hand. This comment can be deleted to remove the stored settings.
${stringify(options)}${MARKER}`;
  const comment = findProjectOptionsComment(runtime);
  // Replacing only the text keeps the place and size that the user gave the comment.
  if (comment) comment.text = text;
  else runtime.getTargetForStage()?.createComment(randomId(), null, text, 50, 50, 350, 170, false);
  runtime.emitProjectChanged();
}
