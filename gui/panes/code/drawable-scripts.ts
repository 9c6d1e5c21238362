import {defineMessages} from 'react-intl';
import type {BlockRecord} from '../../../project/records';
import {NotificationSystem} from '../../../ui/notices/notification-system';
import {pageText} from '../../../ui/locales/page-text';

/** Drawing goes from block to inner block, and the page's stack ends some way above a thousand of them. */
const DEEPEST = 500;
/** Of one block. With twenty thousand the page would stand still for ten seconds. */
const MOST_INPUTS = 500;

const {tooLarge} = defineMessages({
  tooLarge: {
    id: 'zp.codeArea.tooLarge',
    defaultMessage:
      'Some scripts of this sprite are too large to be shown: their blocks stand too deep inside each other, or have ' +
      'too many inputs. They stay in the project and run.'
  }
});

interface Records {
  blocks: Record<string, BlockRecord>;
  scripts?: readonly string[];
}

let notice = '';

/** The records without the scripts that cannot be drawn, which the user is told of. Null when there are none. */
export function withoutTooLarge<R extends Records>(records: R | undefined): R | null {
  if (notice) NotificationSystem.dismiss(notice);
  notice = '';
  if (!records?.scripts) return null;
  const scripts = records.scripts.filter(id => isDrawable(records.blocks, id));
  if (scripts.length === records.scripts.length) return null;
  notice = NotificationSystem.warning(pageText(tooLarge), 0);
  return {...records, scripts};
}

function isDrawable(blocks: Record<string, BlockRecord>, script: string): boolean {
  const seen = new Set<string>();
  const waiting: Array<[id: string, depth: number]> = [[script, 0]];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const [id, depth] = next;
    const block = blocks[id];
    if (!block || seen.has(id)) continue;
    if (depth > DEEPEST || inputsOf(block) > MOST_INPUTS) return false;
    seen.add(id);
    if (block.next) waiting.push([block.next, depth]);
    for (const name in block.inputs) {
      const inner = block.inputs[name].block;
      if (inner) waiting.push([inner, depth + 1]);
    }
  }
  return true;
}

/** A custom block draws one for each placeholder of its text. */
function inputsOf({inputs, mutation}: BlockRecord): number {
  const code = mutation?.proccode;
  // Each takes three characters.
  return typeof code === 'string' && code.length > 3 * MOST_INPUTS
    ? code.split('%').length
    : Object.keys(inputs).length;
}
