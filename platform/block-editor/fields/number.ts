import * as Blockly from 'blockly/core';
import {withUsualSigns} from '../../../common/full-width';
import {element, openPanel} from './panel';

/** Characters that a number of each kind may be typed with. */
const allowed: Record<string, RegExp> = {
  math_whole_number: /[\d]/,
  math_integer: /[\d-]/,
  math_positive_number: /[\d.eE]/
};
const anyNumber = /[\d.eE+-]/;

/** A typed number. The value stays the text that was typed or stored: "010", "1e3" and the empty text are all kept. */
export class FieldNumber extends Blockly.FieldTextInput {
  /** Set before the editor opens: a pad of keys is shown beside it. */
  useTouchInteraction_ = false;
  protected characters = anyNumber;
  /** What an input method is writing. */
  private composed = '';

  static override fromJson(json: any): FieldNumber {
    const field = new this(String(json.value ?? json.text ?? ''));
    field.characters = allowed[json.kind] ?? anyNumber;
    return field;
  }

  protected override showEditor_(event?: Event, quiet = false, manageFocus = true): void {
    const touched = this.useTouchInteraction_ || (event as PointerEvent)?.pointerType === 'touch';
    super.showEditor_(event, quiet || touched, manageFocus);
    if (!touched) return;
    // The first key replaces the old number.
    this.htmlInput_?.select();
    this.showPad();
  }

  protected showPad(): void {
    openPanel(this, this.makePad(), undefined, true);
  }

  protected override bindInputEvents_(input: HTMLElement): void {
    super.bindInputEvents_(input);
    input.addEventListener('beforeinput', event => {
      const {data, dataTransfer, isComposing} = event as InputEvent;
      const typed = data ?? dataTransfer?.getData('text/plain');
      // What is being composed cannot be stopped.
      if (!typed || isComposing) return;
      const text = withUsualSigns(typed);
      const isAllowed = [...text].every(character => this.characters.test(character));
      if (isAllowed && text === typed) return;
      event.preventDefault();
      if (isAllowed) this.insert(text);
    });
    input.addEventListener('compositionupdate', ({data}) => {
      this.composed = data;
    });
    input.addEventListener('compositionend', ({data}) => {
      this.composed = data;
      this.takeComposed();
    });
  }

  /** Leaves of what an input method has written what a number may have. */
  private takeComposed(): void {
    const {composed} = this;
    this.composed = '';
    const text = [...withUsualSigns(composed)].filter(character => this.characters.test(character)).join('');
    if (text === composed) return;
    const {value, selectionEnd} = this.htmlInput_!;
    const end = selectionEnd ?? value.length;
    this.insert(text, end - composed.length, end);
  }

  /** A press elsewhere closes the editor before the input method has ended. */
  protected override widgetDispose_(): void {
    this.takeComposed();
    super.widgetDispose_();
  }

  private makePad(): HTMLElement {
    const keys = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '.', '0', '-'];
    return element(
      'div',
      {className: 'blocklyNumPad'},
      ...keys.map(key =>
        element('button', {
          type: 'button',
          textContent: key,
          hidden: false,
          disabled: !this.characters.test(key),
          onpointerdown: (event: Event) => {
            event.preventDefault();
            this.type(key);
          }
        })
      ),
      element('button', {
        type: 'button',
        className: 'blocklyNumPadErase',
        textContent: '⌫',
        'aria-label': 'Backspace',
        onpointerdown: (event: Event) => {
          event.preventDefault();
          this.type(null);
        }
      })
    );
  }

  /** Puts a character into the text editor, or takes the last one away. */
  private type(key: string | null): void {
    const {selectionStart, selectionEnd, value} = this.htmlInput_!;
    const isSelected = selectionStart !== selectionEnd;
    if (key !== null || isSelected) this.insert(key ?? '');
    else this.insert('', Math.max(0, (selectionStart ?? value.length) - 1));
  }

  /** In place of what is selected, or of another part of the text. */
  private insert(text: string, from?: number, to?: number): void {
    const {selectionStart, selectionEnd, value} = this.htmlInput_!;
    const start = from ?? selectionStart ?? value.length;
    this.enter(value.slice(0, start) + text + value.slice(to ?? selectionEnd ?? value.length), start + text.length);
  }

  /** As if the text was typed: the block shows it, and Escape takes it back. */
  protected enter(text: string, caret = text.length): void {
    const input = this.htmlInput_;
    if (!input) return;
    input.value = text;
    input.setSelectionRange(caret, caret);
    input.dispatchEvent(new InputEvent('input', {bubbles: true}));
  }
}

Blockly.registry.register('field', 'field_number', FieldNumber as any, true);
