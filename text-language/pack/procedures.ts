import {defaultProccode} from '../emit/emit-script';
import type {ProcDef, Statement} from '../parser/syntax';
import type {ProcedureRegistry} from './project-build';

/** A definition may be called before it is read, and by other targets. */
export function registerProcedure(
  {identToProccode, procArgMaps, procMetaMaps, globals}: ProcedureRegistry,
  calls: readonly Statement[]
): void {
  const definition = procedureOf(calls);
  if (!definition) return;
  const {ident, params, warp, customcolor, returns} = definition;
  const proccode = definition.proccode ?? defaultProccode(ident, params.length);
  if (!identToProccode.has(ident)) identToProccode.set(ident, proccode);
  if (procArgMaps.has(proccode)) return;
  procArgMaps.set(
    proccode,
    params.map(parameter => parameter.ident)
  );
  procMetaMaps.set(proccode, {warp, customcolor, returns});
  if (definition.global) globals.add(proccode);
}

/** The definition that a script consists of, if it is one. */
export function procedureOf(calls: readonly Statement[]): ProcDef | null {
  const [definition, ...more] = calls.filter(({type}) => type !== 'commentDecl');
  return definition?.type === 'procDef' && !more.length ? definition : null;
}
