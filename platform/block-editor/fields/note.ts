/*
 * Adds a keyboard of one octave to the typed number editor. A pressed key goes through the
 * inherited enter, as if it had been typed, then sounds, and the panel is built anew so that the
 * mark moves to the chosen key. The octave on show is separate from the value: turning to another
 * one changes no note.
 */
import * as Blockly from 'blockly/core';
import {FieldNumber} from './number';
import {element, openPanel} from './panel';

const names = ['C', 'C#', 'D', 'D#', 'E', 'F', 'F#', 'G', 'G#', 'A', 'A#', 'B'];
const HIGHEST = 130;

/** A note as a number (60 is middle C), typed or played on a keyboard that can be moved by octaves. */
export class FieldNote extends FieldNumber {
  /** Lets a chosen note sound; given the number and the category of the block that holds the field. */
  static playNote_: ((note: number, category: string | null) => void) | null = null;
  private octave = 5;

  protected override showEditor_(event?: Event): void {
    // Comes first, since it opens the text input that the keys write into.
    super.showEditor_(event);
    // 60 opens octave 5 with the keys 60 to 72. Text that is no number counts as 0, and 200 is
    // held at 130, which opens octave 10.
    this.octave = Math.floor(clamp(Number(this.getText()) || 0) / 12);
    const panel = element('div', {className: 'blocklyNotePanel', dir: 'ltr'});
    this.fill(panel);
    openPanel(this, panel, undefined, true);
  }

  /**
   * A touch would otherwise open the number pad in the same floating box that the keyboard uses.
   */
  protected override showPad(): void {}

  private fill(panel: HTMLElement): void {
    const first = this.octave * 12;
    // Thirteen keys run from C to the next C, but the top octave ends early, with 120 to 130.
    const notes = Array.from({length: 13}, (_, i) => first + i).filter(note => note <= HIGHEST);
    panel.replaceChildren(
      this.turn(panel, -1, '‹', 'Lower'),
      element('div', {className: 'blocklyNoteKeys'}, ...notes.map(note => this.key(panel, note))),
      this.turn(panel, 1, '›', 'Higher')
    );
  }

  private turn(panel: HTMLElement, by: number, textContent: string, label: string): HTMLElement {
    const octave = this.octave + by;
    const onpointerdown = (event: Event): void => {
      event.preventDefault();
      this.octave = octave;
      this.fill(panel);
    };
    return element('button', {
      type: 'button',
      className: 'blocklyNoteTurn',
      'aria-label': label,
      textContent,
      disabled: octave < 0 || octave * 12 > HIGHEST,
      onpointerdown
    });
  }

  private key(panel: HTMLElement, note: number): HTMLElement {
    const name = names[note % 12];
    const onpointerdown = (event: Event): void => {
      event.preventDefault();
      this.enter(String(note));
      const block = this.getSourceBlock() as Blockly.BlockSvg;
      // A field in a block plugged into another one reports the outer block's category.
      FieldNote.playNote_?.(note, (block.getParent() ?? block).category_);
      this.fill(panel);
    };
    const key = element('button', {
      type: 'button',
      className: 'blocklyNoteKey',
      title: `${name} (${note})`,
      textContent: note % 12 ? '' : `C${note / 12 - 1}`,
      onpointerdown
    });
    key.classList.toggle('blocklyNoteBlack', name.length > 1);
    key.classList.toggle('blocklyNoteChosen', note === Number(this.getText()));
    return key;
  }
}

function clamp(note: number): number {
  return Math.max(0, Math.min(note, HIGHEST));
}

Blockly.registry.register('field', 'field_note', FieldNote as any, true);
