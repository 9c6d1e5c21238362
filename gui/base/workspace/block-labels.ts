import {messageKey, type ScratchBlocks} from '../../../platform/block-editor';
import type {VM} from '../../../vm/virtual-machine';

export interface BlockLabels {
  /** The block's text in the editor's language, "()" standing for its inputs. */
  of(opcode: string, unknown?: string): string;
  /** The same with what stands in the inputs. */
  filled(opcode: string, values: readonly string[]): string;
  /** Only of extensions' blocks. */
  color(opcode: string): string | undefined;
}

const OPEN = '()';

/** What a custom block says, from its procedure code. */
export const procedureText = (code: string): string =>
  code
    .replace(/(?<!\\)%[sbn]/g, OPEN)
    .replaceAll('\\%', '%')
    .trim();

export function readLabels(vm: VM, {Msg}: ScratchBlocks): BlockLabels {
  const definitions = new Map(
    vm.runtime.getBlocksJSON().flatMap(json => (json?.type ? [[json.type as string, json]] : []))
  );
  const known = new Map<string, string>();
  const textOf = (opcode: string): string | undefined => {
    const definition = definitions.get(opcode);
    const text = (definition && extensionText(definition)) || Msg[messageKey(opcode)];
    return opcode === 'control_if_else' && text ? `${text} ${OPEN} ${Msg.CONTROL_ELSE} ${OPEN}` : text;
  };
  return {
    of(opcode, unknown = opcode) {
      let label = known.get(opcode);
      if (label === undefined) known.set(opcode, (label = (textOf(opcode) ?? unknown).replace(/%\d+/g, OPEN)));
      return label;
    },
    filled(opcode, values) {
      const text = textOf(opcode) ?? opcode.replace('event_when', 'when ').replaceAll('_', ' ');
      let at = 0;
      return text.replace(/%\d+/g, () => values[at++] ?? OPEN).trim();
    },
    color: opcode => definitions.get(opcode)?.colour
  };
}

function extensionText(definition: Record<string, any>): string {
  const lines: string[] = [];
  while (definition[`message${lines.length}`] !== undefined) lines.push(definition[`message${lines.length}`]);
  const text = lines.join(' ');
  // The picture of the extension, with the line after it.
  return definition.args0?.[0]?.type === 'field_image' ? text.replace(/^(%\d+\s*)+/, '').trim() : text;
}
