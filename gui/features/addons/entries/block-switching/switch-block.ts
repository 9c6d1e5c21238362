import {blockXml, coreBlocks, type CodeBlock, type ScratchBlocks} from '../../../../../platform/block-editor';
import {inOneStep, replaceBlock} from '../../../../base/workspace/replace-block';

/** Menus among these hold choices; the others a text that was typed. */
const TYPED = /^(text|math_\w+)$/;

/** Puts a block of another kind in place of this one, with all that fits into it. One undo takes it back. */
export function switchBlock(library: ScratchBlocks, block: CodeBlock, opcode: string): void {
  const {Xml} = library;
  inOneStep(library, () => {
    const old = Xml.blockToDomWithXY(block);
    const made = newXml(library, opcode) ?? (old.cloneNode(true) as Element);
    made.setAttribute('type', opcode);
    for (const name of ['id', 'x', 'y']) {
      const value = old.getAttribute(name);
      if (value !== null) made.setAttribute(name, value);
    }
    const rest = core(opcode) ? fill(made, old) : [];
    const {workspace} = block;
    const replacement = replaceBlock(library, block, made);
    // What has no place any more lies beside the script.
    const {x, y} = replacement.getRelativeToSurfaceXY();
    for (const [i, script] of rest.entries()) {
      script.setAttribute('x', String(x + replacement.width + 40));
      script.setAttribute('y', String(y + i * 80));
      Xml.domToBlock(script, workspace);
    }
  });
}

const core = (opcode: string) => coreBlocks.find(one => one.opcode === opcode);

/** A new block with its usual inputs, in the language of the editor. */
function newXml({Xml, utils}: ScratchBlocks, opcode: string): Element | null {
  const definition = core(opcode);
  if (!definition) return null;
  const made = Xml.textToDom(blockXml(definition));
  for (const field of made.querySelectorAll('field')) {
    field.textContent = utils.parsing.replaceMessageReferences(field.textContent ?? '');
  }
  return made;
}

const childrenOf = (element: Element, ...tags: string[]): Element[] =>
  [...element.children].filter(({tagName}) => tags.includes(tagName.toLowerCase()));

/** Moves what the old block holds into the new one: by name, and else in order. Answers the blocks that are left over. */
function fill(made: Element, old: Element): Element[] {
  const {parts, branches = 0, shape} = core(made.getAttribute('type')!)!;
  const inputs = parts.flatMap(part => (part.kind === 'value' ? part.input : []));
  const fields = parts.flatMap(part => (part.kind === 'field' ? part.field : []));
  // An operator says in it how many inputs it has.
  const mutations = childrenOf(old, 'mutation');
  made.append(...childrenOf(old, 'comment'), ...mutations);

  const oldFields = childrenOf(old, 'field');
  for (const [i, name] of fields.entries()) {
    const field = oldFields.find(one => one.getAttribute('name') === name) ?? oldFields[i];
    if (!field) continue;
    const copy = field.cloneNode(true) as Element;
    copy.setAttribute('name', name);
    made.append(copy);
  }

  const values = childrenOf(old, 'value', 'statement');
  const free = new Set(inputs);
  const take = (name: string): boolean => free.delete(name);
  const left: Element[] = [];
  const later = values.filter(value => {
    const name = value.getAttribute('name')!;
    const branch = /^SUBSTACK(\d?)$/.exec(name);
    if (branch && Number(branch[1] || 1) <= branches) made.append(value);
    else if (take(name)) put(made, name, value);
    else if (mutations.length && !branch) made.append(value);
    else return true;
    return false;
  });
  for (const value of later) {
    const [next] = free;
    const isBranch = value.getAttribute('name')!.startsWith('SUBSTACK');
    if (next && !isBranch && take(next)) put(made, next, value);
    else left.push(...childrenOf(value, 'block'));
  }
  const [below] = childrenOf(old, 'next');
  if (below && shape !== 'end') made.append(below);
  else if (below) left.push(...childrenOf(below, 'block'));
  return left;
}

/** Into an input of the new block, which keeps the kind of its own field. */
function put(made: Element, name: string, value: Element): void {
  let own = childrenOf(made, 'value').find(one => one.getAttribute('name') === name);
  if (!own) {
    own = made.ownerDocument.createElementNS(made.namespaceURI, 'value');
    own.setAttribute('name', name);
    made.append(own);
  }
  const [from, to] = [value, own].map(one => childrenOf(one, 'shadow')[0]);
  const [oldType, newType] = [from, to].map(shadow => shadow?.getAttribute('type') ?? '');
  const isAlike = TYPED.test(oldType) === TYPED.test(newType);
  const [field, typed] = [to, from].map(shadow => shadow?.querySelector('field'));
  if (isAlike && field && typed) {
    const copy = typed.cloneNode(true) as Element;
    copy.setAttribute('name', field.getAttribute('name')!);
    field.replaceWith(copy);
  }
  own.append(...childrenOf(value, 'block'));
}
