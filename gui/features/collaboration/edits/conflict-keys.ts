import type {OpPayloads, OpType} from '../protocol/envelope';

/** Event types that set a value, and where the value stands. Scripts have an order of their own: see `OwnEdits`. */
const valuesOf: Record<string, (event: Record<string, unknown>, target: string) => string> = {
  change: ({blockId, element, name = ''}, target) => `block:${target}:${blockId}:${element}:${name}`,
  var_rename: ({varId}) => `var:${varId}`,
  var_scope: ({varId}) => `var:${varId}`,
  variable_value: ({varId}) => `value:${varId}`,
  variable_shown: ({varId}) => `shown:${varId}`,
  monitor_changed: ({monitorId}) => `monitor:${monitorId}`,
  sprite_layer: () => 'sprites',
  comment_change: ({commentId}, target) => `comment:${target}:${commentId}`,
  comment_move: ({commentId}, target) => `comment:${target}:${commentId}:pos`,
  frame_change: ({frameId}, target) => `frame:${target}:${frameId}`,
  frame_move: ({frameId}, target) => `frame:${target}:${frameId}:pos`
};

type Edit = {type: OpType; payload: OpPayloads[OpType]};

/** Finds those that set what this edit sets, too. */
export function findConflicts<E extends Edit>({type, payload}: Edit, others: readonly E[]): E[] {
  const keys = conflictKeysFor(type, payload);
  return others.filter(other => conflictKeysFor(other.type, other.payload).some(key => keys.includes(key)));
}

/**
 * Names the values that an edit sets. When another member's edit of the same value arrives while ours is on its way,
 * ours comes after it in the host's order and has to be done again here. Edits that add or remove would do so twice.
 */
function conflictKeysFor<Type extends OpType>(type: Type, payload: OpPayloads[Type]): string[] {
  const {targetId = '', index, item = index, madeBy, event, props} = payload as Record<string, any>;
  switch (type) {
    case 'block-event':
      return Object.hasOwn(valuesOf, event.type) ? [valuesOf[event.type](event, targetId)] : [];
    case 'target-update':
      return Object.keys(props).map(name => `target:${targetId}:${name}`);
    // The last one comes to the end of the list, in front of all others.
    case 'sprite-add':
    case 'sprite-reorder':
      return ['sprites'];
    case 'costume-select':
      return [`costumes:${targetId}`];
    case 'costume-update':
    case 'sound-update':
      return [`${type}:${targetId}:${madeBy === undefined ? `named ${item}` : `made by ${madeBy}`}`];
    default:
      return [];
  }
}
