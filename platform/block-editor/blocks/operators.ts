/*
 * Lets the operator blocks listed in the prefix table grow and shrink between 2 and 20 inputs. The
 * wanted number lives in the attribute itemcount of the block's mutation. An arrow calls
 * changeInputs, which hands a mutation with the new count to changeMutation, while domToMutation
 * adds or removes inputs until the block matches its count. The arrows are then placed again,
 * because which of them are wanted depends on the number of inputs. defineOperators replaces
 * definitions already in Blockly.Blocks, so those must exist before it runs.
 */
import * as Blockly from 'blockly/core';
import {coreBlocks, type CoreBlock, type ValuePart} from '../core-blocks';
import {editorOptions} from '../media';
import {inGroup} from '../variables';
import {coreJson} from './define';
import {addShadow, changeMutation, empty, reportNew} from './mutation';
import {attribute, newMutation} from './signature';

type Block = Blockly.BlockSvg;
const FEWEST = 2;
const MOST = 20;

/** Operators that take 2 to 20 inputs, numbered from 1 behind this prefix. */
const prefixes: Record<string, string> = {
  operator_add: 'NUM',
  operator_subtract: 'NUM',
  operator_multiply: 'NUM',
  operator_divide: 'NUM',
  operator_mod: 'NUM',
  operator_min: 'NUM',
  operator_max: 'NUM',
  operator_and: 'OPERAND',
  operator_or: 'OPERAND',
  operator_join: 'STRING'
};

/** Whether the blocks show arrows that add and remove inputs. Their context menu does the same. */
export const operatorArrows = {hidden: false};

export function isExtendable(block: Blockly.Block): boolean {
  return Object.hasOwn(prefixes, block.type);
}

/**
 * Inputs without a connection, such as the one that holds the arrows, do not count.
 */
function inputCount(block: Blockly.Block): number {
  return block.inputList.filter(({connection}) => connection).length;
}

/**
 * With 2 inputs a step of -1 gives 1 and is refused; with 20 a step of 1 gives 21 and is refused
 * too.
 */
export function canChangeInputs(block: Blockly.Block, by: number): boolean {
  const count = inputCount(block) + by;
  return count >= FEWEST && count <= MOST;
}

/** Adds or removes the last input; a reporter in it goes free. */
export function changeInputs(block: Block, by: number): void {
  if (!canChangeInputs(block, by)) return;
  // Works on a copy, so the mutation that the block holds stays as it was until the change is
  // applied. A block that was never changed has none and starts from an empty one.
  const mutation = (block.mutation?.cloneNode(true) as Element | undefined) ?? newMutation({});
  mutation.setAttribute('itemcount', String(inputCount(block) + by));
  inGroup(() => changeMutation(block, mutation));
}

/**
 * A missing or unreadable count becomes NaN, which fails the comparison and gives 2. "1" gives 2
 * as well, "7" gives 7 and "50" is cut to 20.
 */
function countOf(mutation: Element | null): number {
  const count = mutation ? parseInt(attribute(mutation, 'itemcount') ?? '', 10) : NaN;
  return count >= FEWEST ? Math.min(count, MOST) : FEWEST;
}

/** The word or sign between the last two inputs, which further ones repeat. */
function signOf(core: CoreBlock): string {
  // A message "%1 + %2" gives "+". If %2 does not follow %1, the result is empty and added inputs
  // get no label.
  const message = coreJson(core).message0 as string;
  return /%1(.*)%2/.exec(message)?.[1].trim() ?? '';
}

class ArrowField extends Blockly.FieldImage {
  constructor(private readonly by: number) {
    super(
      `${editorOptions.media}${by > 0 ? 'more-inputs' : 'fewer-inputs'}.svg`,
      12,
      16,
      by > 0 ? Blockly.Msg.OPERATORS_ADD_INPUT : Blockly.Msg.OPERATORS_REMOVE_INPUT,
      () => changeInputs(this.getSourceBlock() as Block, by),
      true
    );
  }

  /**
   * Keeps the alternative text of the arrows out of the text that is put together from the block's
   * fields.
   */
  override getText(): string {
    return '';
  }
}

/** Puts the arrows where the block's state wants them. */
function updateArrows(block: Block): void {
  const last = block.inputList.at(-1)!;
  const wanted =
    operatorArrows.hidden || block.isInFlyout || block.isShadow()
      ? []
      : [-1, 1].filter(by => canChangeInputs(block, by));
  for (const input of block.inputList) {
    // Loops over a copy of the row, since taking a field out of the row during the loop would make
    // it skip the next one.
    for (const field of [...input.fieldRow]) {
      if (!(field instanceof ArrowField)) continue;
      field.dispose();
      input.fieldRow.splice(input.fieldRow.indexOf(field), 1);
    }
  }
  // An input with a connection cannot serve as the holder, or the arrows would stand before its
  // block. The dummy input made here is the last one at the next call and is used again.
  const holder = last.connection ? block.appendDummyInput('arrows') : last;
  for (const by of wanted) holder.appendField(new ArrowField(by));
}

export function defineOperators(): void {
  for (const core of coreBlocks) {
    const prefix = prefixes[core.opcode];
    if (!prefix) continue;
    // Taken before the definition is replaced; the new init runs it first, so that the usual
    // inputs exist when the arrows are placed.
    const {init} = Blockly.Blocks[core.opcode];
    const [first] = core.parts as ValuePart[];
    Blockly.Blocks[core.opcode] = {
      mutation: null,
      init(this: Block) {
        init.call(this);
        updateArrows(this);
      },
      mutationToDom(this: Block) {
        return this.mutation?.cloneNode(true) ?? null;
      },
      domToMutation(this: Block, mutation: Element) {
        this.mutation = mutation.cloneNode(true) as Element;
        const count = countOf(mutation);
        // Going from 4 inputs to 3 removes the fourth. Working from the end keeps the numbers in
        // the names without gaps.
        for (let last = inputCount(this); last > count; last--) {
          empty(this.getInput(`${prefix}${last}`)!);
          this.removeInput(`${prefix}${last}`);
        }
        const made: Block[] = [];
        for (let next = inputCount(this) + 1; next <= count; next++) {
          const input = this.appendValueInput(`${prefix}${next}`);
          const sign = signOf(core);
          if (sign) input.appendField(sign);
          // Inputs with a check stay empty. Others get a shadow like the first input's, but just
          // in a block that is already initialized; one still being built gets none here.
          if (first.check) input.setCheck(first.check);
          else if (this.initialized) made.push(addShadow(input, {type: first.shadow!, field: first.field!, value: ''}));
          // A new input lands behind the arrows, so they move to the end again. updateArrows
          // relies on this when it looks at the last input.
          if (this.getInput('arrows')) this.moveInputBefore('arrows', null);
        }
        updateArrows(this);
        if (!this.initialized) return;
        for (const input of this.inputList) input.init();
        reportNew(made);
        this.queueRender();
      }
    };
  }
}

/** Shows or hides the arrows on all blocks. */
export function showArrows(hidden: boolean): void {
  if (operatorArrows.hidden === hidden) return;
  operatorArrows.hidden = hidden;
  for (const workspace of Blockly.common.getAllWorkspaces()) {
    if (!(workspace instanceof Blockly.WorkspaceSvg)) continue;
    for (const block of workspace.getAllBlocks(false)) {
      if (!isExtendable(block)) continue;
      // The new arrow fields must be initialized before the block renders again, hence the loop
      // that follows.
      updateArrows(block);
      for (const input of block.inputList) input.init();
      block.queueRender();
    }
  }
}
