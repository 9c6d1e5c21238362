/*
 * Turns the stacks gathered from the sources into blocks and merges them into the project. Names
 * are settled first: references are declared, method calls resolved, library scripts linked, and
 * the custom blocks of the targets combined. Then each target's stacks are emitted with those
 * tables, given ids, places and comments, and merged. At the end the inputs are checked and
 * missing extensions added. The order matters, as each phase reads what the ones before have
 * written into the stacks and registries.
 */
import {coreCategories} from '../../common/core-categories';
import type {TargetEntry} from '../../serialization/sb3/format';
import {BlockIdGenerator} from '../emit/block-ids';
import {emitScript} from '../emit/emit-script';
import type {
  CompiledScript,
  CompiledTarget,
  EmitOptions,
  EmittedBlocks,
  EmittedComment,
  EmittedScript
} from '../emit/emitted';
import {mergeCompiledScripts} from '../emit/merge-scripts';
import {inFront} from '../lookup';
import type {Json} from '../parser/syntax';
import type {SlotTable} from '../project-rest';
import {LIST, MESSAGE, NUMBER} from '../slots';
import {firstFree} from '../source-tree';
import {tagSafeId} from '../write/file-tags';
import {linkStandardLibrary} from './link-library';
import {nameLocalVariables} from './local-variables';
import {resolveMethodCalls} from './method-calls';
import {procedureOf} from './procedures';
import type {ProcedureRegistry, ProjectBuild, Stack, TargetBuild} from './project-build';
import {autoDeclareReferences} from './undeclared-names';
import {findUnknownWords} from './unknown-words';

/** Makes the blocks of all scripts and puts them into the project. */
export async function compileScripts(build: ProjectBuild, slots: SlotTable | undefined): Promise<void> {
  const {stage} = build;
  // Targets without scripts have nothing to compile, but their broadcasts still count below, and
  // so do their blocks in the final check.
  const targets = build.targets.filter(({stacks}) => stacks.length);
  if (!build.hasManifest) {
    // What the stage uses is there for all.
    const inOrder = targets.toSorted((a, b) => Number(b === stage) - Number(a === stage));
    for (const target of inOrder) {
      await build.pause();
      for (const stack of target.stacks) autoDeclareReferences(target, stack, stage);
    }
  }
  // Must come before linking: a call such as `name.method(…)` turns into a procedure call here,
  // and linking looks for procedure calls to find out which library scripts are needed.
  for (const target of targets) {
    await build.pause();
    resolveCalls(build, target);
  }
  linkStandardLibrary(targets, stage);

  // Taken after linking, which registers the library's custom blocks in the targets.
  const shared = sharedProcedures(targets);
  const procedures = [...shared.identToProccode.keys()];
  // Later entries of a Map replace earlier ones, so reversing the list makes the first id found
  // for a message name win.
  const messages = new Map(build.targets.flatMap(({broadcasts}) => [...broadcasts.ids]).toReversed());
  const compiled: CompiledTarget[] = [];
  for (const target of targets) {
    await build.pause();
    const options: EmitOptions = {
      ...overlaid(shared, target.procedures),
      varMap: inFront(target.variables.ids, stage?.variables.ids),
      listMap: inFront(target.lists.ids, stage?.lists.ids),
      broadcastNameToId: messages,
      slots
    };
    for (const stack of target.stacks) {
      findUnknownWords(stack, options, procedures, (message, line) => build.problems.add(stack.path, message, {line}));
    }
    compiled.push({name: target.target.name, scripts: compileTarget(build, target, options)});
  }
  await build.pause();
  build.replaceProject(mergeCompiledScripts(build.project, compiled));
  const extensions = new Set(build.project.extensions);
  // Goes over the targets without scripts as well, since blocks they already have must also be
  // valid and may need an extension.
  for (const {target} of build.targets) {
    await build.pause();
    checkInputs(target);
    addExtensionsOf(target, extensions);
  }
  build.project.extensions = [...extensions];
}

function resolveCalls({problems, stage}: ProjectBuild, target: TargetBuild): void {
  for (const {calls, locals, path} of target.stacks) {
    // Parameters of the custom block that a stack defines count as variables within that stack,
    // just as its locals do.
    const parameters = new Set(procedureOf(calls)?.params.map(({ident}) => ident));
    resolveMethodCalls(
      calls,
      {
        isList: name => target.lists.has(name) || Boolean(stage?.lists.has(name)),
        isVariable: name =>
          target.variables.has(name) || Boolean(stage?.variables.has(name)) || locals.has(name) || parameters.has(name),
        importNamespaces: target.importNamespaces
      },
      (message, line) => problems.add(path, message, {line})
    );
  }
}

/** The custom blocks of all targets. Those that may be called from everywhere come first. */
function sharedProcedures(targets: readonly TargetBuild[]): ProcedureRegistry {
  const registries = targets.map(({procedures}) => procedures);
  // Reversed for the same reason as the messages: if the first and the third target both define
  // `jump`, the entry of the third is written first and then replaced by that of the first.
  const merge = <K, V>(part: (registry: ProcedureRegistry) => Map<K, V>): Map<K, V> =>
    new Map(registries.toReversed().flatMap(registry => [...part(registry)]));
  const globals = registries
    .flatMap(registry => [...registry.globals].map(proccode => [proccode, registry] as const))
    .toReversed();
  const shared = {
    identToProccode: merge(registry => registry.identToProccode),
    procArgMaps: merge(registry => registry.procArgMaps),
    procMetaMaps: merge(registry => registry.procMetaMaps),
    globals: new Set<string>()
  };
  // Written after the merge, so a global definition replaces one that is not global, even from an
  // earlier target. Among several globals with the same proccode the earliest target wins again.
  for (const [proccode, {procArgMaps, procMetaMaps}] of globals) {
    shared.procArgMaps.set(proccode, procArgMaps.get(proccode)!);
    shared.procMetaMaps.set(proccode, procMetaMaps.get(proccode)!);
  }
  return shared;
}

/**
 * A target's own custom blocks go in front of those of the others, so a name defined in several
 * targets means the local one.
 */
function overlaid(shared: ProcedureRegistry, own: ProcedureRegistry): EmitOptions {
  return {
    identToProccode: inFront(own.identToProccode, shared.identToProccode),
    proceduresMapForTarget: inFront(own.procArgMaps, shared.procArgMaps),
    procMeta: inFront(own.procMetaMaps, shared.procMetaMaps)
  };
}

/** Scripts without a place stand in rows of five. */
const IN_ROW = 5;
export const COLUMN_WIDTH = 500;
export const ROW_HEIGHT = 700;

/** That of the script with this number, or the next one where no other script would be hidden. */
function findPlace(number: number, taken: Set<string>): [x: number, y: number] {
  for (let n = number; ; n++) {
    // Script 7, for example, stands in column 7 % 5 = 2 and row 1, which gives [1000, 700]. If
    // that is taken, 8 is tried with [1500, 700]. The search ends because the taken places are
    // finite in number.
    const place: [number, number] = [(n % IN_ROW) * COLUMN_WIDTH, Math.floor(n / IN_ROW) * ROW_HEIGHT];
    if (taken.has(`${place}`)) continue;
    taken.add(`${place}`);
    return place;
  }
}

function compileTarget(build: ProjectBuild, target: TargetBuild, options: EmitOptions): CompiledScript[] {
  const idGen = new BlockIdGenerator();
  // A manifest has the variables of the last build, which go on.
  const isTaken = (name: string): boolean => !build.hasManifest && target.variables.has(name);
  const locals = nameLocalVariables(target.stacks, isTaken);
  // Places are compared as text, and an array turns into the same "x,y" form as here. Stacks
  // without a place add entries such as "null,null", which match no real place.
  const places = new Set(target.stacks.map(({x, y}) => `${x},${y}`));
  return target.stacks.map((stack, n): CompiledScript => {
    for (const name of locals[n].values()) target.variables.find(name, () => [name, 0]);
    const comments: EmittedComment[] = [];
    // Locals come after the cloud aliases in the Map, so a local hides a cloud variable of the
    // same name.
    const script = emit(build, stack, {
      ...options,
      hatOpcode: stack.hatOpcode,
      localVars: new Map([...target.cloudAliases, ...locals[n]]),
      idGen,
      commentsOut: comments
    });
    // Has to happen before anything below uses an id: it renames the first block, replaces the
    // table of blocks and changes the comments that point to that block.
    if (stack.fileMarkerPrefix) tagScript(script, stack.fileMarkerPrefix, comments);
    const {topId, blocks} = script;
    const top = topId === null ? undefined : blocks[topId];
    if (top?.topLevel) {
      const {x, y} = stack;
      // One missing coordinate is enough to have a place chosen; the other one is then not used.
      [top.x, top.y] = x === null || y === null ? findPlace(n, places) : [x, y];
    }
    for (const comment of comments) {
      const id = build.addComment(target, comment, comment.blockId);
      // A block has room for one comment; another one lies free beside it.
      const block = comment.blockId === null ? undefined : blocks[comment.blockId];
      if (block) block.comment ??= id;
    }
    // The marker gives way to a comment from the source, so this must wait until the script's own
    // comments are attached.
    if (top && stack.fileMarkerComment && !top.comment) {
      top.comment = build.addMarker(target, stack.fileMarkerComment, top);
    }
    return {oldTopId: stack.topBlockId, newTopId: topId, blocks};
  });
}

function emit({problems}: ProjectBuild, {calls, path}: Stack, options: EmitOptions): EmittedScript {
  try {
    return emitScript(calls, options);
  } catch (error) {
    // Emitting that runs out of call stack surfaces as a `RangeError`. The script is then replaced
    // by an empty one, so the other scripts still compile; other errors go on to the caller.
    if (!(error instanceof RangeError)) throw error;
    const line = calls.find(call => call.line !== undefined)?.line;
    problems.add(path, 'this is nested too deeply', {line});
    return {topId: null, blocks: {}};
  }
}

/** Puts the name of the source file into the id of the first block. */
function tagScript(script: EmittedScript, prefix: string, comments: EmittedComment[]): void {
  const {topId: old, blocks} = script;
  const top = old === null ? undefined : blocks[old];
  if (!top) return;
  const id = firstFree(prefix + tagSafeId(old), candidate => candidate in blocks);
  // The table is built anew because the id is also the key; this way the renamed block keeps its
  // position in the order. Blocks that have the old id as parent are redirected in the same pass.
  const renamed: EmittedBlocks = {};
  for (const block of Object.values(blocks)) {
    if (block === top) block.id = id;
    if (block.parent === old) block.parent = id;
    renamed[block.id] = block;
  }
  for (const comment of comments) if (comment.blockId === old) comment.blockId = id;
  script.topId = id;
  script.blocks = renamed;
}

/** No project may leave here that the editor could not open. */
function checkInputs({name, blocks}: TargetEntry): void {
  for (const [id, block] of Object.entries(blocks)) {
    // A block in array form has no inputs to check.
    if (Array.isArray(block)) continue;
    for (const input in block.inputs) {
      for (const value of block.inputs[input]) {
        const flaw = Array.isArray(value) ? flawOf(value) : null;
        if (!flaw) continue;
        // Unlike the problems recorded elsewhere, this stops the build at the first flaw.
        throw new Error(
          `[plinken] invalid Scratch input primitive at target "${name}", block "${id}" (${block.opcode}), ` +
            `input "${input}": ${flaw}. ` +
            'Use a declared variable/list/broadcast name, or a valid raw primitive tuple.'
        );
      }
    }
  }
}

/** What is wrong with a value in its short form, such as [4, "10"]. */
function flawOf(value: Json[]): string | null {
  const [type, text, id] = value;
  if (typeof type !== 'number' || !Number.isInteger(type) || type < NUMBER || type > LIST) {
    return `unknown primitive type ${JSON.stringify(type)} in ${JSON.stringify(value)}`;
  }
  // Types from `MESSAGE` up to `LIST` carry an id besides the text. A tuple of type `MESSAGE` with
  // just a name is therefore reported as "must have 3 items, got 2".
  const length = type >= MESSAGE ? 3 : 2;
  let flaw: string;
  if (value.length !== length) flaw = `must have ${length} items, got ${value.length}`;
  else if (typeof text !== 'string') flaw = 'value must be a string';
  else if (length === 3 && typeof id !== 'string') flaw = `id must be a string, got ${JSON.stringify(id)}`;
  else return null;
  return `type ${type} tuple ${flaw}: ${JSON.stringify(value)}`;
}

/** Prefixes of opcodes that belong to the editor itself, or to extensions that it finds by their blocks. */
const CORE = new Set([
  ...coreCategories,
  ...'pen music videoSensing text2speech translate makeymakey microbit ev3 boost wedo2 gdxfor text note'.split(' ')
]);

/** Extensions whose blocks are used and that no source names. */
function addExtensionsOf({blocks}: TargetEntry, extensions: Set<string>): void {
  const opcodes = new Set<string>();
  for (const block of Object.values(blocks)) if (!Array.isArray(block) && block.opcode) opcodes.add(block.opcode);
  for (const opcode of opcodes) {
    // Takes what stands before the first underscore. For `foo_bar_run` that is `foo`, but if
    // `foo_bar` is already listed, the test for known prefixes stops `foo` from being added.
    // Opcodes without an underscore name no extension.
    const id = /^([A-Za-z][A-Za-z0-9]*)_/.exec(opcode)?.[1];
    const isKnown = !id || CORE.has(id) || [...extensions].some(known => opcode.startsWith(`${known}_`));
    if (!isKnown) extensions.add(id);
  }
}
