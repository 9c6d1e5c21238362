import type {VM} from '../../../vm/virtual-machine';
import type {BlockReference} from '../../base/workspace/workspace-navigator';
import {complexMessage, sentMessage, type FindItem} from './catalogue';

/** The blocks that an item leads to, one after the other. */
export const usesOf = (vm: VM, item: FindItem, targetId: string): BlockReference[] =>
  item.kind === 'receive' ? messageUses(vm, item.name!) : item.uses.map(id => ({targetId, id}));

/** Who receives and who sends the message, in all sprites. */
function messageUses(vm: VM, name: string): BlockReference[] {
  return vm.runtime.targets
    .filter(target => target.isOriginal)
    .flatMap(({id: targetId, blocks: {_blocks: blocks}}) =>
      Object.values(blocks)
        .filter(block => {
          if (block.opcode === 'event_whenbroadcastreceived') return block.fields.BROADCAST_OPTION?.value === name;
          return (
            /^event_broadcast(andwait)?$/.test(block.opcode) &&
            (sentMessage(blocks, block) ?? complexMessage()) === name
          );
        })
        .map(({id}) => ({targetId, id}))
    );
}
