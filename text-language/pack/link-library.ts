/*
 * Adds to each target the package scripts it needs, as if they had been written there. The
 * packages a target imports are parsed into definitions by name, the calls in its stacks are
 * followed through those definitions, and what is reached is registered and appended to the
 * stacks. Calls must already be resolved to procedure calls, since no other form is recognized
 * here.
 */
import {parseSource} from '../parser/parse-source';
import type {Statement} from '../parser/syntax';
import {LIBRARY_FILE_PREFIX, orderPackageImports, stdlibPackages} from '../stdlib/packages';
import {tagCommentText, tagIdPrefix} from '../write/file-tags';
import {registerProcedure} from './procedures';
import {packLog as log} from './problems';
import type {Stack, TargetBuild} from './project-build';
import {autoDeclareReferences} from './undeclared-names';
import {localNames, visitStatements} from './visit-syntax';

/** Copies into each target the custom blocks of imported packages that its scripts call, and those that these call. */
export function linkStandardLibrary(targets: readonly TargetBuild[], stage: TargetBuild | undefined): void {
  // Kept across targets, so a package is parsed once. Targets that link the same definition share
  // one `Stack` object, and changing it in place changes it for all of them.
  const parsed = new Map<string, Map<string, Stack>>();
  for (const target of targets) {
    const library = new Map<string, Stack>();
    for (const id of orderPackageImports(target.imports)) {
      if (!parsed.has(id)) parsed.set(id, definitionsOf(id));
      // The first package in import order keeps a name that several define.
      for (const [ident, stack] of parsed.get(id)!) if (!library.has(ident)) library.set(ident, stack);
    }
    if (!library.size) continue;
    const linked: Stack[] = [];
    for (const ident of calledProcedures(target, library)) {
      const stack = library.get(ident)!;
      linked.push(stack);
      registerProcedure(target.procedures, stack.calls);
    }
    if (!linked.length) continue;
    target.stacks.push(...linked);
    // Done for linked scripts here, because they join the stacks after the names of the target's
    // own scripts were dealt with.
    for (const stack of linked) autoDeclareReferences(target, stack, stage);
  }
}

/** The scripts of a package by the names of their definitions. */
function definitionsOf(id: string): Map<string, Stack> {
  const {scripts, errors} = parseSource(stdlibPackages.get(id)!.source, {attachLineComments: false});
  for (const {message} of errors) log.warn(`[plinken] stdlib ${id}: skipped unparsable statement: ${message}`);
  const path = LIBRARY_FILE_PREFIX + id;
  const definitions = new Map<string, Stack>();
  for (const {calls, x, y} of scripts) {
    const [first] = calls;
    // Scripts that do not begin with a definition are left out, and of two definitions with one
    // name the first stays.
    if (first.type !== 'procDef' || definitions.has(first.ident)) continue;
    definitions.set(first.ident, {
      calls,
      locals: localNames(calls),
      hatOpcode: null,
      topBlockId: null,
      x,
      y,
      fileMarkerPrefix: tagIdPrefix(path),
      fileMarkerComment: tagCommentText(path),
      path
    });
  }
  return definitions;
}

/** In the order in which they are first called. */
function calledProcedures({stacks, procedures}: TargetBuild, library: ReadonlyMap<string, Stack>): Set<string> {
  const called = new Set<string>();
  const collect = (statements: readonly Statement[]): void =>
    visitStatements(statements, {
      call({callee}) {
        if (callee.type !== 'procedureCall' || !library.has(callee.name)) return;
        // The target's own definition of a name wins.
        if (!procedures.identToProccode.has(callee.name)) called.add(callee.name);
      }
    });
  for (const {calls} of stacks) collect(calls);
  // The set grows while it is walked through.
  for (const ident of called) collect(library.get(ident)!.calls);
  return called;
}
