/*
 * Turns parsed statements into the flat table of linked blocks that project files hold. A single
 * custom block definition takes its own path; other scripts become a chain in which each block
 * knows its parent and its next. Calls are first resolved against the names of variables, lists
 * and messages given in the options, then their arguments become inputs, fields, branches or a
 * mutation. An input's form depends on the slot it goes into, which decides what lies under a
 * reporter. Every block is entered in the shared table as soon as it is created, so nested values
 * and branches need only hand back an id.
 */
import {emptyRecord, setOwn} from '../../common/empty-record';
import type {FieldArray, InputArray, InputValue, Primitive} from '../../serialization/sb3/format';
import type {
  Argument,
  Call,
  Callee,
  CallValue,
  CommentDecl,
  Json,
  KeyedArgument,
  LocalDecl,
  ProcDef,
  Statement,
  Value
} from '../parser/syntax';
import type {Lookup} from '../lookup';
import type {Slot} from '../project-rest';
import {BOOLEAN, LIST, MESSAGE, NUMBER, parameterKinds, procedureSlots, slotOf, TEXT, VARIABLE} from '../slots';
import {listMethods} from '../words';
import {BlockIdGenerator} from './block-ids';
import type {EmitOptions, EmittedBlock, EmittedBlocks, EmittedScript} from './emitted';

/**
 * Turns the statements of one script into blocks as project files hold them. Blocks of the core get the box that their
 * slots usually have, and the usual value under a reporter.
 */
export function emitScript(statements: readonly Statement[], options: EmitOptions = {}): EmittedScript {
  const emitter = new ScriptEmitter(options);
  const others = statements.filter(statement => statement.type !== 'commentDecl');
  // Comments beside a definition do not count as statements, so they are handed over and end up at
  // its top block.
  if (others.length === 1 && others[0].type === 'procDef') {
    return emitter.definition(
      others[0],
      statements.filter(statement => statement.type === 'commentDecl')
    );
  }
  const topId = emitter.chain(statements, true);
  return {topId, blocks: emitter.blocks};
}

/** The text of a custom block that was defined without one. */
export function defaultProccode(ident: string, parameterCount: number): string {
  // For example, "jump" with 2 parameters gives "jump %s %s", and a blank name gives "proc".
  return [ident.trim() || 'proc', ...Array<string>(parameterCount).fill('%s')].join(' ');
}

/** The block for `list.method(…)`; null when lists have no such method. */
export function listMethodCall(list: string, method: string, args: readonly Argument[]): Call | null {
  const row = listMethods.get(method);
  if (!row) return null;
  // Values are matched to the method's inputs by position, whatever key they had. Too many are
  // dropped, and a missing one is undefined, which later becomes the slot's empty form.
  const values = args.filter(arg => arg.kind !== 'branch').map(arg => arg.value);
  return {
    type: 'call',
    callee: {type: 'opcode', name: row.opcode},
    args: [
      ...row.inputs.map((key, i): KeyedArgument => ({kind: 'keyed', sep: 'input', key, value: values[i]})),
      {kind: 'keyed', sep: 'field', key: 'LIST', value: {type: 'list', name: list, id: null}}
    ]
  };
}

/** Whether a JSON value is a box, variable or list in the short form of project files, such as [4, "10"]. */
export function isPrimitive(value: Json): boolean {
  if (!Array.isArray(value)) return false;
  const [code, text] = value;
  // The codes from MESSAGE on also carry an id, hence three entries instead of two. An entry with
  // a number as its text, such as [4, 10], is ordinary JSON, and so is a variable with more
  // entries, such as a position.
  return (
    typeof code === 'number' &&
    Number.isInteger(code) &&
    code >= NUMBER &&
    code <= LIST &&
    typeof text === 'string' &&
    value.length === (code >= MESSAGE ? 3 : 2)
  );
}

/** Whatever literal stands where a message belongs is the message's name. Null for anything else. */
export function messageNameOf(value: Value | undefined): string | null {
  switch (value?.type) {
    case 'broadcast':
      return value.name;
    case 'string':
      return value.value;
    case 'number':
      return value.raw;
    case 'json':
      // A short form is no name, but other JSON is: its text becomes the name of the message.
      return isPrimitive(value.value) ? null : JSON.stringify(value.value);
    default:
      return null;
  }
}

interface ScopeParameter {
  /**
   * "b" is a condition and gets the boolean reporter; the other two share one kind of reporter.
   */
  kind: 'b' | 'n' | 's';
  name: string;
}
type AnySlot = Slot | typeof BOOLEAN | undefined;
/** A call whose callee is known. */
type ResolvedCall = Call & {callee: Exclude<Callee, {type: 'identOrMethod'}>};

/**
 * The text is passed on as a plain name, so whether it is a parameter, a local or a variable is
 * decided later, in ident.
 */
const letterCall = (ident: string, letter: Value | undefined): ResolvedCall => ({
  type: 'call',
  callee: {type: 'opcode', name: 'operator_letter_of'},
  args: [
    {kind: 'keyed', sep: 'input', key: 'LETTER', value: letter},
    {kind: 'keyed', sep: 'input', key: 'STRING', value: {type: 'ident', name: ident}}
  ]
});
/**
 * With these choices of the stop block the script goes on, so blocks may follow it.
 */
const GOES_ON = ['other scripts in sprite', 'other scripts in stage'];
const noNames: ReadonlyMap<string, string> = new Map();

class ScriptEmitter {
  readonly blocks: EmittedBlocks = emptyRecord();
  private readonly ids: BlockIdGenerator;
  private readonly variables: Lookup<string>;
  private readonly lists: Lookup<string>;
  private readonly messages: ReadonlyMap<string, string>;
  private readonly locals: Lookup<string>;
  /** Of the custom block whose body is being read, by the name in the source. */
  private parameters = new Map<string, ScopeParameter>();

  constructor(private readonly options: EmitOptions) {
    // A new generator starts from the beginning, so scripts whose blocks go into one table must
    // share one, or their ids would clash.
    this.ids = options.idGen ?? new BlockIdGenerator();
    this.variables = options.varMap ?? noNames;
    this.lists = options.listMap ?? noNames;
    this.messages = options.broadcastNameToId ?? noNames;
    this.locals = options.localVars ?? noNames;
  }

  /**
   * Ids follow the order of creation, so an owner has its id before the blocks in its inputs.
   * Whatever is in more wins over the defaults.
   */
  private add(opcode: string, parent: string | null, more?: Partial<EmittedBlock>): EmittedBlock {
    const block: EmittedBlock = {
      id: this.ids.next(),
      opcode,
      next: null,
      parent,
      inputs: {},
      fields: {},
      shadow: false,
      topLevel: false,
      ...more
    };
    this.blocks[block.id] = block;
    return block;
  }

  private comment(comment: CommentDecl, blockId: string | null): void {
    // A block named by the comment itself comes before the one found by position.
    this.options.commentsOut?.push({...comment, blockId: comment.forId ?? blockId});
  }

  /** Answers the id of the first block. */
  chain(statements: readonly Statement[], isTop: boolean): string | null {
    let topId: string | null = null;
    let previous: EmittedBlock | null = null;
    /** Comments above a statement wait for it, those before any statement for the end. */
    let waiting: CommentDecl[] = [];
    const homeless: CommentDecl[] = [];
    for (const statement of statements) {
      if (statement.type === 'commentDecl') {
        // A comment that belongs to what precedes it is attached at once, if there is a block
        // before it.
        if (statement.forId || (statement.anchor === 'prev' && previous)) this.comment(statement, previous?.id ?? null);
        else if (statement.anchor === 'prev') homeless.push(statement);
        else waiting.push(statement);
        continue;
      }
      // The chain continues at a block known only by its id. What follows it in the source is not
      // read, and when it comes first, the id returned may have no entry in the table.
      if (statement.type === 'danglingNext') {
        if (previous) this.link(previous, statement.id);
        else topId = statement.id;
        break;
      }
      // Declarations and scripts have no place among the blocks of a script.
      if (statement.type !== 'call' && statement.type !== 'localDecl') continue;
      const block = this.statement(statement, previous?.id ?? null);
      if (previous) this.link(previous, block.id);
      else topId = block.id;
      // Only after the block is complete, since its inputs were shaped by the opcode that makeTop
      // may replace.
      if (!previous && isTop) this.makeTop(block);
      for (const comment of waiting) this.comment(comment, block.id);
      waiting = [];
      previous = block;
    }
    // Comments after the last statement go to the last block. In a script without blocks the id is
    // null.
    for (const comment of waiting) this.comment(comment, previous?.id ?? topId);
    for (const comment of homeless) this.comment(comment, topId);
    return topId;
  }

  private link(block: EmittedBlock, next: string): void {
    block.next = next;
    // The mutation was made before it was known whether anything follows, so it is corrected here.
    if (block.opcode === 'control_stop' && block.mutation) block.mutation.hasnext = 'true';
  }

  private makeTop(block: EmittedBlock): void {
    Object.assign(block, {topLevel: true, parent: null, x: 0, y: 0});
    const {hatOpcode} = this.options;
    if (!hatOpcode) return;
    block.opcode = hatOpcode;
    // A variable's reporter standing alone arrives with its name in the field VALUE, and needs it
    // in VARIABLE with an id: ["speed", null] becomes ["speed", id of speed], or null when that is
    // unknown.
    if (hatOpcode !== 'data_variable' || !block.fields.VALUE) return;
    const [name] = block.fields.VALUE;
    block.fields = {VARIABLE: [name, this.variables.get(name) ?? null]};
  }

  private statement(statement: Call | LocalDecl, parent: string | null): EmittedBlock {
    if (statement.type === 'call') return this.call(statement, parent, false);
    const block = this.add('data_setvariableto', parent);
    // A local is kept in a real variable, whose name may differ from the one in the source.
    const name = this.locals.get(statement.name) ?? statement.name;
    block.fields.VARIABLE = [name, this.variables.get(name) ?? null];
    this.fill(block, 'VALUE', statement.value, slotOf(block.opcode, 'VALUE'));
    return block;
  }

  private call(given: Call, parent: string | null, isReporter: boolean): EmittedBlock {
    const call = this.resolve(given);
    if (call.callee.type === 'procedureCall') return this.procedureCall(call, parent, isReporter);
    const {name: opcode} = call.callee;
    const block = this.add(opcode, parent);
    // Positional arguments get the inputs A, B, C and so on. Only they are counted, so a keyed one
    // in between does not skip a letter.
    let positional = 0;
    for (const arg of call.args) {
      if (arg.kind === 'branch') this.branch(block, arg.wireKey ?? arg.key.toUpperCase(), arg.body);
      else if (arg.kind === 'positional') this.input(block, String.fromCharCode(65 + positional++), arg.value);
      else if (arg.sep === 'input') this.input(block, arg.key, arg.value);
      else if (arg.key === 'mutation' && arg.value?.type === 'json') block.mutation = arg.value.value as any;
      else setOwn(block.fields, arg.key, this.field(arg.key, arg.value));
    }
    // Two values are what the editor's own blocks have without a count.
    if (/^operator_(min|max)$/.test(opcode) && block.mutation?.itemcount === '2') delete block.mutation;
    // A stop block always carries this mutation. The field decides its value, so it has to be read
    // after the arguments.
    if (opcode === 'control_stop' && !block.mutation) {
      const hasnext = String(GOES_ON.includes(block.fields.STOP_OPTION?.[0]));
      block.mutation = {tagName: 'mutation', children: [], hasnext};
    }
    return block;
  }

  /** `name.method(…)` is known only where the names are. */
  private resolve(call: Call): ResolvedCall {
    // A list method comes first, then the letter of a text. Anything else is taken as an opcode in
    // two parts: motion.movesteps becomes motion_movesteps. A list without such a method also ends
    // there.
    if (call.callee.type !== 'identOrMethod') return call as ResolvedCall;
    const {ident, method} = call.callee;
    const listCall = this.lists.has(ident) ? listMethodCall(ident, method, call.args) : null;
    if (listCall) return listCall as ResolvedCall;
    const isText = this.locals.has(ident) || this.parameters.has(ident) || this.variables.has(ident);
    const [arg] = call.args;
    if (isText && method === 'letter' && call.args.length === 1 && arg.kind === 'positional') {
      return letterCall(ident, arg.value);
    }
    return {...call, callee: {type: 'opcode', name: `${ident}_${method}`}};
  }

  private procedureCall({callee, args}: ResolvedCall, parent: string | null, isReporter: boolean): EmittedBlock {
    const {name} = callee;
    const {identToProccode, proceduresMapForTarget, procMeta} = this.options;
    // Without an entry the name itself serves as the proccode.
    const proccode = identToProccode?.get(name) ?? name;
    // The ids of the definition tie the arguments to its parameters. For an unknown one they are
    // arg0, arg1 and so on, one for each argument.
    const ids = proceduresMapForTarget?.get(proccode) ?? args.map((_, i) => `arg${i}`);
    const meta = procMeta?.get(proccode);
    const block = this.add('procedures_call', parent, {
      mutation: {
        tagName: 'mutation',
        children: [],
        proccode,
        argumentids: JSON.stringify(ids),
        warp: String(meta?.warp ?? false),
        ...(meta?.customcolor && {customcolor: meta.customcolor}),
        ...(isReporter && {return: meta?.returns === '2' ? '2' : '1'})
      }
    });
    const slots = procedureSlots(proccode);
    // Goes by the ids and not by the arguments, so arguments beyond the definition's parameters
    // are dropped.
    ids.forEach((id, i) => {
      const arg = args[i];
      // A missing argument leaves its input out entirely, where other blocks would get an empty
      // box.
      if (!arg || arg.kind === 'branch' || !arg.value || arg.value.type === 'null') return;
      this.fill(block, id, arg.value, slots[i]);
    });
    return block;
  }

  private branch(owner: EmittedBlock, input: string, body: readonly Statement[]): void {
    const first = this.chain(body, false);
    // An empty branch has no input at all.
    if (first === null) return;
    // The 2 marks an input that has no shadow under it.
    setOwn(owner.inputs, input, [2, first]);
    // The chain began without a parent, so it is set here. There is no entry when the branch
    // starts with a block known only by its id.
    const block = this.blocks[first];
    if (block) block.parent = owner.id;
  }

  private input(owner: EmittedBlock, key: string, value: Value | undefined): void {
    this.fill(owner, key, value, slotOf(owner.opcode, key, this.options.slots));
  }

  private fill(owner: EmittedBlock, key: string, value: Value | undefined, slot: AnySlot): void {
    const input = this.inputArray(owner.id, key, value, slot);
    if (input) setOwn(owner.inputs, key, input);
  }

  /** Null leaves the slot empty. */
  private inputArray(owner: string, key: string, given: Value | undefined, slot: AnySlot): InputArray | null {
    // Undefined for slots that are conditions, menus or unknown, so the box falls back to the
    // usual code of the value.
    const code = slot && slot !== BOOLEAN && 'code' in slot ? slot.code : null;
    // In a slot for messages a literal "go" is treated as the message go, and so gets its id
    // below.
    const message = code === MESSAGE && given?.type !== 'broadcast' ? messageNameOf(given) : null;
    const value: Value | undefined = message === null ? given : {type: 'broadcast', name: message, id: null};
    const box = (text: string, usual: number): InputArray => [1, [code ?? usual, text]];
    switch (value?.type) {
      case 'number':
        // The spelling in the source is kept where there is one, so 1.50 does not become 1.5.
        return box(value.raw || String(value.value), NUMBER);
      case 'string':
        return box(value.value, TEXT);
      case 'boolean':
        return this.cover(this.truth(value.value, owner), owner, slot);
      case 'json':
        if (isPrimitive(value.value)) return this.primitive(value.value as Primitive, owner, slot);
        return box(JSON.stringify(value.value), TEXT);
      case 'var':
        return this.variable(value.name, value.id, owner, slot);
      case 'list':
        return this.cover([LIST, value.name, value.id ?? this.lists.get(value.name) ?? null], owner, slot);
      case 'broadcast':
        return [1, [MESSAGE, value.name, value.id ?? this.messages.get(value.name) ?? null]];
      case 'ident':
        return this.ident(value.name, owner, slot);
      case 'arg': {
        const parameter =
          [...this.parameters.values()].find(({name}) => name === value.name) ?? this.parameters.get(value.name);
        const isCondition = value.bool || parameter?.kind === 'b';
        return this.cover(this.argument(value.name, isCondition, owner), owner, slot);
      }
      case 'call':
        return this.reporter(value, owner, key, slot);
      case 'obscured': {
        // Only the active value is taken from the result. It is built without a slot, because what
        // lies under it is given in the source and no usual menu block should be created for it.
        const active = this.inputArray(owner, key, value.active, undefined)?.[1] ?? null;
        const {shadow} = value;
        // Marked as a shadow, so that reporter returns it bare, with nothing further under it.
        const under: Value = shadow.type === 'call' ? {...shadow, shadow: true} : shadow;
        return [3, active, this.inputArray(owner, key, under, slot)?.[1] ?? null];
      }
      default:
        // Conditions and messages have no empty box, so their slots stay empty; others get one
        // with empty text.
        return slot === BOOLEAN || code === MESSAGE ? null : box('', TEXT);
    }
  }

  private primitive(value: Primitive, owner: string, slot: AnySlot): InputArray {
    // Variables and lists are reporters and lie over the slot's usual value, while the other short
    // forms are boxes themselves.
    return value[0] === VARIABLE || value[0] === LIST ? this.cover(value, owner, slot) : [1, value];
  }

  /** A reporter, with the slot's usual value under it. */
  private cover(active: InputValue, owner: string, slot: AnySlot): InputArray {
    // An array is a variable or list in short form, a string is the id of a block.
    const isPrimitiveValue = Array.isArray(active);
    // Nothing can lie under a condition. With an unknown slot a block stands alone too, but a
    // variable or list gets an empty text box in the next line.
    if (slot === BOOLEAN || (!slot && !isPrimitiveValue)) return [2, active];
    if (!slot) return [3, active, [TEXT, '']];
    if ('menu' in slot) {
      const fields = {[slot.field]: [slot.value] as FieldArray};
      // The menu under the reporter is a block of its own, created anew for every slot that is
      // covered.
      return [3, active, this.add(slot.menu, owner, {fields, shadow: true}).id];
    }
    if (slot.code !== MESSAGE) return [3, active, [slot.code, slot.value]];
    // Any message will do as the usual one, so the first known is taken: the entry [name, id]
    // becomes [MESSAGE, name, id]. Without messages nothing lies under the reporter.
    const [first] = this.messages;
    return first ? [3, active, [MESSAGE, ...first]] : [2, active];
  }

  private variable(name: string, id: string | null, owner: string, slot: AnySlot): InputArray {
    return this.cover([VARIABLE, name, id ?? this.variables.get(name) ?? null], owner, slot);
  }

  private ident(name: string, owner: string, slot: AnySlot): InputArray {
    // Parameters hide locals, locals hide lists, and lists hide variables. A name found nowhere
    // becomes a variable with the id null.
    const parameter = this.parameters.get(name);
    if (parameter) return this.cover(this.argument(parameter.name, parameter.kind === 'b', owner), owner, slot);
    const local = this.locals.get(name);
    const listId = local === undefined ? this.lists.get(name) : undefined;
    if (listId !== undefined) return this.cover([LIST, name, listId], owner, slot);
    return this.variable(local ?? name, null, owner, slot);
  }

  private argument(name: string, isCondition: boolean, parent: string): string {
    const opcode = isCondition ? 'argument_reporter_boolean' : 'argument_reporter_string_number';
    return this.add(opcode, parent, {fields: {VALUE: [name, null]}}).id;
  }

  /** There are no blocks for true and false: a comparison stands for them. */
  private truth(value: boolean, parent: string): string {
    // True becomes "0" = "0" and false becomes "0" = "1".
    const inputs: Record<string, InputArray> = {OPERAND1: [1, [TEXT, '0']], OPERAND2: [1, [TEXT, value ? '0' : '1']]};
    return this.add('operator_equals', parent, {inputs}).id;
  }

  private reporter({value, shadow}: CallValue, owner: string, key: string, slot: AnySlot): InputArray {
    // Resolving comes before the look at the arguments, because list and letter calls turn
    // positional arguments into keyed ones.
    const call = this.resolve(value);
    const [arg] = call.args;
    const choice = arg?.kind === 'positional' && arg.value?.type === 'string' ? arg.value.value : null;
    // A single literal text marks a menu: the block becomes a shadow whose field is named after
    // the input it fills. In the input TO, a call with "x" gives a block with the field TO set to
    // ["x"].
    if (call.callee.type === 'opcode' && call.args.length === 1 && choice !== null) {
      const fields = emptyRecord<FieldArray>();
      fields[key] = [choice];
      return [1, this.add(call.callee.name, owner, {fields, shadow: true}).id];
    }
    // The call is resolved a second time inside, which changes nothing, as its callee is known by
    // now.
    const block = this.call(call, owner, true);
    if (!shadow) return this.cover(block.id, owner, slot);
    Object.assign(block, {shadow: true, topLevel: false});
    return [1, block.id];
  }

  private field(key: string, value: Value | undefined): FieldArray {
    // Undefined for other fields, whose values then stay without an id.
    const ids = {VARIABLE: this.variables, LIST: this.lists, BROADCAST_OPTION: this.messages}[key];
    const named = (name: string): FieldArray => {
      const id = ids?.get(name);
      // An unknown name gives a field with one entry and not one with a null id.
      return id === undefined ? [name] : [name, id];
    };
    switch (value?.type) {
      case 'var':
      case 'list':
      case 'broadcast': {
        const known = {var: this.variables, list: this.lists, broadcast: this.messages}[value.type];
        return [value.name, value.id ?? known.get(value.name) ?? null];
      }
      case 'array':
      case 'json': {
        const content = value.value;
        if (!Array.isArray(content)) return [content];
        const [name, id] = content;
        // Only [name] and [name, null] have their id looked up; an array with an id of its own is
        // kept as it is.
        const isName = typeof name === 'string' && (content.length === 1 || (content.length === 2 && id === null));
        return isName && ids ? named(name) : (content as FieldArray);
      }
      case 'string':
        return named(value.value);
      case 'number':
        return [value.raw || String(value.value)];
      case 'ident':
        // A local stands for the variable that holds it, but only where a variable is expected.
        return named(key === 'VARIABLE' ? (this.locals.get(value.name) ?? value.name) : value.name);
      default:
        return [''];
    }
  }

  definition(definition: ProcDef, comments: readonly CommentDecl[]): EmittedScript {
    const {ident, params, warp, customcolor, global, body} = definition;
    const top = this.add('procedures_definition', null, {topLevel: true, x: 0, y: 0});
    const prototype = this.add('procedures_prototype', top.id, {shadow: true});
    top.inputs.custom_block = [1, prototype.id];
    const proccode = definition.proccode ?? defaultProccode(ident, params.length);
    const kinds = parameterKinds(proccode);
    // Known ids are used so that calls and definition agree. Otherwise the names in the source
    // serve as ids.
    const ids = this.options.proceduresMapForTarget?.get(proccode) ?? params.map(param => param.ident);
    params.forEach((param, i) => {
      // The reporters inside the prototype are its shadows, and the definition's parameter names
      // are shown through them.
      const reporter = this.argument(param.name, kinds[i] === 'b', prototype.id);
      this.blocks[reporter].shadow = true;
      setOwn(prototype.inputs, ids[i] ?? param.ident, [1, reporter]);
    });
    prototype.mutation = {
      tagName: 'mutation',
      children: [],
      proccode,
      argumentids: JSON.stringify(ids),
      argumentnames: JSON.stringify(params.map(param => param.name)),
      argumentdefaults: JSON.stringify(params.map((_, i) => (kinds[i] === 'b' ? 'false' : ''))),
      warp: String(warp),
      ...(global && {global: 'true'}),
      ...(customcolor && {customcolor})
    };
    for (const comment of comments) this.comment(comment, top.id);
    // Comments before the first statement of the body belong to the definition. The rest of the
    // body is read without them, so chain does not attach them again.
    const first = body.findIndex(statement => statement.type !== 'commentDecl');
    const own = body.slice(0, first < 0 ? body.length : first);
    for (const comment of own) this.comment(comment as CommentDecl, top.id);
    // Must be set before the body is read, or its parameters would be taken for variables. The key
    // is the name in the source, and the value holds the name shown.
    this.parameters = new Map(params.map((param, i) => [param.ident, {kind: kinds[i] ?? 's', name: param.name}]));
    top.next = this.chain(body.slice(own.length), false);
    // The first block was made without a parent. A body that starts with a block known only by its
    // id has no entry to change.
    if (top.next !== null && this.blocks[top.next]) this.blocks[top.next].parent = top.id;
    return {topId: top.id, blocks: this.blocks};
  }
}
