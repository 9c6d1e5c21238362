import type {Call, Statement} from '../parser/syntax';
import {resolvePackageCall} from '../stdlib/packages';
import {listMethods} from '../words';
import {packLog as log} from './problems';
import {visitStatements} from './visit-syntax';

export interface KnownNames {
  isVariable(name: string): boolean;
  isList(name: string): boolean;
  importNamespaces: ReadonlyMap<string, string>;
}

/**
 * Finds out what each `name.method(…)` calls. Functions of packages become calls of their custom blocks; operations on
 * lists and texts are left for whoever makes the blocks. Of everything else, `onUnknown` hears what is odd about it.
 */
export function resolveMethodCalls(
  statements: readonly Statement[],
  known: KnownNames,
  onUnknown: (message: string, line: number) => void
): void {
  visitStatements(statements, {
    call(call) {
      if (call.callee.type !== 'identOrMethod') return;
      const {ident, method, line} = call.callee;
      const found = resolvePackageCall(known.importNamespaces, ident, method);
      if (found?.ident) {
        call.callee = {type: 'procedureCall', name: found.ident, line};
        return;
      }
      const most = known.isList(ident) ? listMethods.get(method)?.inputs.length : undefined;
      if (!found && most !== undefined && call.args.length > most) {
        onUnknown(`too many arguments for '.${method}(...)': ${call.args.length} instead of ${most}`, line);
        return;
      }
      const oddity = found
        ? `package '${ident}' has no function '.${method}(...)'`
        : explain(call, ident, method, known);
      if (!oddity) return;
      call.callee = {type: 'opcode', name: `${ident}_${method}`, line};
      log.warn(`[plinken] ${oddity} - packed as extension opcode ${ident}_${method}; run 'plinken check' for details`);
      onUnknown(oddity, line);
    }
  });
}

/** Null if the call is all right: extensions have names of their own. */
function explain({args}: Call, ident: string, method: string, known: KnownNames): string | null {
  const isVariable = known.isVariable(ident);
  if (isVariable && method === 'letter' && args.length === 1 && args[0].kind === 'positional') return null;
  if (known.isList(ident)) return listMethods.has(method) ? null : `list '${ident}' has no method '.${method}(...)'`;
  return isVariable ? `'${ident}' is a variable with no method '.${method}(...)'` : null;
}
