/*
 * Makes up a script's name from the text of its first block and the number of its blocks. Without
 * text the block's opcode supplies the words, and without those the name holds the count alone.
 */
import {defineMessages, type IntlShape, type MessageDescriptor} from 'react-intl';
import type {BlockRecord} from '../../../project/records';

const messages: Record<'named' | 'unnamed', MessageDescriptor> = defineMessages({
  named: {
    id: 'vn.backpack.scriptAutoName',
    defaultMessage: '{block} · {count, plural, one {# block} other {# blocks}}',
    description: 'Name of a script in the backpack: the text of its first block, and how many blocks there are'
  },
  unnamed: {
    id: 'vn.backpack.scriptAutoNameNoBlock',
    defaultMessage: 'Script · {count, plural, one {# block} other {# blocks}}'
  }
});

/** The name that a script gets in the backpack. `text` is what its first block says. */
export function getScriptName(intl: IntlShape, all: readonly BlockRecord[], text: string): string {
  // Shadows, the default values in inputs, do not count: a "say" block with its text field is one
  // block.
  const blocks = all.filter(({shadow}) => !shadow);
  if (!blocks.length) return 'code';
  const first = blocks.find(({topLevel}) => topLevel) ?? blocks[0];
  // Line breaks and runs of spaces become one space. For an opcode without an underscore,
  // `indexOf` gives -1, so `wordsOf` keeps all of it.
  const block = text.replace(/\s+/g, ' ').trim() || wordsOf(first.opcode);
  const count = blocks.length;
  return block ? intl.formatMessage(messages.named, {block, count}) : intl.formatMessage(messages.unnamed, {count});
}

/** "looks_sayForSecs" says "say for secs". */
const wordsOf = (opcode = ''): string =>
  opcode
    .slice(opcode.indexOf('_') + 1)
    .replace(/_+/g, ' ')
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .toLowerCase()
    .trim();
