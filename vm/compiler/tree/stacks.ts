/*
 * Turns the blocks of a script into the statement nodes of the intermediate tree. generate finds
 * where a script begins, walkStack follows the next links of a chain, and descendStackedBlock
 * decides how one block becomes a node. It tries raw source, extensions, the older stub, the table
 * of statements, a visual report and at last the interpreter's function, in that order. Table
 * entries are functions of tree and block, mostly built from descriptions of operands that
 * descendOperands resolves. Results gather in the one script object that the tree holds, including
 * whether it yields.
 */
import {vmLog} from '../../../common/logger';
import type {BlockRecord as Block} from '../../../project/records';
import {readCompileDirective} from '../compile-directive';
import type {CompiledBlock} from '../extension-blocks';
import {InputType as T} from '../input-type';
import {
  IntermediateInput as Value,
  IntermediateStack as Stack,
  IntermediateStackBlock as StackBlock,
  type IntermediateScript
} from '../intermediate';
import {InputOpcode as I, StackOpcode as S} from '../opcodes';
import {
  descendCompilerExtensionInput,
  descendInterpreted,
  descendRawSourceFragments,
  descendRawSourceInput,
  fieldValues,
  rawReporters
} from './inputs';
import {
  boolean,
  branch,
  descendOperands,
  descendTyped,
  kept,
  list,
  number,
  plain,
  switchValue,
  text,
  typed,
  variable,
  type Operand,
  type Operands
} from './operands';
import {getProcedureInfo} from './procedures';
import type {ScriptTreeGenerator as Tree} from './script-tree-generator';

/**
 * An entry converts its own block only. Following next and passing the node's yields on to the
 * script is left to walkStack.
 */
type Statement = (tree: Tree, block: Block) => StackBlock;

/**
 * These opcodes are tested before everything else in descendStackedBlock, so an extension or table
 * entry of the same name would not be reached.
 */
const rawCommands = new Set([
  'patching_jscommand',
  'patching_jscommand2',
  'patching_jscommand3',
  'pelmorautils_patchcommand',
  'pelmorautils_patchcommand2',
  'pelmorautils_patchcommand3'
]);

/** Core statements that run by their interpreted functions. */
const interpretedStatements = new Set([
  'looks_sayforsecs',
  'looks_thinkforsecs',
  'looks_switchbackdroptoandwait',
  'looks_hideallsprites',
  'looks_changestretchby',
  'looks_setstretchto',
  'motion_goto',
  'motion_pointtowards',
  'motion_glidesecstoxy',
  'motion_glideto',
  'motion_scroll_right',
  'motion_scroll_up',
  'motion_align_scene',
  'sensing_askandwait',
  'sensing_setdragmode',
  'sound_play',
  'sound_playuntildone',
  'sound_stopallsounds',
  'sound_seteffectto',
  'sound_changeeffectby',
  'sound_cleareffects',
  'sound_setvolumeto',
  'sound_changevolumeby',
  'assets_load',
  'assets_unload',
  'assets_unloadall',
  'assets_set',
  'assets_delete'
]);

/**
 * The outer call runs once, when the table is built, and the inner function runs for each block.
 * The operand descriptions are therefore shared by all blocks of an opcode and must hold nothing
 * that belongs to a single block.
 */
const node =
  (opcode: S, operands: Operands = {}, yields = false): Statement =>
  (tree, block) =>
    new StackBlock(opcode, descendOperands(tree, block, operands), yields);
/**
 * Arguments are evaluated from left to right, so analyzeLoop is asked after the condition or count
 * and the body have been descended.
 */
const loop =
  (opcode: S, operands: Operands): Statement =>
  (tree, block) =>
    new StackBlock(opcode, descendOperands(tree, block, {...operands, do: branch()}), tree.analyzeLoop());
/** One of two nodes, by whether a field has the value. */
const byField =
  (name: string, value: string, same: S, other: S, operands?: Operands): Statement =>
  (tree, block) =>
    node(block.fields[name]?.value === value ? same : other, operands)(tree, block);

/**
 * An operand need not be an input of the block. This one hands over the block's own id as a plain
 * string.
 */
const id: Operand = (_, block) => block.id;
const always: Operand = tree => tree.createConstantInput(true).toType(T.BOOLEAN);
/**
 * Lower case makes COLOR and color the same effect. A block without the field gives the text
 * 'undefined' here instead of throwing.
 */
const effect: Operand = (tree, block) => String(block.fields.EFFECT?.value).toLowerCase();
const condition = boolean('CONDITION');
const broadcast = text('BROADCAST_INPUT');
/** Right or left. The direction is read after the angle is known, which may have changed it. */
const turned =
  (isLeft: boolean): Operand =>
  (tree, block) => {
    // The angle is descended first and stays in the left part of the sum, for right and left turns
    // alike.
    const degrees = tree.descendInputOfBlock(block, 'DEGREES').toType(T.NUMBER);
    const zero = tree.createConstantInput('-0').toType(T.NUMBER);
    // Subtracting from minus zero is an exact negation: 15 becomes -15, and 0 becomes -0, where 0
    // - 0 would give 0.
    const left = isLeft ? new Value(I.OP_SUBTRACT, T.NUMBER, {left: zero, right: degrees}) : degrees;
    // The node receives an absolute direction. From 90, a right turn by 15 gives 15 + 90 = 105 and
    // a left turn gives -15 + 90 = 75. The sum is not brought into a range here, so 170 and 15
    // make 185.
    return new Value(I.OP_ADD, T.NUMBER, {left, right: new Value(I.MOTION_DIRECTION_GET, T.NUMBER_REAL)});
  };

/**
 * Keyed by opcode. An entry here takes precedence over the interpreter's function for the same
 * opcode. Blocks without a node of their own borrow one: a plain if is an if-else with an empty
 * second branch, and control_all_at_once is an if that holds at all times.
 */
const statements: Record<string, Statement> = {
  control_if: node(S.CONTROL_IF_ELSE, {condition, whenTrue: branch(), whenFalse: () => new Stack()}),
  control_if_else: node(S.CONTROL_IF_ELSE, {condition, whenTrue: branch(), whenFalse: branch('SUBSTACK2')}),
  control_all_at_once: node(S.CONTROL_IF_ELSE, {condition: always, whenTrue: branch(), whenFalse: () => new Stack()}),
  control_forever: loop(S.CONTROL_WHILE, {condition: always}),
  control_while: loop(S.CONTROL_WHILE, {condition}),
  control_repeat_until(tree, block) {
    // The flag belongs to the whole tree. It is cleared right before the condition is descended
    // and read right after, so it speaks for this condition alone. The body comes later, because a
    // loop nested in it may clear the flag again.
    tree.usesTimer = false;
    const {operand} = descendOperands(tree, block, {operand: condition});
    // Time stands still within a step, so a loop that waits for it must be able to let go.
    const warpTimer = tree.usesTimer;
    // The node is a while loop, so the condition is turned round: repeat until x > 10 runs as long
    // as x > 10 is false. If the condition holds at the start, the body does not run at all.
    const goesOn = new Value(I.OP_NOT, T.BOOLEAN, {operand});
    const body = tree.descendSubstack(block, 'SUBSTACK');
    // A loop with the warp timer counts as yielding even where analyzeLoop says that it need not.
    return new StackBlock(S.CONTROL_WHILE, {condition: goesOn, do: body, warpTimer}, tree.analyzeLoop() || warpTimer);
  },
  control_repeat: loop(S.CONTROL_REPEAT, {times: number('TIMES')}),
  control_for_each: loop(S.CONTROL_FOR, {variable, count: number('VALUE')}),
  control_wait: node(S.CONTROL_WAIT, {seconds: number('DURATION')}, true),
  control_wait_until: node(S.CONTROL_WAIT_UNTIL, {condition}, true),
  // The options for sprite and stage lead to the same node. An unknown or absent option becomes a
  // node without effect, so that it does not stop the compilation of the script.
  control_stop(tree, {fields}) {
    switch (fields.STOP_OPTION?.value) {
      case 'all':
        return new StackBlock(S.CONTROL_STOP_ALL, {}, true);
      case 'other scripts in sprite':
      case 'other scripts in stage':
        return new StackBlock(S.CONTROL_STOP_OTHERS);
      case 'this script':
        return new StackBlock(S.CONTROL_STOP_SCRIPT);
      default:
        return new StackBlock(S.NOP);
    }
  },
  control_create_clone_of: node(S.CONTROL_CLONE_CREATE, {target: text('CLONE_OPTION'), id}),
  control_delete_this_clone: node(S.CONTROL_CLONE_DELETE, {}, true),
  control_switch: node(S.CONTROL_SWITCH, {value: switchValue, do: branch()}),
  control_case: node(S.CONTROL_CASE, {value: switchValue, do: branch()}),
  control_default: node(S.CONTROL_DEFAULT, {do: branch()}),
  control_break: node(S.CONTROL_BREAK),
  control_case_fallthrough: node(S.CONTROL_CASE_FALLTHROUGH, {value: switchValue}),
  control_clear_counter: node(S.CONTROL_CLEAR_COUNTER),
  control_incr_counter: node(S.CONTORL_INCR_COUNTER),

  data_setvariableto: node(S.VAR_SET, {value: kept('VALUE'), variable}),
  // Changing is expressed as setting the variable to a sum. With the variable at 5 and a change of
  // 2, left is 2, right reads 5, and 7 is stored.
  data_changevariableby(tree, block) {
    const {left, variable: changed} = descendOperands(tree, block, {left: number('VALUE'), variable});
    // The variable is read after the change is known, which may have set it.
    const right = new Value(I.VAR_GET, T.ANY, {variable: changed}).toType(T.NUMBER);
    // The type allows NaN because two numbers can add up to it, as Infinity and -Infinity do.
    return new StackBlock(S.VAR_SET, {value: new Value(I.OP_ADD, T.NUMBER_OR_NAN, {left, right}), variable: changed});
  },
  data_showvariable: node(S.VAR_SHOW, {variable}),
  data_hidevariable: node(S.VAR_HIDE, {variable}),
  data_addtolist: node(S.LIST_ADD, {item: kept('ITEM'), list}),
  data_deleteoflist(tree, block) {
    const {index, list: changed} = descendOperands(tree, block, {index: plain('INDEX'), list});
    // Only an 'all' that is already constant at compile time selects this node. An index computed
    // at run time goes to LIST_DELETE, whatever its value turns out to be.
    return index.isConstant('all')
      ? new StackBlock(S.LIST_DELETE_ALL, {list: changed})
      : new StackBlock(S.LIST_DELETE, {index, list: changed});
  },
  data_deletealloflist: node(S.LIST_DELETE_ALL, {list}),
  data_insertatlist: node(S.LIST_INSERT, {index: plain('INDEX'), item: kept('ITEM'), list}),
  data_replaceitemoflist: node(S.LIST_REPLACE, {index: plain('INDEX'), item: kept('ITEM'), list}),
  data_showlist: node(S.LIST_SHOW, {list}),
  data_hidelist: node(S.LIST_HIDE, {list}),
  data_set_list_to_array: node(S.LIST_SET_ARRAY, {
    // Which input holds the array differs between blocks, so the operand is chosen for each block
    // and not once for the table.
    array: (tree, block) => text(block.inputs.ARRAY ? 'ARRAY' : 'VALUE')(tree, block),
    list
  }),
  event_broadcast: node(S.EVENT_BROADCAST, {broadcast, id}),
  event_broadcastandwait: node(S.EVENT_BROADCAST_AND_WAIT, {broadcast, id}, true),

  looks_say: node(S.LOOKS_SAY, {message: typed('MESSAGE')}),
  looks_think: node(S.LOOKS_THINK, {message: typed('MESSAGE')}),
  looks_show: node(S.LOOKS_SHOW),
  looks_hide: node(S.LOOKS_HIDE),
  looks_switchcostumeto: node(S.LOOKS_COSTUME_SET, {costume: kept('COSTUME')}),
  looks_nextcostume: node(S.LOOKS_COSTUME_NEXT),
  looks_switchbackdropto: node(S.LOOKS_BACKDROP_SET, {backdrop: kept('BACKDROP')}),
  looks_nextbackdrop: node(S.LOOKS_BACKDROP_NEXT),
  looks_changeeffectby: node(S.LOOKS_EFFECT_CHANGE, {effect, value: number('CHANGE')}),
  looks_seteffectto: node(S.LOOKS_EFFECT_SET, {effect, value: number('VALUE')}),
  looks_cleargraphiceffects: node(S.LOOKS_EFFECT_CLEAR),
  looks_changesizeby: node(S.LOOKS_SIZE_CHANGE, {size: number('CHANGE')}),
  looks_setsizeto: node(S.LOOKS_SIZE_SET, {size: number('SIZE')}),
  looks_gotofrontback: byField('FRONT_BACK', 'front', S.LOOKS_LAYER_FRONT, S.LOOKS_LAYER_BACK),
  looks_goforwardbackwardlayers: byField('FORWARD_BACKWARD', 'forward', S.LOOKS_LAYER_FORWARD, S.LOOKS_LAYER_BACKWARD, {
    layers: number('NUM')
  }),

  motion_movesteps: node(S.MOTION_STEP, {steps: number('STEPS')}),
  motion_turnright: node(S.MOTION_DIRECTION_SET, {direction: turned(false)}),
  motion_turnleft: node(S.MOTION_DIRECTION_SET, {direction: turned(true)}),
  motion_pointindirection: node(S.MOTION_DIRECTION_SET, {direction: number('DIRECTION')}),
  motion_pointtowards_xy: node(S.MOTION_POINT_TOWARDS_XY, {x: number('X'), y: number('Y')}),
  motion_pointtowards_xyfrom: node(S.MOTION_POINT_TOWARDS_XY_FROM, {
    x: number('X'),
    y: number('Y'),
    fromX: number('FROMX'),
    fromY: number('FROMY')
  }),
  motion_gotoxy: node(S.MOTION_XY_SET, {x: number('X'), y: number('Y')}),
  motion_setx: node(S.MOTION_X_SET, {x: number('X')}),
  motion_sety: node(S.MOTION_Y_SET, {y: number('Y')}),
  motion_changexby: node(S.MOTION_X_CHANGE, {dx: number('DX')}),
  motion_changeyby: node(S.MOTION_Y_CHANGE, {dy: number('DY')}),
  motion_ifonedgebounce: node(S.MOTION_IF_ON_EDGE_BOUNCE),
  motion_setrotationstyle: node(S.MOTION_ROTATION_STYLE_SET, {style: (tree, {fields}) => fields.STYLE?.value}),

  pen_clear: node(S.PEN_CLEAR),
  pen_penDown: node(S.PEN_DOWN),
  pen_penUp: node(S.PEN_UP),
  pen_stamp: node(S.PEN_STAMP),
  pen_setPenColorToColor: node(S.PEN_COLOR_SET, {color: plain('COLOR')}),
  pen_setPenColorParamTo: node(S.PEN_COLOR_PARAM_SET, {param: text('COLOR_PARAM'), value: number('VALUE')}),
  pen_changePenColorParamBy: node(S.PEN_COLOR_PARAM_CHANGE, {param: text('COLOR_PARAM'), value: number('VALUE')}),
  pen_setPenHueToNumber: node(S.PEN_COLOR_HUE_SET_LEGACY, {hue: number('HUE')}),
  pen_changePenHueBy: node(S.PEN_COLOR_HUE_CHANGE_LEGACY, {hue: number('HUE')}),
  pen_setPenShadeToNumber: node(S.PEN_COLOR_SHADE_SET_LEGACY, {shade: number('SHADE')}),
  pen_changePenShadeBy: node(S.PEN_COLOR_SHADE_CHANGE_LEGACY, {shade: number('SHADE')}),
  pen_setPenSizeTo: node(S.PEN_SIZE_SET, {size: number('SIZE')}),
  pen_changePenSizeBy: node(S.PEN_SIZE_CHANGE, {size: number('SIZE')}),
  pen_printText: node(S.PEN_PRINT_TEXT, {text: text('TEXT'), x: number('X'), y: number('Y')}),
  pen_drawTriangle: node(S.PEN_DRAW_TRIANGLE, {
    x0: number('X0'),
    y0: number('Y0'),
    x1: number('X1'),
    y1: number('Y1'),
    x2: number('X2'),
    y2: number('Y2')
  }),

  sensing_resettimer: node(S.SENSING_TIMER_RESET),
  procedures_return: node(S.PROCEDURE_RETURN, {value: kept('VALUE')}),
  // A call with a return value that stands last in a clicked script shows its result. Otherwise,
  // or when it cannot be read as an input, descendVisualReport gives null and the call is compiled
  // as a statement.
  procedures_call(tree, block) {
    const report = block.mutation?.return ? tree.descendVisualReport(block) : null;
    if (report) return report;
    // This procedure code stands for a debugger statement and must be caught before its procedure
    // is looked up.
    if (block.mutation?.proccode === 'zp:debugger;') return new StackBlock(S.DEBUGGER);
    const {opcode, inputs, yields} = getProcedureInfo(tree, block);
    return new StackBlock(opcode, inputs, yields);
  }
};

/**
 * Fills the tree's own script in place and returns that same object. Flags such as yields are
 * complete only when this function is done, since they are raised while blocks are descended.
 */
export function generate(tree: Tree, topBlockId: string): IntermediateScript {
  const {script} = tree;
  tree.blocks.populateProcedureCache();
  script.topBlockId = topBlockId;
  const top = tree.getBlockById(topBlockId);
  if (!top) {
    // A procedure without its definition block is returned with no stack set here, while any other
    // script must have its top block.
    if (script.isProcedure) return script;
    throw new Error('Cannot find top block');
  }
  // The directive is read before any block is descended, so what it sets in the script is already
  // there during the conversion.
  if (top.comment) readCompileDirective(tree.target.comments[top.comment]?.text, script);
  if (tree.runtime.getIsHat(top.opcode)) {
    script.stack = walkHat(tree, top);
  } else {
    // A definition is only the head of its procedure, so the body begins below it. Any other top
    // block that is not a hat is itself the first statement. A definition with nothing below
    // leaves the stack untouched.
    const first = top.opcode === 'procedures_definition' ? top.next : topBlockId;
    if (first) script.stack = walkStack(tree, first);
  }
  return script;
}

/** The script under a hat, after what lets the hat decide whether it runs. */
function walkHat(tree: Tree, hat: Block): Stack {
  const {script, runtime} = tree;
  // A hat with a function of its own may answer no. One without a function, unless it is
  // edge-activated, adds no node and the script just starts.
  const canRefuse = Boolean(runtime.getOpcodeFunction(hat.opcode));
  const start: StackBlock[] = [];
  // A click runs the script whatever the hat would answer. Its function still runs, as an ordinary
  // statement, and does not become a condition.
  if (tree.thread.stackClick) {
    if (canRefuse) start.push(descendInterpretedStatement(tree, hat));
  } else if (canRefuse || runtime.getIsEdgeActivatedHat(hat.opcode)) {
    // walkStack raises this flag only for the statements it converts itself. The hat's node is put
    // in front separately, so the flag is raised here.
    script.yields = true;
    script.executableHat = true;
    const fires = descendInterpreted(tree, hat).toType(T.BOOLEAN);
    start.push(
      runtime.getIsEdgeActivatedHat(hat.opcode)
        ? new StackBlock(S.HAT_EDGE, {id: hat.id, condition: fires}, true)
        : new StackBlock(S.HAT_PREDICATE, {condition: fires}, true)
    );
  }
  // The hat's nodes come before the body, so the decision is made before the first statement runs.
  // A hat with nothing below gives only those nodes.
  return new Stack([...start, ...walkStack(tree, hat.next).blocks]);
}

export function walkStack(tree: Tree, firstId: string | null | undefined): Stack {
  // The chain is followed in a loop, so a thousand blocks in a row need one level of depth, not a
  // thousand. Without a first id the result is an empty stack.
  return tree.deeper('stack', firstId ?? '', () => {
    const stack = new Stack();
    const visited = new Set<string>();
    for (let id = firstId; id;) {
      // In a chain a, b, a the second visit to a ends the walk, and the statements for a and b are
      // kept. The set belongs to this walk only.
      if (visited.has(id)) {
        vmLog.error(`IR: circular block chain detected at ${id}; stopping`);
        break;
      }
      visited.add(id);
      const block = tree.getBlockById(id);
      // A link to a block that does not exist ends the stack; what was converted before it
      // remains.
      if (!block) break;
      const statement = tree.descendStackedBlock(block);
      // Raised but not lowered here, so a single waiting statement is enough to make the whole
      // script a yielding one.
      if (statement.yields) tree.script.yields = true;
      stack.blocks.push(statement);
      id = block.next;
    }
    return stack;
  });
}

export function descendStackedBlock(tree: Tree, block: Block): StackBlock {
  const {opcode} = block;
  const {runtime} = tree;
  if (rawCommands.has(opcode)) return new StackBlock(S.RAW_SOURCE, {fragments: descendRawSourceFragments(tree, block)});
  // Asking for own properties keeps an opcode such as toString from matching something inherited
  // from Object.
  const rawType = Object.hasOwn(rawReporters, opcode) ? rawReporters[opcode] : undefined;
  if (rawType !== undefined) return visualReport(descendRawSourceInput(tree, block, rawType));
  const extension = runtime.compilerExtensions.get(opcode) as CompiledBlock | undefined;
  if (extension?.type === 'command') {
    // The descent yields an input node, of which a command needs only the inputs. The type is
    // replaced because a command has no value type of its own.
    return new StackBlock(S.EXTENSION, descendCompilerExtensionInput(tree, block, {...extension, type: 'any'}).inputs);
  }
  // An extension's reporter in the place of a statement is reported without the test for a click
  // that descendVisualReport makes.
  if (extension) return visualReport(descendCompilerExtensionInput(tree, block, extension));
  const older = tree.oldCompilerStub?.descendStackedBlockFromNewCompiler(block);
  if (older) return older;
  if (Object.hasOwn(statements, opcode)) return statements[opcode](tree, block);

  const isInterpreted = Boolean(runtime.getOpcodeFunction(opcode));
  const blockType = tree.getBlockInfo(opcode)?.blockType ?? '';
  const isStatement = interpretedStatements.has(opcode) || ['command', 'conditional', 'loop'].includes(blockType);
  // Known statements with an interpreted function skip the attempt to read them as a reporter.
  // Everything else is tried, also blocks without such a function, because a reporter may have a
  // compiled form only.
  const report = isInterpreted && isStatement ? null : tree.descendVisualReport(block);
  if (report) return report;
  if (isInterpreted) return descendInterpretedStatement(tree, block);
  const message = `IR: Unknown stacked block: ${opcode}`;
  vmLog.warn(message, block);
  // Neither a compiled form nor an interpreted function exists, so the script as a whole fails to
  // compile instead of silently losing a block.
  throw new Error(message);
}

/**
 * The node waits exactly when the value it shows does.
 */
const visualReport = (input: Value): StackBlock => new StackBlock(S.VISUAL_REPORT, {input}, input.yields);

/** Shows the value of a reporter that stands last in a clicked script. */
export function descendVisualReport(tree: Tree, block: Block): StackBlock | null {
  // A block with a successor is not the last one, so there is no result to show for it.
  if (!tree.thread.stackClick || block.next) return null;
  try {
    return visualReport(tree.descendInput(block));
  } catch {
    // A failure to descend the block as an input is taken as an answer, not an error: null lets
    // the caller go on to its other ways of handling the block.
    return null;
  }
}

/** A statement that the interpreter's function runs. An extension's block may choose among its branches. */
function descendInterpretedStatement(tree: Tree, block: Block): StackBlock {
  const {opcode, id} = block;
  const names = Object.keys(block.inputs);
  // Branches are inputs of the block too, but they hold statements, so they are kept out of the
  // values and collected below.
  const inputs = descendTyped(
    tree,
    block,
    names.filter(name => !name.startsWith('SUBSTACK'))
  );
  // A block without block info counts as a command, and its branches are then not collected.
  const blockType = tree.getBlockInfo(opcode)?.blockType ?? 'command';
  const substacks: Record<string, Stack> = {};
  if (blockType === 'conditional' || blockType === 'loop') {
    for (const name of names) {
      // SUBSTACK gives an empty string and becomes branch 1, SUBSTACK2 gives '2'. Other names do
      // not match and leave undefined, which is why the test is against undefined: an empty string
      // is a match.
      const [, number] = /^SUBSTACK(\d*)$/.exec(name) ?? [];
      if (number !== undefined) substacks[number || '1'] = tree.descendSubstack(block, name);
    }
  }
  const fields = fieldValues(block);
  // The function may wait or ask for a branch through its utility object. That is decided only at
  // run time, so the node counts as yielding in every case.
  return new StackBlock(S.COMPATIBILITY_LAYER, {opcode, id, blockType, inputs, fields, substacks}, true);
}
