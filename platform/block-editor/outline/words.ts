import * as Blockly from 'blockly/core';

type Block = Blockly.BlockSvg;
const {NEXT_STATEMENT} = Blockly.ConnectionType;

/** A place in a script where the keyboard can be: a block, a value, or an input without one. */
export interface Stop {
  block: Block;
  /** A menu or text that stands on the block itself. */
  field?: Blockly.Field;
  /** An empty input, or the start of a branch. */
  input?: Blockly.Input;
  text: string;
}

export const isBranch = (input: Blockly.Input): boolean => input.connection?.type === NEXT_STATEMENT;

const isShown = (input: Blockly.Input): boolean => input.isVisible();
const textOfRow = (input: Blockly.Input): string => joined(input.fieldRow.map(field => field.getText()));
const joined = (texts: readonly string[]): string => texts.filter(text => text.trim()).join(' ');

/** What a block says with the values in its inputs, as one would read it aloud. Branches are read on their own. */
export function textOf(block: Block): string {
  return joined(
    block.inputList.filter(isShown).flatMap(input => {
      const held = input.connection && !isBranch(input) ? input.connection.targetBlock() : null;
      return [textOfRow(input), held ? textOfValue(held as Block) : isEmpty(input) ? Blockly.Msg.OUTLINE_EMPTY : ''];
    })
  );
}

/** Also a text without letters is something to hear. */
const textOfValue = (held: Block): string => textOf(held) || Blockly.Msg.OUTLINE_EMPTY;

const isEmpty = (input: Blockly.Input): boolean =>
  !!input.connection && !isBranch(input) && !input.connection.isConnected();

/** The values of a block from its start to its end, those of reporters inside it too. */
export function valuesOf(block: Block): Stop[] {
  let before = '';
  return block.inputList.filter(isShown).flatMap(input => {
    const stops: Stop[] = [];
    for (const field of input.fieldRow) {
      // Of a picture it is what the picture says.
      const text = field.getText() ? joined([before, field.getText()]) : (field.getAriaValue() ?? before);
      if (field.isClickable()) stops.push({block, field, text});
      else before = field.getText();
    }
    const held = input.connection?.targetBlock() as Block | null | undefined;
    if (isBranch(input)) {
      if (held) stops.push({block, input, text: textOfBranch(input)});
    } else if (held?.type === 'procedures_prototype') {
      stops.push(...valuesOf(held));
    } else if (held) {
      stops.push({block: held, text: joined([before, textOfValue(held)])}, ...(held.isShadow() ? [] : valuesOf(held)));
    } else if (input.connection) {
      stops.push({block, input, text: joined([before, Blockly.Msg.OUTLINE_EMPTY])});
    }
    return stops;
  });
}

/** A branch has the name of what stands above it. */
export function textOfBranch(input: Blockly.Input): string {
  const {inputList} = input.getSourceBlock();
  const above = inputList.slice(0, inputList.indexOf(input));
  return joined([Blockly.Msg.OUTLINE_INSIDE, ...above.slice(above.findLastIndex(isBranch) + 1).map(textOfRow)]);
}
