import {idleTurn} from '../../common/turns';
import type {DrawableTarget} from '../../project/drawable-target';
import {compile, compileFor, isCompiled} from './compile-cache';
import type {Runtime} from './runtime';

/** Milliseconds of compiling before the page gets a turn. */
const SLICE = 8;

interface Script {
  target: DrawableTarget;
  topBlockId: string;
}

/** Compiles the scripts that have a hat, ahead of their first run, and reports those that fail. */
export function precompile(runtime: Runtime): void {
  if (!runtime.compilerOptions.enabled) return;
  const scripts: Script[] = [];
  runtime.allScriptsDo((topBlockId, target) => {
    if (runtime.getIsHat(target.blocks.getBlock(topBlockId)?.opcode ?? '')) scripts.push({target, topBlockId});
  });
  void compileInSlices(runtime, scripts, true);
}

/** Compiles every script of the project that has no outcome yet. */
export function prewarmCompiler(runtime: Runtime): void {
  if (!runtime.compilerOptions.enabled) return;
  const scripts = runtime.targets
    .filter(target => target.isOriginal)
    .flatMap(target => target.blocks.getScripts().map(topBlockId => ({target, topBlockId})));
  void compileInSlices(runtime, scripts, false);
}

/** Whoever waits for the project comes first. */
async function compileInSlices(runtime: Runtime, scripts: readonly Script[], reports: boolean): Promise<void> {
  await idleTurn();
  let end = performance.now() + SLICE;
  for (const {target, topBlockId} of scripts) {
    const {blocks} = target;
    // The project may have changed since the last slice.
    if (!runtime.compilerOptions.enabled || runtime.getTargetById(target.id) !== target || !blocks.getBlock(topBlockId))
      continue;
    if (isCompiled(blocks, topBlockId)) continue;
    const thread = runtime.threadPool.acquire(topBlockId);
    thread.target = target;
    thread.blockContainer = blocks;
    thread.triedToCompile = true;
    thread.pushStack(topBlockId);
    if (reports) compileFor(thread);
    else compile(thread);
    runtime.threadPool.release(thread);
    if (performance.now() < end) continue;
    await idleTurn();
    end = performance.now() + SLICE;
  }
}
