import {vmLog} from '../../../common/logger';
import type {BlockRecord} from '../../../project/records';
import {readCompileDirective} from '../compile-directive';
import type {CompiledBlock} from '../extension-blocks';
import {InputType as T} from '../input-type';
import {IntermediateInput, IntermediateStack, IntermediateStackBlock, type IntermediateScript} from '../intermediate';
import {InputOpcode as I, StackOpcode as S} from '../opcodes';
import {
  descendAllInputs, descendCompilerExtensionInput, descendInterpreted, descendOperands, descendRawSourceFragments,
  descendRawSourceInput, descendSwitchValue, fieldValues, literalAsText, rawReporters, type Operands
} from './inputs';
import {getProcedureInfo} from './procedures';
import type {ScriptTreeGenerator} from './script-tree-generator';

type Statement = (tree: ScriptTreeGenerator, block: BlockRecord) => IntermediateStackBlock;

const rawCommands = new Set(['patching_jscommand', 'patching_jscommand2', 'patching_jscommand3',
  'pelmorautils_patchcommand', 'pelmorautils_patchcommand2', 'pelmorautils_patchcommand3']);

/** Core statements that run by their interpreted functions. */
const interpretedStatements = new Set([
  'looks_sayforsecs', 'looks_thinkforsecs', 'looks_switchbackdroptoandwait', 'looks_hideallsprites', 'looks_changestretchby',
  'looks_setstretchto', 'motion_goto', 'motion_pointtowards', 'motion_glidesecstoxy', 'motion_glideto', 'motion_scroll_right',
  'motion_scroll_up', 'motion_align_scene', 'sensing_askandwait', 'sensing_setdragmode', 'sound_play', 'sound_playuntildone',
  'sound_stopallsounds', 'sound_seteffectto', 'sound_changeeffectby', 'sound_cleareffects', 'sound_setvolumeto',
  'sound_changevolumeby', 'assets_load', 'assets_unload', 'assets_unloadall', 'assets_set', 'assets_delete'
]);

const node = (opcode: S, operands: Operands = {}, yields = false): Statement => (tree, block) =>
  new IntermediateStackBlock(opcode, descendOperands(tree, block, operands), yields);
/** Costume names among the operands stay texts. */
const storing = (opcode: S, operands: Operands): Statement => (tree, block) =>
  new IntermediateStackBlock(opcode, descendOperands(tree, block, operands, true));
const ofVariable = (opcode: S): Statement => (tree, block) =>
  new IntermediateStackBlock(opcode, {variable: tree.descendVariable(block, 'VARIABLE', '')});
const ofList = (opcode: S, operands: Operands = {}): Statement => (tree, block) => new IntermediateStackBlock(opcode,
  {...descendOperands(tree, block, operands, 'item' in operands), list: tree.descendVariable(block, 'LIST', 'list')});
const say = (opcode: S): Statement => (tree, block) =>
  new IntermediateStackBlock(opcode, {message: literalAsText(tree.descendInputOfBlock(block, 'MESSAGE'))});
const effect = (opcode: S, input: string): Statement => (tree, block) => new IntermediateStackBlock(opcode,
  {effect: String(block.fields.EFFECT?.value).toLowerCase(), ...descendOperands(tree, block, {value: [input, T.NUMBER]})});
const byField = (field: string, value: string, same: S, other: S, operands: Operands = {}): Statement => (tree, block) =>
  node(block.fields[field]?.value === value ? same : other, operands)(tree, block);
const loop = (opcode: S, operands: Operands): Statement => (tree, block) => new IntermediateStackBlock(opcode,
  {...descendOperands(tree, block, operands), do: tree.descendSubstack(block, 'SUBSTACK')}, tree.analyzeLoop());
const always = (tree: ScriptTreeGenerator): IntermediateInput => tree.createConstantInput(true).toType(T.BOOLEAN);
/** The direction is read after the angle is known, which may have changed it. */
const turn = (angle: IntermediateInput): IntermediateStackBlock => new IntermediateStackBlock(S.MOTION_DIRECTION_SET,
  {direction: new IntermediateInput(I.OP_ADD, T.NUMBER, {left: angle, right: new IntermediateInput(I.MOTION_DIRECTION_GET, T.NUMBER_REAL)})});

const statements: Record<string, Statement> = {
  control_if: (tree, block) => new IntermediateStackBlock(S.CONTROL_IF_ELSE, {...descendOperands(tree, block, {condition: ['CONDITION', T.BOOLEAN]}),
    whenTrue: tree.descendSubstack(block, 'SUBSTACK'), whenFalse: new IntermediateStack()}),
  control_if_else: (tree, block) => new IntermediateStackBlock(S.CONTROL_IF_ELSE, {...descendOperands(tree, block, {condition: ['CONDITION', T.BOOLEAN]}),
    whenTrue: tree.descendSubstack(block, 'SUBSTACK'), whenFalse: tree.descendSubstack(block, 'SUBSTACK2')}),
  control_all_at_once: (tree, block) => new IntermediateStackBlock(S.CONTROL_IF_ELSE,
    {condition: always(tree), whenTrue: tree.descendSubstack(block, 'SUBSTACK'), whenFalse: new IntermediateStack()}),
  control_forever: (tree, block) => new IntermediateStackBlock(S.CONTROL_WHILE,
    {condition: always(tree), do: tree.descendSubstack(block, 'SUBSTACK')}, tree.analyzeLoop()),
  control_while: loop(S.CONTROL_WHILE, {condition: ['CONDITION', T.BOOLEAN]}),
  control_repeat_until(tree, block) {
    tree.usesTimer = false;
    const {operand} = descendOperands(tree, block, {operand: ['CONDITION', T.BOOLEAN]});
    // Time stands still within a step, so a loop that waits for it must be able to let go.
    const warpTimer = tree.usesTimer;
    return new IntermediateStackBlock(S.CONTROL_WHILE, {condition: new IntermediateInput(I.OP_NOT, T.BOOLEAN, {operand}),
      do: tree.descendSubstack(block, 'SUBSTACK'), warpTimer}, tree.analyzeLoop() || warpTimer);
  },
  control_repeat: loop(S.CONTROL_REPEAT, {times: ['TIMES', T.NUMBER]}),
  control_for_each: (tree, block) => new IntermediateStackBlock(S.CONTROL_FOR, {variable: tree.descendVariable(block, 'VARIABLE', ''),
    ...descendOperands(tree, block, {count: ['VALUE', T.NUMBER]}), do: tree.descendSubstack(block, 'SUBSTACK')}, tree.analyzeLoop()),
  control_wait: node(S.CONTROL_WAIT, {seconds: ['DURATION', T.NUMBER]}, true),
  control_wait_until: node(S.CONTROL_WAIT_UNTIL, {condition: ['CONDITION', T.BOOLEAN]}, true),
  control_stop(tree, {fields}) {
    switch (fields.STOP_OPTION?.value) {
      case 'all': return new IntermediateStackBlock(S.CONTROL_STOP_ALL, {}, true);
      case 'other scripts in sprite':
      case 'other scripts in stage': return new IntermediateStackBlock(S.CONTROL_STOP_OTHERS);
      case 'this script': return new IntermediateStackBlock(S.CONTROL_STOP_SCRIPT);
      default: return new IntermediateStackBlock(S.NOP);
    }
  },
  control_create_clone_of: node(S.CONTROL_CLONE_CREATE, {target: ['CLONE_OPTION', T.STRING]}),
  control_delete_this_clone: node(S.CONTROL_CLONE_DELETE, {}, true),
  control_switch: (tree, block) => new IntermediateStackBlock(S.CONTROL_SWITCH,
    {value: descendSwitchValue(tree, block), do: tree.descendSubstack(block, 'SUBSTACK')}),
  control_case: (tree, block) => new IntermediateStackBlock(S.CONTROL_CASE,
    {value: descendSwitchValue(tree, block), do: tree.descendSubstack(block, 'SUBSTACK')}),
  control_default: (tree, block) => new IntermediateStackBlock(S.CONTROL_DEFAULT, {do: tree.descendSubstack(block, 'SUBSTACK')}),
  control_break: node(S.CONTROL_BREAK),
  control_case_fallthrough: (tree, block) => new IntermediateStackBlock(S.CONTROL_CASE_FALLTHROUGH, {value: descendSwitchValue(tree, block)}),
  control_clear_counter: node(S.CONTROL_CLEAR_COUNTER),
  control_incr_counter: node(S.CONTORL_INCR_COUNTER),

  data_setvariableto: (tree, block) => new IntermediateStackBlock(S.VAR_SET,
    {...descendOperands(tree, block, {value: ['VALUE']}, true), variable: tree.descendVariable(block, 'VARIABLE', '')}),
  data_changevariableby(tree, block) {
    const variable = tree.descendVariable(block, 'VARIABLE', '');
    // The variable is read after the change is known, which may have set it.
    const value = new IntermediateInput(I.OP_ADD, T.NUMBER_OR_NAN, {...descendOperands(tree, block, {left: ['VALUE', T.NUMBER]}),
      right: new IntermediateInput(I.VAR_GET, T.ANY, {variable}).toType(T.NUMBER)});
    return new IntermediateStackBlock(S.VAR_SET, {value, variable});
  },
  data_showvariable: ofVariable(S.VAR_SHOW),
  data_hidevariable: ofVariable(S.VAR_HIDE),
  data_addtolist: ofList(S.LIST_ADD, {item: ['ITEM']}),
  data_deleteoflist(tree, block) {
    const deletion = ofList(S.LIST_DELETE, {index: ['INDEX']})(tree, block);
    const {list, index} = deletion.inputs;
    return index.isConstant('all') ? new IntermediateStackBlock(S.LIST_DELETE_ALL, {list}) : deletion;
  },
  data_deletealloflist: ofList(S.LIST_DELETE_ALL),
  data_insertatlist: ofList(S.LIST_INSERT, {index: ['INDEX'], item: ['ITEM']}),
  data_replaceitemoflist: ofList(S.LIST_REPLACE, {index: ['INDEX'], item: ['ITEM']}),
  data_showlist: ofList(S.LIST_SHOW),
  data_hidelist: ofList(S.LIST_HIDE),
  data_set_list_to_array: (tree, block) => ofList(S.LIST_SET_ARRAY, {array: [block.inputs.ARRAY ? 'ARRAY' : 'VALUE', T.STRING]})(tree, block),
  event_broadcast: node(S.EVENT_BROADCAST, {broadcast: ['BROADCAST_INPUT', T.STRING]}),
  event_broadcastandwait: node(S.EVENT_BROADCAST_AND_WAIT, {broadcast: ['BROADCAST_INPUT', T.STRING]}, true),

  looks_say: say(S.LOOKS_SAY),
  looks_think: say(S.LOOKS_THINK),
  looks_show: node(S.LOOKS_SHOW),
  looks_hide: node(S.LOOKS_HIDE),
  looks_switchcostumeto: storing(S.LOOKS_COSTUME_SET, {costume: ['COSTUME']}),
  looks_nextcostume: node(S.LOOKS_COSTUME_NEXT),
  looks_switchbackdropto: storing(S.LOOKS_BACKDROP_SET, {backdrop: ['BACKDROP']}),
  looks_nextbackdrop: node(S.LOOKS_BACKDROP_NEXT),
  looks_changeeffectby: effect(S.LOOKS_EFFECT_CHANGE, 'CHANGE'),
  looks_seteffectto: effect(S.LOOKS_EFFECT_SET, 'VALUE'),
  looks_cleargraphiceffects: node(S.LOOKS_EFFECT_CLEAR),
  looks_changesizeby: node(S.LOOKS_SIZE_CHANGE, {size: ['CHANGE', T.NUMBER]}),
  looks_setsizeto: node(S.LOOKS_SIZE_SET, {size: ['SIZE', T.NUMBER]}),
  looks_gotofrontback: byField('FRONT_BACK', 'front', S.LOOKS_LAYER_FRONT, S.LOOKS_LAYER_BACK),
  looks_goforwardbackwardlayers: byField('FORWARD_BACKWARD', 'forward', S.LOOKS_LAYER_FORWARD, S.LOOKS_LAYER_BACKWARD, {layers: ['NUM', T.NUMBER]}),

  motion_movesteps: node(S.MOTION_STEP, {steps: ['STEPS', T.NUMBER]}),
  motion_turnright: (tree, block) => turn(tree.descendInputOfBlock(block, 'DEGREES').toType(T.NUMBER)),
  motion_turnleft: (tree, block) => turn(new IntermediateInput(I.OP_SUBTRACT, T.NUMBER,
    {left: tree.createConstantInput(0), right: tree.descendInputOfBlock(block, 'DEGREES').toType(T.NUMBER)})),
  motion_pointindirection: node(S.MOTION_DIRECTION_SET, {direction: ['DIRECTION', T.NUMBER]}),
  motion_pointtowards_xy: node(S.MOTION_POINT_TOWARDS_XY, {x: ['X', T.NUMBER], y: ['Y', T.NUMBER]}),
  motion_pointtowards_xyfrom: node(S.MOTION_POINT_TOWARDS_XY_FROM,
    {x: ['X', T.NUMBER], y: ['Y', T.NUMBER], fromX: ['FROMX', T.NUMBER], fromY: ['FROMY', T.NUMBER]}),
  motion_gotoxy: node(S.MOTION_XY_SET, {x: ['X', T.NUMBER], y: ['Y', T.NUMBER]}),
  motion_setx: node(S.MOTION_X_SET, {x: ['X', T.NUMBER]}),
  motion_sety: node(S.MOTION_Y_SET, {y: ['Y', T.NUMBER]}),
  motion_changexby: node(S.MOTION_X_CHANGE, {dx: ['DX', T.NUMBER]}),
  motion_changeyby: node(S.MOTION_Y_CHANGE, {dy: ['DY', T.NUMBER]}),
  motion_ifonedgebounce: node(S.MOTION_IF_ON_EDGE_BOUNCE),
  motion_setrotationstyle: (tree, block) => new IntermediateStackBlock(S.MOTION_ROTATION_STYLE_SET, {style: block.fields.STYLE?.value}),

  pen_clear: node(S.PEN_CLEAR),
  pen_penDown: node(S.PEN_DOWN),
  pen_penUp: node(S.PEN_UP),
  pen_stamp: node(S.PEN_STAMP),
  pen_setPenColorToColor: node(S.PEN_COLOR_SET, {color: ['COLOR']}),
  pen_setPenColorParamTo: node(S.PEN_COLOR_PARAM_SET, {param: ['COLOR_PARAM', T.STRING], value: ['VALUE', T.NUMBER]}),
  pen_changePenColorParamBy: node(S.PEN_COLOR_PARAM_CHANGE, {param: ['COLOR_PARAM', T.STRING], value: ['VALUE', T.NUMBER]}),
  pen_setPenHueToNumber: node(S.PEN_COLOR_HUE_SET_LEGACY, {hue: ['HUE', T.NUMBER]}),
  pen_changePenHueBy: node(S.PEN_COLOR_HUE_CHANGE_LEGACY, {hue: ['HUE', T.NUMBER]}),
  pen_setPenShadeToNumber: node(S.PEN_COLOR_SHADE_SET_LEGACY, {shade: ['SHADE', T.NUMBER]}),
  pen_changePenShadeBy: node(S.PEN_COLOR_SHADE_CHANGE_LEGACY, {shade: ['SHADE', T.NUMBER]}),
  pen_setPenSizeTo: node(S.PEN_SIZE_SET, {size: ['SIZE', T.NUMBER]}),
  pen_changePenSizeBy: node(S.PEN_SIZE_CHANGE, {size: ['SIZE', T.NUMBER]}),
  pen_printText: node(S.PEN_PRINT_TEXT, {text: ['TEXT', T.STRING], x: ['X', T.NUMBER], y: ['Y', T.NUMBER]}),
  pen_drawTriangle: node(S.PEN_DRAW_TRIANGLE, {x0: ['X0', T.NUMBER], y0: ['Y0', T.NUMBER], x1: ['X1', T.NUMBER],
    y1: ['Y1', T.NUMBER], x2: ['X2', T.NUMBER], y2: ['Y2', T.NUMBER]}),

  sensing_resettimer: node(S.SENSING_TIMER_RESET),
  procedures_return: node(S.PROCEDURE_RETURN, {value: ['VALUE']}),
  procedures_call(tree, block) {
    const report = block.mutation?.return ? tree.descendVisualReport(block) : null;
    if (report) return report;
    if (block.mutation?.proccode === 'zp:debugger;') return new IntermediateStackBlock(S.DEBUGGER);
    const {opcode, inputs, yields} = getProcedureInfo(tree, block);
    return new IntermediateStackBlock(opcode, inputs, yields);
  }
};

export function generate(tree: ScriptTreeGenerator, topBlockId: string): IntermediateScript {
  const {script} = tree;
  tree.blocks.populateProcedureCache();
  script.topBlockId = topBlockId;
  const top = tree.getBlockById(topBlockId);
  if (!top) {
    if (script.isProcedure) return script;
    throw new Error('Cannot find top block');
  }
  if (top.comment) readCompileDirective(tree.target.comments[top.comment]?.text, script);
  if (tree.runtime.getIsHat(top.opcode)) {
    script.stack = walkHat(tree, top);
  } else {
    const first = top.opcode === 'procedures_definition' ? top.next : topBlockId;
    if (first) script.stack = walkStack(tree, first);
  }
  return script;
}

/** The script under a hat, after what lets the hat decide whether it runs. */
function walkHat(tree: ScriptTreeGenerator, hat: BlockRecord): IntermediateStack {
  const {script, runtime} = tree;
  const canRefuse = Boolean(runtime.getOpcodeFunction(hat.opcode));
  const start: IntermediateStackBlock[] = [];
  if (tree.thread.stackClick) {
    if (canRefuse) start.push(descendInterpretedStatement(tree, hat));
  } else if (canRefuse || runtime.getIsEdgeActivatedHat(hat.opcode)) {
    script.yields = true;
    script.executableHat = true;
    const condition = descendInterpreted(tree, hat).toType(T.BOOLEAN);
    start.push(runtime.getIsEdgeActivatedHat(hat.opcode) ? new IntermediateStackBlock(S.HAT_EDGE, {id: hat.id, condition}, true) :
      new IntermediateStackBlock(S.HAT_PREDICATE, {condition}, true));
  }
  return new IntermediateStack([...start, ...walkStack(tree, hat.next).blocks]);
}

export function walkStack(tree: ScriptTreeGenerator, firstId: string | null | undefined): IntermediateStack {
  return tree.deeper('block stack', () => {
    const stack = new IntermediateStack();
    const visited = new Set<string>();
    for (let id = firstId; id;) {
      if (visited.has(id)) {
        vmLog.error(`IR: circular block chain detected at ${id}; stopping`);
        break;
      }
      visited.add(id);
      const block = tree.getBlockById(id);
      if (!block) break;
      const statement = tree.descendStackedBlock(block);
      if (statement.yields) tree.script.yields = true;
      stack.blocks.push(statement);
      id = block.next;
    }
    return stack;
  });
}

export function descendStackedBlock(tree: ScriptTreeGenerator, block: BlockRecord): IntermediateStackBlock {
  const {opcode} = block;
  const {runtime} = tree;
  if (rawCommands.has(opcode)) return new IntermediateStackBlock(S.RAW_SOURCE, {fragments: descendRawSourceFragments(tree, block)});
  if (Object.hasOwn(rawReporters, opcode)) return visualReport(descendRawSourceInput(tree, block, rawReporters[opcode]));
  const extension = runtime.compilerExtensions.get(opcode) as CompiledBlock | undefined;
  if (extension?.type === 'command') {
    return new IntermediateStackBlock(S.EXTENSION, descendCompilerExtensionInput(tree, block, {...extension, type: 'any'}).inputs);
  }
  if (extension) return visualReport(descendCompilerExtensionInput(tree, block, extension));
  const older = tree.oldCompilerStub?.descendStackedBlockFromNewCompiler(block);
  if (older) return older;
  if (Object.hasOwn(statements, opcode)) return statements[opcode](tree, block);

  const isInterpreted = Boolean(runtime.getOpcodeFunction(opcode));
  const isStatement = interpretedStatements.has(opcode) || ['command', 'conditional', 'loop'].includes(tree.getBlockInfo(opcode)?.blockType ?? '');
  const report = isInterpreted && isStatement ? null : tree.descendVisualReport(block);
  if (report) return report;
  if (isInterpreted) return descendInterpretedStatement(tree, block);
  const message = `IR: Unknown stacked block: ${opcode}`;
  vmLog.warn(message, block);
  throw new Error(message);
}

const visualReport = (input: IntermediateInput): IntermediateStackBlock => new IntermediateStackBlock(S.VISUAL_REPORT, {input}, input.yields);

/** Shows the value of a reporter that stands last in a clicked script. */
export function descendVisualReport(tree: ScriptTreeGenerator, block: BlockRecord): IntermediateStackBlock | null {
  if (!tree.thread.stackClick || block.next) return null;
  try {
    return visualReport(tree.descendInput(block));
  } catch {
    return null;
  }
}

/** A statement that the interpreter's function runs. An extension's block may choose among its branches. */
function descendInterpretedStatement(tree: ScriptTreeGenerator, block: BlockRecord): IntermediateStackBlock {
  const {opcode, id} = block;
  const names = Object.keys(block.inputs);
  const inputs = descendAllInputs(tree, block, names.filter(name => !name.startsWith('SUBSTACK')), literalAsText);
  const blockType = tree.getBlockInfo(opcode)?.blockType ?? 'command';
  const substacks: Record<string, IntermediateStack> = {};
  if (blockType === 'conditional' || blockType === 'loop') {
    for (const name of names) {
      const [, number] = /^SUBSTACK(\d*)$/.exec(name) ?? [];
      if (number !== undefined) substacks[number || '1'] = tree.descendSubstack(block, name);
    }
  }
  return new IntermediateStackBlock(S.COMPATIBILITY_LAYER, {opcode, id, blockType, inputs, fields: fieldValues(block), substacks}, true);
}
