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
    super.showEditor_(event);
    this.octave = Math.floor(clamp(Number(this.getText()) || 0) / 12);
    const panel = element('div', {className: 'blocklyNotePanel', dir: 'ltr'});
    this.fill(panel);
    openPanel(this, panel, undefined, true);
  }

  protected override showPad(): void {}

  private fill(panel: HTMLElement): void {
    const first = this.octave * 12;
    const turn = (by: number, text: string, label: string): HTMLElement => element('button', {type: 'button', textContent: text,
      className: 'blocklyNoteTurn', 'aria-label': label, disabled: this.octave + by < 0 || (this.octave + by) * 12 > HIGHEST,
      onpointerdown: (event: Event) => { event.preventDefault(); this.octave += by; this.fill(panel); }});
    const chosen = Number(this.getText());
    const keys = Array.from({length: 13}, (_, i) => first + i).filter(note => note <= HIGHEST).map(note => element('button', {
      type: 'button', className: `blocklyNoteKey${names[note % 12].length > 1 ? ' blocklyNoteBlack' : ''}${note === chosen ? ' blocklyNoteChosen' : ''}`,
      title: `${names[note % 12]} (${note})`, textContent: note % 12 ? '' : `C${Math.floor(note / 12)}`,
      onpointerdown: (event: Event) => {
        event.preventDefault();
        this.setEditorValue_(String(note));
        const block = this.getSourceBlock() as Blockly.BlockSvg;
        FieldNote.playNote_?.(note, (block.getParent() ?? block).category_);
        this.fill(panel);
      }
    }));
    panel.replaceChildren(turn(-1, '‹', 'Lower'), element('div', {className: 'blocklyNoteKeys'}, ...keys), turn(1, '›', 'Higher'));
  }
}

function clamp(note: number): number {
  return Math.max(0, Math.min(note, HIGHEST));
}

Blockly.registry.register('field', 'field_note', FieldNote as any, true);
