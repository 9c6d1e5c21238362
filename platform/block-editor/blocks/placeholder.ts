import * as Blockly from 'blockly/core';

type Block = Blockly.BlockSvg;

/** What a block of an unknown type shows: enough to keep it, move it and save it as it was. */
interface Shape {
  kind: 'stack' | 'value';
  inputs: string[];
  branches: string[];
  fields: Array<[name: string, id: string | null, type: string | null]>;
}

/**
 * Stands for blocks of an extension that is missing. Its inputs and fields are those that the stored block has. Once
 * the extension defines the type, the real block takes its place at the next loading.
 */
const definition = {
  shape: null as Shape | null,
  mutation: null as Element | null,

  init(this: Block) {
    this.jsonInit({type: this.type, message0: this.type.replaceAll('%', '%%'), colour: '#808080', inputsInline: true});
  },
  saveExtraState(this: Unknown) {
    return {shape: this.shape, mutation: this.mutation?.outerHTML};
  },
  loadExtraState(this: Unknown, state: {shape: Shape; mutation?: string}) {
    if (state.mutation) this.mutation = Blockly.utils.xml.textToDom(state.mutation);
    this.takeShape(state.shape);
  },
  mutationToDom(this: Unknown) {
    return this.mutation?.cloneNode(true) ?? null;
  },
  domToMutation(this: Unknown, mutation: Element) {
    this.mutation = mutation.cloneNode(true) as Element;
  },

  takeShape(this: Unknown, shape: Shape) {
    this.shape = shape;
    for (const [name, id, type] of shape.fields) {
      const field = type === null && !id ? new Blockly.FieldLabelSerializable('') : new StoredReference();
      this.appendDummyInput().appendField(field, name);
    }
    for (const name of shape.inputs) this.appendValueInput(name);
    for (const name of shape.branches) this.appendStatementInput(name);
    if (shape.kind === 'value') {
      this.setOutputShape(2);
      this.setOutput(true, null);
    } else {
      this.setPreviousStatement(true);
      this.setNextStatement(true);
    }
  }
};

interface Unknown extends Block {
  shape: Shape | null;
  takeShape(shape: Shape): void;
}

/** A reference to a variable of which only the stored form is known. */
class StoredReference extends Blockly.FieldLabelSerializable {
  private id = '';
  private type: string | null = null;

  override fromXml(element: Element): void {
    this.id = element.id;
    this.type = element.getAttribute('variabletype');
    super.fromXml(element);
  }

  override toXml(element: Element): Element {
    if (this.id) element.id = this.id;
    if (this.type !== null) element.setAttribute('variabletype', this.type);
    return super.toXml(element);
  }

  override saveState(): any {
    return {id: this.id, type: this.type, text: this.getValue()};
  }
  override loadState(state: any): void {
    this.id = state.id;
    this.type = state.type;
    this.setValue(state.text);
  }
}

function shapeOf(element: Element): Shape {
  const children = [...element.children];
  const holders = children.filter(({tagName}) => /^(value|statement)$/i.test(tagName));
  const isBranch = ({tagName, attributes}: Element): boolean =>
    tagName.toLowerCase() === 'statement' || /^SUBSTACK\d*$/.test(attributes.getNamedItem('name')?.value ?? '');
  const names = (elements: Element[]): string[] => elements.map(one => one.getAttribute('name') ?? '');
  const holder = element.parentElement;
  const inValue = holder?.tagName.toLowerCase() === 'value' && !isBranch(holder);
  return {
    kind: element.tagName.toLowerCase() === 'shadow' || inValue ? 'value' : 'stack',
    inputs: names(holders.filter(one => !isBranch(one))),
    branches: names(holders.filter(isBranch)),
    fields: children
      .filter(({tagName}) => tagName.toLowerCase() === 'field')
      .map(field => [field.getAttribute('name') ?? '', field.getAttribute('id'), field.getAttribute('variabletype')])
  };
}

/** Whether the type can be made from its name alone. */
export function hasDefinition(type: string): boolean {
  return Object.hasOwn(Blockly.Blocks, type) && Blockly.Blocks[type] !== definition;
}

export function makePlaceholder(element: Element, workspace: Blockly.WorkspaceSvg, id?: string): Block {
  const type = element.getAttribute('type') ?? '';
  // The type stays known, since undo makes blocks anew by it; a real definition replaces this one.
  Blockly.Blocks[type] = definition;
  const block = workspace.newBlock(type, id) as Unknown;
  block.takeShape(shapeOf(element));
  return block;
}
