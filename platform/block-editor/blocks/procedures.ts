/*
 * Defines the blocks behind custom blocks: the hat, the prototype inside it, the call and the two
 * argument reporters. Prototype and call get their content from a mutation: domToMutation keeps a
 * copy of it, reads the signature and lets buildInputs turn that into labels and inputs. The two
 * differ in their look, which decides what a new input holds. When a signature changes, inputs are
 * matched by argument id, so that what they hold survives renaming and reordering.
 */
import * as Blockly from 'blockly/core';
import {menuSource} from '../menus';
import {ownStyle} from '../styles';
import {addShadow, empty, reportNew, unrecorded, type ShadowValue} from './mutation';
import {attribute, partsOf, readSignature, type Signature, type SignaturePart} from './signature';

type Block = Blockly.BlockSvg;
/** A block that the page brings itself; the project has no definition of it. */
interface AddonBlock {
  displayName?: string;
}
type ArgumentPart = Extract<SignaturePart, {kind: 'argument'}>;

/** What a block shows in the inputs of its signature. */
interface SignatureLook {
  /** Opcode and field of the block in an argument's input; none leaves the input empty. */
  shadow(part: ArgumentPart, signature: Signature): ShadowValue | null;
  label(text: string): Blockly.Field;
}

const plainLabel = (text: string): Blockly.Field => new Blockly.FieldLabel(text);

/**
 * A boolean input stays empty. For a number an empty default becomes "1", while for text an empty
 * default is kept and just a missing one is replaced.
 */
const callLook: SignatureLook = {
  label: plainLabel,
  shadow: ({type, index}, {defaults}) =>
    type === 'b'
      ? null
      : type === 'n'
        ? {type: 'math_number', field: 'NUM', value: defaults[index] || '1'}
        : {type: 'text', field: 'TEXT', value: defaults[index] ?? ''}
};

/**
 * Each argument's input holds a reporter with the argument's name; this is what a user sees and
 * drags out of the hat.
 */
const prototypeLook: SignatureLook = {
  label: plainLabel,
  shadow: ({type, index}, {names}) => ({
    type: type === 'b' ? 'argument_reporter_boolean' : 'argument_reporter_string_number',
    field: 'VALUE',
    value: names[index] ?? ''
  })
};

/**
 * Gives a block the labels and inputs of its signature. Inputs whose argument is still there stay with all they hold;
 * blocks in the others go free. `fill` puts the usual block into new inputs.
 */
function buildInputs(block: Block, signature: Signature, look: SignatureLook, fill: boolean): void {
  const parts = partsOf(signature.code);
  const kept = new Map<string, Blockly.Input>();
  const wanted = new Map(
    parts.flatMap(part => (part.kind === 'argument' ? [[signature.ids[part.index] ?? '', part.type] as const] : []))
  );
  for (const input of block.inputList) {
    const isBoolean = !!input.connection?.getCheck()?.includes('Boolean');
    const type = input.connection ? wanted.get(input.name) : undefined;
    // An input stays if its id is still in the signature and it is boolean exactly when the
    // argument is. Changing %s to %n therefore keeps the input, and changing %s to %b drops it.
    // Labels have no connection, so they are dropped and made anew.
    if (type && (type === 'b') === isBoolean) kept.set(input.name, input);
    else drop(input);
  }
  // The list is filled again in the order of the signature. Kept inputs go back in with their
  // blocks still connected, so a moved argument takes its content along.
  block.inputList = [];
  const made: Block[] = [];
  for (const part of parts) {
    if (part.kind === 'label') {
      block.appendDummyInput().appendField(look.label(part.text));
      continue;
    }
    const name = signature.ids[part.index] ?? `argument${part.index}`;
    const old = kept.get(name);
    const shadow = look.shadow(part, signature);
    if (old) {
      block.inputList.push(old);
      const inside = old.connection!.targetBlock();
      // The prototype's look is the one that uses the field VALUE. A renamed argument thus changes
      // the reporter in its input, while values that a user has put into a call stay.
      if (shadow?.field === 'VALUE' && inside?.getField('VALUE')) {
        unrecorded(() => inside.setFieldValue(shadow.value, 'VALUE'));
      }
      continue;
    }
    const input = block.appendValueInput(name);
    if (part.type === 'b') input.setCheck('Boolean');
    if (fill && shadow) made.push(addShadow(input, shadow));
  }
  // A block that is still being built is not ready for this; its inputs are initialized together
  // with it later.
  if (block.initialized) {
    for (const input of block.inputList) input.init();
    if (fill) reportNew(made);
    block.queueRender();
  }
}

/**
 * The input is emptied first, so that disposing of it does not take the block inside along.
 */
function drop(input: Blockly.Input): void {
  empty(input);
  input.dispose();
}

/** A mutation that a block keeps whole: attributes nobody here knows come out again as they went in. */
function keepMutation(block: Block, mutation: Element): void {
  block.mutation = mutation.cloneNode(true) as Element;
  const colour = attribute(mutation, 'customcolor');
  if (colour && /^#[0-9a-f]{6}$/i.test(colour)) {
    // The share is the part of black in the mix: "#c86432" gives "#b45a2d" for 0.1 and "#a05028"
    // for 0.2.
    const darker = (share: number): string => Blockly.utils.colour.blend('#000000', colour, share)!;
    // Setting a style also sets the hat from that style, so the block's own hat is put back
    // afterwards.
    const {hat} = block;
    block.setStyle(ownStyle(colour, darker(0.1), darker(0.2)));
    block.hat = hat;
  } else if (block.getStyleName().startsWith('own_')) {
    // Without a usable colour, a style left from an earlier mutation must go; other styles stay
    // untouched.
    block.setStyle('more');
  }
}

const withCode = {
  mutation: null as Element | null,
  mutationToDom(this: Block) {
    return this.mutation?.cloneNode(true) ?? null;
  },
  getProcCode(this: Block): string {
    return this.mutation ? (attribute(this.mutation, 'proccode') ?? '') : '';
  }
};

/** "1" is a reporter, "2" a boolean one; nothing is a stacked block. */
function returnKind(mutation: Element): string {
  const value = attribute(mutation, 'return');
  return value && value !== '0' && value !== 'false' ? value : '';
}

/**
 * Makes the connections fit the return kind. Blockly refuses an output on a block with a previous
 * connection and the reverse, and it refuses to remove a connection that is in use. Hence the
 * order: unplug, remove the old connections, then add the new ones. A stacked call that stays
 * stacked reaches neither branch and keeps its place in the script.
 */
function shapeCall(block: Block, mutation: Element): void {
  const kind = returnKind(mutation);
  const isReporter = !!block.outputConnection;
  if (kind) {
    if (!isReporter && block.previousConnection) {
      // Healing joins the blocks above and below, so the script closes over the gap when the call
      // leaves it.
      block.unplug(true);
      block.getNextBlock()?.unplug();
      block.setPreviousStatement(false);
      block.setNextStatement(false);
    }
    block.setOutputShape(kind === '2' ? 1 : 2);
    block.setOutput(true, kind === '2' ? 'Boolean' : 'String');
  } else if (isReporter || !block.previousConnection) {
    if (isReporter) {
      block.unplug();
      block.setOutput(false);
    }
    block.setPreviousStatement(true);
    block.setNextStatement(true);
  }
}

/** In every language the project holds the same code, which is not for reading. */
export const findAddonBlock = (code: string): AddonBlock | null => menuSource()?.runtime?.getAddonBlock?.(code) ?? null;

/**
 * The name sits in a serializable label, so it is saved with the block although it cannot be typed
 * over there.
 */
const reporter = (type: string, check: string): object => ({
  init(this: Block) {
    this.jsonInit({
      type,
      message0: '%1',
      args0: [{type: 'field_label_serializable', name: 'VALUE', text: ''}],
      category: 'more',
      extensions: ['colours_more', check === 'Boolean' ? 'output_boolean' : 'output_string']
    });
  }
});

export function defineProcedureBlocks(): void {
  Object.assign(Blockly.Blocks, {
    procedures_definition: {
      init(this: Block) {
        this.jsonInit({
          type: 'procedures_definition',
          message0: Blockly.Msg.PROCEDURES_DEFINITION,
          args0: [{type: 'input_value', name: 'custom_block', check: 'Signature'}],
          inputsInline: true,
          category: 'more',
          extensions: ['colours_more', 'shape_hat']
        });
        this.hat = 'bowler';
      }
    },
    procedures_prototype: {
      ...withCode,
      init(this: Block) {
        this.jsonInit({
          type: 'procedures_prototype',
          inputsInline: true,
          category: 'more',
          extensions: ['colours_more']
        });
        this.setOutputShape(3);
        // Nothing else fits where the signature stands.
        this.setOutput(true, 'Signature');
      },
      // A prototype that is already initialized is being edited and needs reporters in its new
      // inputs. One still being built gets them if its mutation asks for shadows.
      domToMutation(this: Block, mutation: Element) {
        keepMutation(this, mutation);
        buildInputs(
          this,
          readSignature(mutation),
          prototypeLook,
          this.initialized || attribute(mutation, 'generateshadows') === 'true'
        );
      }
    },
    procedures_call: {
      ...withCode,
      init(this: Block) {
        this.jsonInit({
          type: 'procedures_call',
          inputsInline: true,
          category: 'more',
          extensions: ['colours_more', 'shape_statement']
        });
      },
      domToMutation(this: Block, mutation: Element) {
        keepMutation(this, mutation);
        shapeCall(this, mutation);
        const generate = attribute(mutation, 'generateshadows') === 'true';
        // Only a palette block asks for shadows; the script's own block has them from then on.
        if (generate && !this.isInFlyout) this.mutation!.removeAttribute('generateshadows');
        // The signature comes from the mutation that was passed in, and generate was read before
        // the attribute was removed, so this run still fills the inputs.
        const signature = readSignature(mutation);
        const addonBlock = findAddonBlock(signature.code);
        if (addonBlock) this.setStyle('addons');
        // Changes just what is shown. The mutation keeps the real code, which getProcCode returns
        // and which is saved.
        if (addonBlock?.displayName) signature.code = addonBlock.displayName;
        buildInputs(this, signature, callLook, generate || this.initialized);
      }
    },
    argument_reporter_string_number: reporter('argument_reporter_string_number', 'String'),
    argument_reporter_boolean: reporter('argument_reporter_boolean', 'Boolean')
  });
}
