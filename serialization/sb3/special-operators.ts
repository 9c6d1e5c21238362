import type {BlockInput, BlockRecord} from '../../project/records';
import {variadicItemCount} from '../../project/variadic-items';
import {SPECIAL_VARIABLES, VARIADIC_PREFIXES} from './format';

type BlockMap = Record<string, BlockRecord>;

const MOST_OPERANDS = 20;
const specialOpcodes = new Map(Object.entries(SPECIAL_VARIABLES).map(([opcode, {name}]) => [name, opcode]));

/** Other Scratch programs know neither pi nor the line feed as a block: both are written as reporters of variables. */
export function writeSpecialOperators(blocks: BlockMap, written: Set<string>): BlockMap {
  const special = Object.values(blocks).filter(block => block && Object.hasOwn(SPECIAL_VARIABLES, block.opcode));
  if (!special.length) return blocks;
  return {
    ...blocks,
    ...Object.fromEntries(
      special.map(block => {
        const {name} = SPECIAL_VARIABLES[block.opcode];
        written.add(block.opcode);
        const fields = {VARIABLE: {name: 'VARIABLE', value: name, id: name, variableType: ''}};
        return [block.id, {...block, opcode: 'data_variable', fields}];
      })
    )
  };
}

export function readSpecialOperators(blocks: BlockMap): void {
  for (const block of Object.values(blocks)) {
    const opcode = block.opcode === 'data_variable' && specialOpcodes.get(block.fields.VARIABLE?.value);
    if (opcode) Object.assign(block, {opcode, fields: {}});
  }
}

export function isSpecialVariable(name: unknown): boolean {
  return specialOpcodes.has(name as string);
}

const emptyInput = (name: string): BlockInput => ({name, block: null, shadow: null});
const isVariadic = (block: BlockRecord | undefined): block is BlockRecord =>
  block !== undefined && Object.hasOwn(VARIADIC_PREFIXES, block.opcode);

/**
 * Files hold operators of two operands only: a longer row becomes ((a + b) + c) + d. The block itself is the outermost
 * one.
 */
export function splitVariadicOperators(given: BlockMap): BlockMap {
  const rows = Object.values(given).filter(block => isVariadic(block) && block.mutation?.itemcount !== undefined);
  if (!rows.length) return given;
  const blocks = {...given};
  const adopt = (parent: BlockRecord, name: string, {block, shadow}: Omit<BlockInput, 'name'>): void => {
    parent.inputs[name] = {name, block, shadow};
    for (const id of new Set([block, shadow])) if (id && blocks[id]) blocks[id] = {...blocks[id], parent: parent.id};
  };
  for (const {id} of rows) {
    // The block may have been adopted since.
    const {mutation, obscuredHeadShadows = [], ...outer} = blocks[id];
    const count = variadicItemCount({mutation});
    if (count === 2) {
      blocks[id] = outer;
      continue;
    }
    const prefix = VARIADIC_PREFIXES[outer.opcode];
    const items = Array.from({length: count}, (_, i) => outer.inputs[`${prefix}${i + 1}`] ?? emptyInput(''));
    const shadowAt = (depth: number): string | null => {
      const shadow = obscuredHeadShadows[depth];
      return shadow && blocks[shadow] ? shadow : null;
    };
    blocks[id] = {...outer, inputs: {}};
    let head = items[0];
    for (let k = 2; k <= count; k++) {
      const isOuter = k === count;
      const block: BlockRecord = isOuter
        ? blocks[id]
        : {
            id: unusedId(id, String(k), blocks),
            opcode: outer.opcode,
            next: null,
            parent: null,
            shadow: false,
            topLevel: false,
            fields: {},
            inputs: {}
          };
      blocks[block.id] = block;
      adopt(block, `${prefix}1`, head);
      adopt(block, `${prefix}2`, items[k - 1]);
      head = {name: '', block: block.id, shadow: shadowAt(count - k - 1)};
    }
  }
  return blocks;
}

/** The same project gives the same file every time, so the ids of new blocks follow from those of old ones. */
export function unusedId(id: string, addition: string, blocks: BlockMap): string {
  let candidate = `${id}:${addition}`;
  while (Object.hasOwn(blocks, candidate)) candidate += ':';
  return candidate;
}

/** The way back: chains of one operator become one block, as long as it has room and no comment stands in between. */
export function mergeVariadicOperators(blocks: BlockMap): void {
  const headOf = (block: BlockRecord): BlockRecord | null => {
    const head = blocks[block.inputs[`${VARIADIC_PREFIXES[block.opcode]}1`]?.block ?? ''];
    return head?.opcode === block.opcode && !head.shadow && !head.comment && !head.next ? head : null;
  };
  const operators = Object.values(blocks).filter(isVariadic);
  const inner = new Set(operators.map(headOf).filter(head => head !== null));
  // A chain that is too long is cut, and what is left below the cut is a chain of its own.
  const outermost = operators.filter(block => !inner.has(block));
  for (const block of outermost) {
    const prefix = VARIADIC_PREFIXES[block.opcode];
    const shadows: Array<string | null> = [];
    for (;;) {
      const head = headOf(block);
      if (!head) break;
      const [own, added] = [variadicItemCount(block), variadicItemCount(head)];
      if (own + added - 1 > MOST_OPERANDS) {
        outermost.push(head);
        break;
      }
      const covered = block.inputs[`${prefix}1`];
      const items = [
        ...Array.from({length: added}, (_, i) => head.inputs[`${prefix}${i + 1}`]),
        ...Array.from({length: own - 1}, (_, i) => block.inputs[`${prefix}${i + 2}`])
      ];
      block.inputs = {};
      items.forEach((item, i) => {
        const name = `${prefix}${i + 1}`;
        block.inputs[name] = {...(item ?? emptyInput(name)), name};
        for (const id of [item?.block, item?.shadow]) if (id && blocks[id]) blocks[id].parent = block.id;
      });
      shadows.push(covered.shadow === covered.block ? null : covered.shadow);
      block.mutation = {tagName: 'mutation', children: [], itemcount: String(items.length)};
      delete blocks[head.id];
    }
    if (shadows.length) block.obscuredHeadShadows = shadows;
  }
}
