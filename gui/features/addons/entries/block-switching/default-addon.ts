/*
 * Adds context menu entries that turn a block into a related one. Three functions look at the
 * block, by its opcode, by the marked name of a debugger block and by the parameters of custom
 * blocks, and answer an empty list when it is not theirs or their setting is off. Their callbacks
 * differ: the first replaces the block, the second changes its mutation, the third sets a field.
 */
import type {CodeBlock, MenuEntry} from '../../../../../platform/block-editor';
import {readLabels} from '../../../../base/workspace/block-labels';
import {anticlockwiseWord, clockwiseWord, greenFlagWord} from '../../../../base/workspace/block-words';
import type {Userscript} from '../../api';
import {relatedTo} from './related-blocks';
import {switchBlock} from './switch-block';

/** Where a block's text has a picture. */
const pictures: Record<string, () => string[]> = {
  motion_turnright: () => [clockwiseWord()],
  motion_turnleft: () => [anticlockwiseWord()],
  event_whenflagclicked: () => [greenFlagWord()]
};

/** Blocks of the debugger: custom blocks whose names have marks that nobody types. */
const LOGGED = /^\u200b\u200b(log|warn|error)\u200b\u200b/;

const run: Userscript = async ({addon}) => {
  const {vm, getBlockly} = addon.tab.traps;
  const library = await getBlockly();
  const {get} = addon.settings;

  const byOpcode = (block: CodeBlock): MenuEntry[] => {
    const related = relatedTo(block.type);
    if (!related || !get(related.setting)) return [];
    const labels = readLabels(vm, library);
    // Motion blocks and the sprite's click hat are not offered on the stage, nor the stage's click
    // hat in a sprite. The block's own opcode is exempt and depends on noop alone.
    const useless = vm.editingTarget?.isStage ? /^motion_|^event_whenthissprite/ : /^event_whenstage/;
    return related.opcodes
      .filter(opcode => (opcode === block.type ? get('noop') : !useless.test(opcode)))
      .map(opcode => ({
        text: labels.filled(opcode, pictures[opcode]?.() ?? []),
        callback: () => {
          if (opcode !== block.type) switchBlock(library, block, opcode);
        }
      }));
  };

  // A log block offers warn and error, and log itself with noop. The pattern is tied to the start
  // of the name, so replacing the first occurrence changes the word between the marks and not a
  // later one in the text.
  const logs = (block: CodeBlock): MenuEntry[] => {
    const code = block.getProcCode?.() ?? '';
    const kind = LOGGED.exec(code)?.[1];
    if (!kind || !get('kq')) return [];
    return ['log', 'warn', 'error']
      .filter(other => other !== kind || get('noop'))
      .map(other => ({text: other, callback: () => changeCode(block, code.replace(kind, other))}));
  };
  // Events are off while the mutation is applied; one event with the texts before and after is
  // then fired by hand, so that the change is recorded once. The clone leaves the old mutation
  // intact for that event.
  const changeCode = (block: CodeBlock, code: string): void => {
    const before = block.mutationToDom!() as Element;
    const after = before.cloneNode(true) as Element;
    after.setAttribute('proccode', code);
    const {Events, Xml} = library;
    Events.disable();
    block.domToMutation!(after);
    Events.enable();
    const texts = [before, after].map(Xml.domToText);
    Events.fire(new (Events.get(Events.BLOCK_CHANGE))(block, 'mutation', null, ...texts) as never);
    void block.queueRender();
  };

  const parameters = (block: CodeBlock): MenuEntry[] => {
    if (!block.type.startsWith('argument_reporter') || !get('customargs')) return [];
    const name = block.getFieldValue('VALUE');
    const scripts =
      get('customargsmode') === 'all'
        ? (block.workspace.getBlocksByType('procedures_definition', false) as CodeBlock[])
        : [block.getRootBlock()];
    // A root that is no definition adds no names, so under another hat the mode defOnly offers
    // nothing. Parameters of another type are left out, as the block keeps its shape.
    const names = scripts.flatMap(script => {
      const prototype = script.type === 'procedures_definition' ? script.getInputTargetBlock('custom_block') : null;
      return (prototype?.getChildren(true) ?? [])
        .filter(({type}) => type === block.type)
        .map(argument => String(argument.getFieldValue('VALUE')));
    });
    return [...new Set(names)]
      .filter(other => other !== name || get('noop'))
      .map(other => ({text: other, callback: () => block.setFieldValue(other, 'VALUE')}));
  };

  addon.tab.createBlockContextMenu(
    (items, given) => {
      const block = given!;
      const own = [...byOpcode(block), ...logs(block), ...parameters(block)];
      // With noop the block itself can be among the entries, so a single one may offer no change,
      // and two are needed.
      return own.length > (get('noop') ? 1 : 0)
        ? [...items, ...own.map((entry, i) => ({enabled: true, ...entry, separator: i === 0}))]
        : items;
    },
    {blocks: true}
  );
};

export const resources = {'userscript.js': run};
