import * as Blockly from 'blockly/core';
import {element} from './panel';

/** Text in the signature that a dialog edits. While it is being written, a button above it takes it away. */
export class RemovableText extends Blockly.FieldTextInput {
  static override fromJson(json: any): RemovableText {
    return new RemovableText(json.text ?? '');
  }

  /** A label stands on its block; an argument's name fills one of its own. */
  override isFullBlockField(): boolean {
    return !!this.getSourceBlock()?.isShadow();
  }

  protected override widgetCreate_(): HTMLInputElement | HTMLTextAreaElement {
    const input = super.widgetCreate_();
    const block = this.getSourceBlock() as Blockly.BlockSvg;
    input.classList.toggle('blocklyBooleanInput', !!block.outputConnection?.getCheck()?.includes('Boolean'));
    const declaration = block.getRootBlock() as Blockly.BlockSvg & {removeFieldCallback?(field: Blockly.Field): void};
    if (declaration.removeFieldCallback && declaration.inputList.length > 1) {
      Blockly.WidgetDiv.getDiv()!.append(
        element('button', {
          type: 'button',
          className: 'blocklyTextRemoveIcon',
          'aria-label': Blockly.Msg.DELETE_BLOCK,
          onpointerdown: (event: Event) => {
            event.preventDefault();
            declaration.removeFieldCallback!(this);
          }
        })
      );
    }
    return input;
  }
}

Blockly.registry.register('field', 'field_input_removable', RemovableText as any, true);
