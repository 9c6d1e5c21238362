import * as Blockly from 'blockly/core';
import {attribute} from './signature';

/** More than anyone writes; a damaged count must not stop the editor. */
const MOST = 100;

const shapes = {
  patching_jsreporter: 'output_any',
  patching_jsboolean: 'output_boolean',
  patching_jscommand: 'shape_statement'
};

/** Blocks that hold script text in inputs from ARG1 on. Their mutation counts them; the palette's have one. */
export function definePatching(): void {
  for (const [type, shape] of Object.entries(shapes)) {
    Blockly.Blocks[type] = {
      mutation: null,
      init(this: Blockly.BlockSvg) {
        this.jsonInit({
          type,
          message0: 'js %1',
          args0: [{type: 'input_value', name: 'ARG1'}],
          inputsInline: true,
          category: 'patch',
          extensions: ['colours_patch', shape]
        });
      },
      mutationToDom(this: Blockly.BlockSvg) {
        return this.mutation?.cloneNode(true) ?? null;
      },
      domToMutation(this: Blockly.BlockSvg, mutation: Element) {
        this.mutation = mutation.cloneNode(true) as Element;
        const count = Math.min(parseInt(attribute(mutation, 'itemcount') ?? '', 10) || 1, MOST);
        while (this.inputList.length > Math.max(count, 1)) this.removeInput(this.inputList.at(-1)!.name);
        while (this.inputList.length < count) {
          const input = this.appendValueInput(`ARG${this.inputList.length + 1}`);
          if (this.initialized) input.init();
        }
      }
    };
  }
}
