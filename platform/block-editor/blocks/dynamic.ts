/*
 * Defines a block whose text and arguments can differ from one block to the next. init draws the
 * category's definition; domToMutation keeps a block's own mutation and, if its blockInfo differs,
 * rebuilds the inputs through lineOf.
 */
import type * as Blockly from 'blockly/core';
import {attribute} from './signature';

interface DynamicItem {
  json: Record<string, any>;
  info: Record<string, any>;
}

/** The definition of an extension's block whose text and arguments each block carries in its own mutation. */
export function defineExtensionDynamicBlock(
  _library: object,
  _category: object,
  item: DynamicItem,
  opcode: string
): object {
  return {
    mutation: null as Element | null,
    init(this: Blockly.BlockSvg) {
      this.jsonInit({...item.json, type: opcode});
    },
    mutationToDom(this: Blockly.BlockSvg) {
      return this.mutation?.cloneNode(true) ?? null;
    },
    domToMutation(this: Blockly.BlockSvg, mutation: Element) {
      // A block without a mutation still shows the category's definition, so that is what the new
      // text is compared with. Equal text keeps the inputs and what they hold.
      const before = this.mutation ? attribute(this.mutation, 'blockInfo') : JSON.stringify(item.info);
      this.mutation = mutation.cloneNode(true) as Element;
      const text = attribute(mutation, 'blockInfo');
      if (!text || text === before) return;
      for (const input of this.inputList) input.dispose();
      this.inputList = [];
      this.jsonInit({...item.json, ...lineOf(item, JSON.parse(text)), type: opcode});
    }
  };
}

/** Arguments keep the input or menu that the category gives them; new ones are plain inputs. */
function lineOf({json}: DynamicItem, info: Record<string, any>): object {
  const known = new Map(
    Object.entries(json).flatMap(([key, list]) =>
      /^args\d/.test(key) ? (list as Array<{name?: string}>).map(argument => [argument.name, argument] as const) : []
    )
  );
  const args0: object[] = [];
  // push returns the new length, which is the number of the placeholder: "move [A] to [B]" becomes
  // "move %1 to %2". A name used twice gets two arguments.
  const message0 = String(info.text ?? '').replace(
    /\[(.+?)]/g,
    (_, name: string) =>
      `%${args0.push(
        known.get(name) ?? {
          type: 'input_value',
          name,
          ...(info.arguments?.[name]?.type === 'Boolean' && {check: 'Boolean'})
        }
      )}`
  );
  return {message0, args0};
}
