/*
 * Collects the names that a script uses and passes the undeclared ones to the tables of its target
 * or of the stage. The walk over the syntax reports names in values but does not enter fields, so
 * those are read from the arguments of the calls. Parameters of a custom block are taken out after
 * the walk, once its body has been read.
 */
import {messageNameOf} from '../emit/emit-script';
import type {Call, Statement, Value} from '../parser/syntax';
import {procedureOf} from './procedures';
import type {Stack, TargetBuild} from './project-build';
import {visitStatements} from './visit-syntax';

/**
 * Makes the variables, lists and messages that scripts use and nobody declared. Variables and lists belong to the
 * target, unless the stage has them; messages belong to the stage.
 */
export function autoDeclareReferences(own: TargetBuild, {calls, locals}: Stack, stage: TargetBuild | undefined): void {
  const {variables, lists, broadcasts} = referencedNames(calls);
  // The script's own list names count here because lists are handled after the variables. A bare
  // word that is also used as a list thus does not become a variable.
  const isList = (name: string): boolean => lists.has(name) || own.lists.has(name) || Boolean(stage?.lists.has(name));
  for (const name of variables) {
    if (locals.has(name) || own.cloudAliases.has(name) || isList(name) || stage?.variables.has(name)) continue;
    own.variables.find(name, () => [name, 0]);
  }
  for (const name of lists) if (!stage?.lists.has(name)) own.lists.find(name, () => [name, []]);
  for (const name of broadcasts) (stage ?? own).broadcasts.findInAnyCase(name, () => name);
}

interface Names {
  variables: Set<string>;
  lists: Set<string>;
  broadcasts: Set<string>;
}

const FIELDS: Record<string, keyof Names> = {
  VARIABLE: 'variables',
  LIST: 'lists',
  BROADCAST_OPTION: 'broadcasts'
};

function referencedNames(calls: readonly Statement[]): Names {
  const names: Names = {variables: new Set(), lists: new Set(), broadcasts: new Set()};
  visitStatements(calls, {
    call: call => addNamesOfKeys(call, names),
    value(value) {
      if (value.type === 'ident' || value.type === 'var') names.variables.add(value.name);
      else if (value.type === 'list') names.lists.add(value.name);
      else if (value.type === 'broadcast') names.broadcasts.add(value.name);
    }
  });
  // The parameters of a custom block are no variables.
  for (const {ident} of procedureOf(calls)?.params ?? []) names.variables.delete(ident);
  return names;
}

function addNamesOfKeys({args}: Call, names: Names): void {
  for (const argument of args) {
    if (argument.kind !== 'keyed') continue;
    const {sep, key, value} = argument;
    const isMessage = key === 'BROADCAST_INPUT';
    const isField = sep === 'field' && Object.hasOwn(FIELDS, key);
    // Where a block covers the message, the default beneath it still holds a name to declare.
    const literal = value?.type === 'obscured' ? value.shadow : value;
    const name = isMessage ? messageNameOf(literal) : isField ? nameInField(value) : null;
    if (name !== null) names[isMessage ? 'broadcasts' : FIELDS[key]].add(name);
  }
}

function nameInField(value: Value | undefined): string | null {
  switch (value?.type) {
    case 'string':
      return value.value;
    case 'ident':
    case 'var':
    case 'list':
    case 'broadcast':
      return value.name;
    case 'array':
    case 'json': {
      // An array such as ["score", "id1"] gives "score". An empty array or an object gives null,
      // and nothing is declared.
      const first = Array.isArray(value.value) ? value.value[0] : null;
      return typeof first === 'string' ? first : null;
    }
    default:
      return null;
  }
}
