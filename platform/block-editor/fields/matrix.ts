/*
 * Draws a picture kept as a string of 25 binary digits, row by row from the top left, small on the
 * block and large in a panel. A pointer or one of the two buttons in the panel builds a new string
 * and hands it to setValue, and the rendering that follows repaints both sets of lights from the
 * value. The lights hold no state of their own. Finding the light under the pointer relies on the
 * same spacing that places the lights.
 */
import * as Blockly from 'blockly/core';
import {element, followPointer, openPanel, svg} from './panel';

const SIDE = 5;
const EMPTY = '0'.repeat(SIDE * SIDE);
/** Size of a light and of the space around it, small on the block and large in the editor. */
const THUMB = {dot: 4, gap: 2};
const EDITOR = {dot: 18, gap: 5};

/** A picture of 5 by 5 lights, stored as 25 digits. */
class FieldMatrix extends Blockly.Field<string> {
  override SERIALIZABLE = true;
  private lights: SVGElement[] = [];
  private editorLights: SVGElement[] = [];

  static override fromJson(json: any): FieldMatrix {
    return new FieldMatrix(json.matrix ?? EMPTY);
  }

  protected override initView(): void {
    // 5 * (4 + 2) + 2 = 32 for the board; the 16 added to the width hold the arrow.
    const side = SIDE * (THUMB.dot + THUMB.gap) + THUMB.gap;
    this.size_ = new Blockly.utils.Size(side + 16, side);
    this.lights = makeLights(THUMB);
    this.fieldGroup_!.append(
      svg('rect', {width: side, height: side, rx: 4, class: 'blocklyMatrixThumb'}),
      ...this.lights,
      svg('path', {d: `M${side + 5},${side / 2 - 2} h8 l-4,5 z`, class: 'blocklyMatrixArrow'})
    );
    this.fieldGroup_!.classList.add('blocklyField', 'blocklyMatrixField');
    // A press anywhere on the block opens the editor, not only one on the picture.
    this.clickTarget_ = (this.sourceBlock_ as Blockly.BlockSvg).getSvgRoot();
  }

  /**
   * The size set in initView stays; the inherited method would measure a text that this field does
   * not draw.
   */
  protected override updateSize_(): void {}
  protected override render_(): void {
    this.show(this.lights);
    this.show(this.editorLights);
  }

  /**
   * Makes exactly 25 digits of whatever comes in: "10a" becomes "101" and 22 zeros, because a
   * character other than 0 and 1 counts as lit. Null gives a dark picture.
   */
  protected override doClassValidation_(value?: any): any {
    return String(value ?? '')
      .replace(/[^01]/g, '1')
      .slice(0, EMPTY.length)
      .padEnd(EMPTY.length, '0');
  }

  protected override showEditor_(): void {
    const side = SIDE * (EDITOR.dot + EDITOR.gap) + EDITOR.gap;
    this.editorLights = makeLights(EDITOR);
    const board = svg('svg', {width: side, height: side, class: 'blocklyMatrixBoard'}, ...this.editorLights);
    board.addEventListener('pointerdown', start => {
      start.preventDefault();
      const on = this.lightAt(start as PointerEvent, board);
      // The light pressed first decides for the whole drag: starting on a lit one switches off all
      // that the pointer passes. A press on the rim has index -1, finds no digit and so drags with
      // "1".
      const state = this.getValue()![on] === '1' ? '0' : '1';
      followPointer(start as PointerEvent, event => this.setLight(this.lightAt(event, board), state));
    });
    const fill = (text: string, digit: string): HTMLElement =>
      element('button', {type: 'button', textContent: text, onclick: () => this.setValue(digit.repeat(SIDE * SIDE))});
    openPanel(
      this,
      element(
        'div',
        {className: 'blocklyMatrixPanel'},
        board,
        element(
          'div',
          {className: 'blocklyMatrixButtons'},
          fill(Blockly.Msg.MATRIX_CLEAR, '0'),
          fill(Blockly.Msg.MATRIX_FILL, '1')
        )
      ),
      () => {
        // Rendering then no longer touches lights that have left the page.
        this.editorLights = [];
      }
    );
    // Opening changes no value and so causes no rendering; the new lights have to be painted here.
    this.show(this.editorLights);
  }

  private lightAt(event: PointerEvent, board: Element): number {
    const box = board.getBoundingClientRect();
    // A step is 23 wide, and the gap between two lights is shared between them: 25 from the edge
    // gives (25 - 2.5) / 23, light 0, while 26 gives light 1.
    const place = (offset: number): number => Math.floor((offset - EDITOR.gap / 2) / (EDITOR.dot + EDITOR.gap));
    const column = place(event.clientX - box.left);
    const row = place(event.clientY - box.top);
    return column < 0 || row < 0 || column >= SIDE || row >= SIDE ? -1 : row * SIDE + column;
  }

  private setLight(index: number, state: string): void {
    const value = this.getValue()!;
    // A pointer that moves within one light sets the value once, and places off the board are
    // ignored.
    if (index >= 0 && value[index] !== state) this.setValue(value.slice(0, index) + state + value.slice(index + 1));
  }

  private show(lights: readonly SVGElement[]): void {
    lights.forEach((light, i) => light.classList.toggle('blocklyMatrixOn', this.getValue()![i] === '1'));
  }
}

function makeLights({dot, gap}: typeof THUMB): SVGElement[] {
  return Array.from({length: SIDE * SIDE}, (_, i) =>
    svg('rect', {
      x: gap + (i % SIDE) * (dot + gap),
      y: gap + Math.floor(i / SIDE) * (dot + gap),
      width: dot,
      height: dot,
      rx: dot / 4,
      class: 'blocklyMatrixLight'
    })
  );
}

Blockly.registry.register('field', 'field_matrix', FieldMatrix as any, true);
