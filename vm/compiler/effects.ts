import {isPure} from './extension-blocks';
import {
  branchesOf,
  operandsOf,
  type IntermediateInput,
  type IntermediateStackBlock,
  type VariableReference
} from './intermediate';
import {InputOpcode as I, StackOpcode as S} from './opcodes';

const contains = (node: IntermediateInput, test: (node: IntermediateInput) => boolean): boolean =>
  test(node) || operandsOf(node.inputs).some(operand => contains(operand, test));

const calls = new Set<string>([
  I.PROCEDURE_CALL,
  I.ADDON_CALL,
  I.COMPATIBILITY_LAYER,
  I.RAW_SOURCE,
  I.OLD_COMPILER_COMPATIBILITY_LAYER
]);
const isCall = ({opcode, inputs}: IntermediateInput): boolean =>
  calls.has(opcode) || (opcode === I.EXTENSION && !isPure(inputs.compiler));
const isRandom = ({opcode, inputs}: IntermediateInput): boolean =>
  opcode === I.OP_RANDOM || (opcode === I.LIST_GET && ['random', 'any'].some(name => inputs.index.isConstant(name)));
/** Another sprite's variable may be one of the script's own. */
const readsBySprite = ({opcode}: IntermediateInput): boolean => opcode === I.SENSING_OF || opcode === I.SENSING_OF_VAR;

/** Whether others run while the value is computed: they can change anything. */
export function callsOthers(value: IntermediateInput): boolean {
  return contains(value, isCall);
}

/** Whether it shows when the value is computed: before or after another one. */
export function hasItsTime(value: IntermediateInput): boolean {
  return contains(value, node => isCall(node) || isRandom(node));
}

/** Statements that never read or write a variable behind its name, nor let anybody else do so. */
const discreet = new Set<string>([
  S.NOP,
  S.VAR_SET,
  S.CONTROL_IF_ELSE,
  S.CONTROL_WHILE,
  S.CONTROL_FOR,
  S.CONTROL_REPEAT,
  S.CONTROL_SWITCH,
  S.CONTROL_CASE,
  S.CONTROL_DEFAULT,
  S.CONTROL_CASE_FALLTHROUGH,
  S.CONTROL_BREAK,
  S.CONTROL_STOP_SCRIPT,
  S.PROCEDURE_RETURN,
  S.CONTROL_CLEAR_COUNTER,
  S.CONTORL_INCR_COUNTER,
  S.LIST_ADD,
  S.LIST_INSERT,
  S.LIST_REPLACE,
  S.LIST_DELETE,
  S.LIST_DELETE_ALL,
  S.LOOKS_EFFECT_SET,
  S.LOOKS_EFFECT_CHANGE,
  S.LOOKS_EFFECT_CLEAR,
  S.LOOKS_SIZE_SET,
  S.LOOKS_SIZE_CHANGE,
  S.LOOKS_COSTUME_SET,
  S.LOOKS_COSTUME_NEXT,
  S.MOTION_X_SET,
  S.MOTION_X_CHANGE,
  S.MOTION_Y_SET,
  S.MOTION_Y_CHANGE,
  S.MOTION_XY_SET,
  S.MOTION_STEP,
  S.MOTION_DIRECTION_SET,
  S.MOTION_POINT_TOWARDS_XY,
  S.MOTION_POINT_TOWARDS_XY_FROM,
  S.PEN_UP,
  S.PEN_DOWN,
  S.PEN_CLEAR,
  S.PEN_STAMP,
  S.PEN_COLOR_SET,
  S.PEN_COLOR_PARAM_SET,
  S.PEN_COLOR_PARAM_CHANGE,
  S.PEN_SIZE_SET,
  S.PEN_SIZE_CHANGE,
  S.PEN_PRINT_TEXT,
  S.PEN_DRAW_TRIANGLE
]);
const loops = new Set<string>([S.CONTROL_WHILE, S.CONTROL_FOR, S.CONTROL_REPEAT]);

const seesVariables = (value: IntermediateInput): boolean =>
  contains(value, node => isCall(node) || readsBySprite(node));

/** Whether nobody but the statement itself can see its variables before it ends. */
export function isDiscreet({opcode, inputs}: IntermediateStackBlock, allowLoops: boolean): boolean {
  const isAllowed = (block: IntermediateStackBlock): boolean =>
    ((allowLoops && !block.inputs.warpTimer) || !loops.has(block.opcode)) && isDiscreet(block, allowLoops);
  if (!discreet.has(opcode) || (opcode === S.VAR_SET && inputs.variable.isCloud)) return false;
  return !operandsOf(inputs).some(seesVariables) && branchesOf(inputs).every(({blocks}) => blocks.every(isAllowed));
}

type Visitor = (variable: VariableReference, isWritten: boolean) => void;

/** Names each variable that the blocks use, and tells whether they write it. */
export function visitVariables({opcode, inputs}: IntermediateInput | IntermediateStackBlock, visit: Visitor): void {
  if (inputs.variable) visit(inputs.variable, opcode === S.VAR_SET || opcode === S.CONTROL_FOR);
  for (const operand of operandsOf(inputs)) visitVariables(operand, visit);
  for (const {blocks} of branchesOf(inputs)) for (const block of blocks) visitVariables(block, visit);
}
