/*
 * Draws a procedure signature as an editable block and keeps its mutation in step with it. Each
 * part is one input: a label is a dummy input with a text field, an argument is a value input that
 * is named by the argument's id and holds a shadow block with the text. domToMutation builds the
 * inputs from a mutation and onChangeFn reads them back, so the order of inputList is the order of
 * the signature. Adding, removing and moving parts change the inputs first and then go through
 * announce_, which updates the mutation and fires a change event.
 */
import * as Blockly from 'blockly/core';
import {NamedPoint} from '../../../common/named-point';
import {RemovableText} from '../fields/removable-text';
import {attribute, escapeLabel, newMutation, partsOf, readSignature} from './signature';

type Block = Blockly.BlockSvg;

/** A signature that is being written: every label and every argument's name is a text field. */
export interface DeclarationBlock extends Block {
  addStringNumberExternal(): void;
  addBooleanExternal(): void;
  addLabelExternal(): void;
  getWarp(): boolean;
  setWarp(warp: boolean): void;
  getGlobal(): boolean;
  setGlobal(global: boolean): void;
  getCustomColor(): string | null;
  setCustomColor(colour: string | null): void;
  /** Reads the fields into the procedure code. */
  onChangeFn(): void;
  getProcCode(): string;
  focusLastEditor_(): void;
  /** Opens the text of a label or an argument. */
  editPart_(index: number): void;
  /** Takes a label or an argument away; the last part of a signature stays. */
  removeFieldCallback(field: Blockly.Field): void;
  /** The label or argument that the field writes, among all. */
  partOf(field: Blockly.Field): number;
  /** Puts a label or an argument to another place; its text is still being written. */
  movePart(from: number, to: number): void;
}

/** Where a new label or argument goes: behind the others. */
export const newPartPlace = new NamedPoint((declaration: DeclarationBlock): number => declaration.inputList.length);

const declaration = {
  mutation: null as Element | null,

  init(this: Block) {
    // Each block needs an element of its own, since the setters and onChangeFn write into it.
    this.mutation = startMutation();
    this.jsonInit({type: 'procedures_declaration', inputsInline: true, category: 'more', extensions: ['colours_more']});
    this.setOutputShape(3);
    this.setOutput(true, null);
    this.setInputsInline(true);
  },

  // Rebuilds the parts from a saved signature. An argument that has no id or name in the lists
  // gets a fresh id or the default name from addArgument_, and a type other than b counts as s.
  domToMutation(this: Declaration, mutation: Element) {
    this.mutation = mutation.cloneNode(true) as Element;
    for (const input of this.inputList) input.dispose();
    this.inputList = [];
    const {code, ids, names} = readSignature(mutation);
    for (const part of partsOf(code)) {
      if (part.kind === 'label') this.addLabel_(part.text);
      else this.addArgument_(part.type === 'b' ? 'b' : 's', ids[part.index], names[part.index]);
    }
    this.paint_();
  },

  // Reads the fields first, so that text typed since the last announce_ is saved too, and hands
  // out a copy that the caller may change.
  mutationToDom(this: Declaration) {
    this.onChangeFn();
    return this.mutation!.cloneNode(true) as Element;
  },

  getProcCode(this: Declaration) {
    return attribute(this.mutation!, 'proccode') ?? '';
  },

  // Overwrites four attributes only; warp, global and customcolor stay as they are. A label "jump"
  // before a boolean named "high" gives the code "jump %b", one id, the name "high" and the
  // default "false". A value input with no block inside is left out of code, ids and names alike,
  // which keeps them aligned.
  onChangeFn(this: Declaration) {
    const texts: string[] = [];
    const ids: string[] = [];
    const names: string[] = [];
    const old = readSignature(this.mutation!);
    for (const input of this.inputList) {
      const inside = input.connection?.targetBlock();
      if (!input.connection) {
        texts.push(
          escapeLabel(
            input.fieldRow
              .map(field => field.getText())
              .join(' ')
              .trim()
          )
        );
      } else if (inside) {
        texts.push(inside.type.endsWith('boolean') ? '%b' : '%s');
        ids.push(input.name);
        names.push(inside.getFieldValue('TEXT'));
      }
    }
    // Both kinds and ids hold arguments alone, in input order, so they share an index. This relies
    // on escapeLabel never leaving a label that reads exactly %s or %b. Old defaults are looked up
    // by id, so they follow an argument that moved.
    const kinds = texts.filter(text => /^%[sb]$/.test(text));
    const defaults = ids.map((id, i) => old.defaults[old.ids.indexOf(id)] ?? (kinds[i] === '%b' ? 'false' : ''));
    const changes = {
      proccode: texts.join(' ').trim(),
      argumentids: JSON.stringify(ids),
      argumentnames: JSON.stringify(names),
      argumentdefaults: JSON.stringify(defaults)
    };
    for (const [name, value] of Object.entries(changes)) this.mutation!.setAttribute(name, value);
  },

  addLabelExternal(this: Declaration) {
    this.add_(() => this.addLabel_(Blockly.Msg.PROCEDURE_DEFAULT_LABEL));
  },
  addStringNumberExternal(this: Declaration) {
    this.add_(() => this.addArgument_('s'));
  },
  addBooleanExternal(this: Declaration) {
    this.add_(() => this.addArgument_('b'));
  },

  getWarp(this: Declaration) {
    return attribute(this.mutation!, 'warp') === 'true';
  },
  setWarp(this: Declaration, warp: boolean) {
    this.mutation!.setAttribute('warp', String(warp));
  },
  getGlobal(this: Declaration) {
    return attribute(this.mutation!, 'global') === 'true';
  },
  // False is stored as a missing attribute, which getGlobal reads as false again.
  setGlobal(this: Declaration, global: boolean) {
    if (global) this.mutation!.setAttribute('global', 'true');
    else this.mutation!.removeAttribute('global');
  },
  getCustomColor(this: Declaration) {
    return attribute(this.mutation!, 'customcolor');
  },
  setCustomColor(this: Declaration, colour: string | null) {
    if (colour) this.mutation!.setAttribute('customcolor', colour);
    else this.mutation!.removeAttribute('customcolor');
    this.paint_();
  },

  focusLastEditor_(this: Declaration) {
    this.editPart_(this.inputList.length - 1);
  },

  // An argument's text sits in the block inside the input, a label's in the input's own row. An
  // index without an input, such as -1 for an empty signature, opens nothing.
  editPart_(this: Declaration, index: number) {
    const input = this.inputList[index];
    const holder = input?.connection?.targetBlock() ?? null;
    (holder?.getField('TEXT') ?? input?.fieldRow[0])?.showEditor();
  },

  // A field that belongs to no part gives -1 from partOf, finds no input and changes nothing. The
  // open text editor is closed before its field is disposed.
  removeFieldCallback(this: Declaration, field: Blockly.Field) {
    if (this.inputList.length < 2) return;
    const input = this.inputList[this.partOf(field)];
    if (!input) return;
    Blockly.WidgetDiv.hide();
    input.connection?.targetBlock()?.dispose(false);
    this.removeInput(input.name);
    this.announce_();
  },

  partOf(this: Declaration, field: Blockly.Field) {
    return this.inputList.findIndex(
      one => one.fieldRow.includes(field) || one.connection?.targetBlock() === field.getSourceBlock()
    );
  },

  // The inner splice runs first, so the target counts in the list without the moved part: from 0
  // to 2 turns A, B, C into B, C, A.
  movePart(this: Declaration, from: number, to: number) {
    this.inputList.splice(to, 0, ...this.inputList.splice(from, 1));
    this.announce_();
  },

  // The place is asked for before the list grows. The helpers append at the end, so the new part
  // is then taken from there and inserted at its place. Its editor opens only after the queued
  // render has drawn the field.
  add_(this: Declaration, add: () => void) {
    const place = newPartPlace.run(this);
    Blockly.WidgetDiv.hide();
    add();
    this.inputList.splice(place, 0, this.inputList.pop()!);
    this.announce_();
    Blockly.renderManagement.finishQueuedRenders().then(() => this.editPart_(place));
  },

  addLabel_(this: Declaration, text: string) {
    const input = this.appendDummyInput(Blockly.utils.idGenerator.genUid());
    input.appendField(new RemovableText(text));
    // On a block that is already drawn, nobody else initializes the new field.
    if (this.initialized) input.init();
  },

  // The id becomes the input's name, from which onChangeFn reads it back.
  addArgument_(this: Declaration, type: 's' | 'b', id = Blockly.utils.idGenerator.genUid(), name?: string) {
    const input = this.appendValueInput(id);
    if (type === 'b') input.setCheck('Boolean');
    const editor = this.workspace.newBlock(type === 'b' ? 'argument_editor_boolean' : 'argument_editor_string_number');
    editor.setShadow(true);
    const {PROCEDURE_DEFAULT_BOOLEAN, PROCEDURE_DEFAULT_VALUE} = Blockly.Msg;
    editor.setFieldValue(name ?? (type === 'b' ? PROCEDURE_DEFAULT_BOOLEAN : PROCEDURE_DEFAULT_VALUE), 'TEXT');
    editor.initSvg();
    editor.queueRender();
    editor.outputConnection!.connect(input.connection!);
  },

  /** Tells the dialog that the signature changed. */
  announce_(this: Declaration) {
    const before = this.getProcCode();
    this.onChangeFn();
    this.queueRender();
    // The added space keeps the two values apart when the code stays the same, as when two %s
    // arguments swap places; Blockly drops a change event whose old and new values are equal.
    Blockly.Events.fire(new (Blockly.Events.get('change'))(this, 'mutation', null, before, `${this.getProcCode()} `));
  },

  // Anything but a # with six hex digits, a short #abc included, falls back to the category's
  // style. The blocks inside are coloured again along with this one.
  paint_(this: Declaration) {
    const colour = this.getCustomColor();
    this.setStyle(colour && /^#[0-9a-f]{6}$/i.test(colour) ? colour : 'more');
    for (const child of this.getDescendants(false)) child.applyColour();
  }
};

type Declaration = DeclarationBlock & {
  add_(add: () => void): void;
  addLabel_(text: string): void;
  addArgument_(type: 's' | 'b', id?: string, name?: string): void;
  announce_(): void;
  paint_(): void;
};

/**
 * The field has to be called TEXT, by which onChangeFn and editPart_ find it, and onChangeFn tells
 * a boolean by the end of the type's name.
 */
const editor = (type: string, output: string): object => ({
  init(this: Block) {
    this.jsonInit({
      type,
      message0: '%1',
      args0: [{type: 'field_input_removable', name: 'TEXT', text: ''}],
      extensions: ['colours_textfield', output]
    });
  }
});

export function defineDeclaration(): void {
  Object.assign(Blockly.Blocks, {
    procedures_declaration: declaration,
    argument_editor_string_number: editor('argument_editor_string_number', 'output_string'),
    argument_editor_boolean: editor('argument_editor_boolean', 'output_boolean')
  });
}

/** The signature with which the making of a block begins. */
export function startMutation(): Element {
  return newMutation({
    proccode: Blockly.Msg.PROCEDURE_DEFAULT_NAME,
    argumentids: '[]',
    argumentnames: '[]',
    argumentdefaults: '[]',
    warp: 'false'
  });
}
