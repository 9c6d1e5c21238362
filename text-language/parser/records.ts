import type {
  ArrayValue,
  BranchArgument,
  Call,
  CallValue,
  CommentDecl,
  KeyedArgument,
  Statement,
  StringValue,
  Value,
  Argument
} from './syntax';

/** The records that most readers make. */

/** `line` is there on calls that were written by name. */
export function call(opcode: string, args: Argument[], line?: number): Call {
  const callee: Call['callee'] = {type: 'opcode', name: opcode};
  if (line !== undefined) callee.line = line;
  return {type: 'call', callee, args};
}

export function callValue(value: Call): CallValue {
  return {type: 'call', value};
}

export function reporter(opcode: string, args: Argument[]): CallValue {
  return callValue(call(opcode, args));
}

export function input(key: string, value: Value | undefined): KeyedArgument {
  return {kind: 'keyed', sep: 'input', key, value};
}

export function field(key: string, content: string | Value): KeyedArgument {
  const value: Value = typeof content === 'string' ? fieldText(content) : content;
  return {kind: 'keyed', sep: 'field', key, value};
}

function fieldText(text: string): ArrayValue {
  return {type: 'array', value: [text]};
}

export function branch(key: BranchArgument['key'], wireKey: string, body: Statement[]): BranchArgument {
  return {kind: 'branch', key, wireKey, body};
}

export function stringValue(value: string): StringValue {
  return {type: 'string', value};
}

/** A choice of a drop-down menu. */
export function menuValue(menuOpcode: string, choice: StringValue): CallValue {
  return reporter(menuOpcode, [{kind: 'positional', value: choice}]);
}

/** What was written where a menu stands: a quoted text is one of its choices, a reporter takes its place. */
export function menuValueOf(menuOpcode: string, value: Value): Value {
  return value.type === 'string' ? menuValue(menuOpcode, value) : value;
}

/** A block with any number of inputs, and a mutation that counts them. */
export function variadicCall(opcode: string, values: Value[], prefix: string): Call {
  const mutation: Value = {
    type: 'json',
    value: {tagName: 'mutation', children: [], itemcount: String(values.length)}
  };
  return call(opcode, [...values.map((value, i) => input(prefix + (i + 1), value)), field('mutation', mutation)]);
}

/** A value that stands alone on its line. */
export function bareValueStatement(value: Value): Call {
  return call('__bare_value', [{kind: 'keyed', sep: 'field', key: 'VALUE', value: fieldForm(value)}]);
}

function fieldForm(value: Value): Value {
  switch (value.type) {
    case 'ident':
      return fieldText(value.name);
    case 'var':
    case 'list':
    case 'broadcast':
      return {type: 'array', value: [value.name, value.id]};
    case 'json':
      return {type: 'json', value: Array.isArray(value.value) ? value.value : [value.value]};
    default:
      return fieldText(textOf(value) ?? '');
  }
}

/** The text of a literal; null for anything else. */
export function textOf(value: Value): string | null {
  return value.type === 'string' || value.type === 'number' || value.type === 'boolean' ? String(value.value) : null;
}

/** A comment of the usual size that belongs to no certain block. */
export function plainComment(text: string, anchor: CommentDecl['anchor']): CommentDecl {
  return {type: 'commentDecl', text, x: 0, y: 0, width: 200, height: 200, minimized: false, forId: null, anchor};
}
