import type {Call, Statement, Value} from '../parser/syntax';

export interface SyntaxVisitor {
  /** Every block that stands as a statement. */
  statement?(call: Call): void;
  /** Every block, be it a statement or a value. */
  call?(call: Call): void;
  /** Every value of an input, with those inside of it. */
  value?(value: Value): void;
  /** The name that a `local` declares. */
  local?(name: string): void;
}

/** Goes through the statements of a script with everything in them. */
export function visitStatements(statements: readonly Statement[], visitor: SyntaxVisitor): void {
  for (const statement of statements) {
    if (statement.type === 'call') {
      visitor.statement?.(statement);
      visitCall(statement, visitor);
    } else if (statement.type === 'procDef') {
      visitStatements(statement.body, visitor);
    } else if (statement.type === 'localDecl') {
      visitor.local?.(statement.name);
      visitValue(statement.value, visitor);
    }
  }
}

function visitCall(call: Call, visitor: SyntaxVisitor): void {
  visitor.call?.(call);
  for (const argument of call.args) {
    if (argument.kind === 'branch') visitStatements(argument.body, visitor);
    else if (argument.value && !(argument.kind === 'keyed' && argument.sep === 'field')) {
      visitValue(argument.value, visitor);
    }
  }
}

function visitValue(value: Value, visitor: SyntaxVisitor): void {
  visitor.value?.(value);
  if (value.type === 'call') visitCall(value.value, visitor);
  else if (value.type === 'obscured') {
    visitValue(value.active, visitor);
    visitValue(value.shadow, visitor);
  }
}

/** The names that a script declares for itself. */
export function localNames(statements: readonly Statement[]): Set<string> {
  const names = new Set<string>();
  visitStatements(statements, {local: name => names.add(name)});
  return names;
}
