import * as Blockly from 'blockly/core';
import type {DeclarationBlock} from '../blocks/declaration';
import {element} from './panel';

/**
 * Text in the signature that a dialog edits. While it is being written, a button above it takes it away. Tab leads to
 * that button, on to the next text, and from the last one out of the signature.
 */
export class RemovableText extends Blockly.FieldTextInput {
  private until = new AbortController();

  static override fromJson(json: any): RemovableText {
    return new RemovableText(json.text ?? '');
  }

  /** A label stands on its block; an argument's name fills one of its own. */
  override isFullBlockField(): boolean {
    return !!this.getSourceBlock()?.isShadow();
  }

  private get declaration(): DeclarationBlock {
    return this.getSourceBlock()!.getRootBlock() as DeclarationBlock;
  }

  protected override widgetCreate_(): HTMLInputElement | HTMLTextAreaElement {
    const input = super.widgetCreate_();
    const {declaration} = this;
    const {Msg} = Blockly;
    const isArgument = this.isFullBlockField();
    const isBoolean = !!this.getSourceBlock()!.outputConnection?.getCheck()?.includes('Boolean');
    input.classList.toggle('blocklyBooleanInput', isBoolean);
    const kind = isBoolean ? Msg.PROCEDURE_DEFAULT_BOOLEAN : Msg.PROCEDURE_DEFAULT_VALUE;
    input.ariaLabel = isArgument ? Msg.PROCEDURE_INPUT.replace('%1', kind) : Msg.PROCEDURE_LABEL;
    const box = Blockly.WidgetDiv.getDiv()!;
    this.until = new AbortController();
    box.addEventListener('keydown', event => this.pressKey(event, input), {capture: true, signal: this.until.signal});
    if (declaration.inputList.length > 1) {
      box.append(
        element('button', {
          type: 'button',
          className: 'blocklyTextRemoveIcon',
          'aria-label': Msg.PROCEDURE_REMOVE_PART,
          // The text keeps the focus.
          onpointerdown: (event: Event) => event.preventDefault(),
          onclick: ({detail}: MouseEvent) => {
            const part = declaration.partOf(this);
            declaration.removeFieldCallback(this);
            const isByKey = detail === 0;
            if (isByKey) declaration.editPart_(Math.min(part, declaration.inputList.length - 1));
          }
        })
      );
    }
    return input;
  }

  protected override widgetDispose_(): void {
    this.until.abort();
    super.widgetDispose_();
  }

  private pressKey(event: KeyboardEvent, input: HTMLElement): void {
    // From a button it leads back to the text, which hears the next one.
    if (event.key === 'Escape' && event.target !== input) input.focus();
    if (event.key !== 'Tab') return;
    event.stopPropagation();
    const by = event.shiftKey ? -1 : 1;
    const stops = [input, ...Blockly.WidgetDiv.getDiv()!.querySelectorAll<HTMLElement>('button:enabled')];
    const next = stops[stops.indexOf(event.target as HTMLElement) + by];
    const part = this.declaration.partOf(this) + by;
    if (next) next.focus();
    else if (this.declaration.inputList[part]) this.declaration.editPart_(part);
    else {
      Blockly.WidgetDiv.hide();
      // From there the browser itself goes on.
      return (this.getSourceBlock() as Blockly.BlockSvg).workspace.getInjectionDiv().focus();
    }
    event.preventDefault();
  }
}

Blockly.registry.register('field', 'field_input_removable', RemovableText as any, true);
