/*
 * Draws a fixed upright line, 1 wide and 40 high, in the tertiary colour of its block. It holds no
 * value and no text, so the methods that measure, render or read text are emptied.
 */
import * as Blockly from 'blockly/core';
import {svg} from './panel';

const HEIGHT = 40;

/** The line between an extension's icon and the block's text. */
class FieldVerticalSeparator extends Blockly.Field<string> {
  override EDITABLE = false;

  constructor() {
    super(Blockly.Field.SKIP_SETUP);
  }
  static override fromJson(): FieldVerticalSeparator {
    return new FieldVerticalSeparator();
  }

  protected override initView(): void {
    this.size_ = new Blockly.utils.Size(1, HEIGHT);
    this.fieldGroup_!.append(svg('line', {'stroke-linecap': 'round', x1: 0, y1: 0, x2: 0, y2: HEIGHT}));
  }

  override applyColour(): void {
    const colour = (this.sourceBlock_ as Blockly.BlockSvg).getColourTertiary();
    // Does nothing as long as initView has not drawn the line.
    this.fieldGroup_?.firstElementChild?.setAttribute('stroke', colour);
  }

  protected override updateSize_(): void {}
  protected override render_(): void {}
  override getText(): string {
    return '';
  }
}

Blockly.registry.register('field', 'field_vertical_separator', FieldVerticalSeparator as any, true);
