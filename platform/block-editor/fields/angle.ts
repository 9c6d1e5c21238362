/*
 * An angle is typed as text or set on a round dial, and both show the same value. Opening the
 * editor builds the dial and keeps its two moving parts in fields. Dragging on the dial enters a
 * number, and each drawing of the field turns the parts to the current text. Closing the panel
 * drops them.
 */
import * as Blockly from 'blockly/core';
import {FieldNumber} from './number';
import {element, followPointer, openPanel, svg} from './panel';

const SIZE = 150;
const RADIUS = 60;
const STEP = 15;

/** A direction in degrees, 0 up and 90 to the right, typed or set on a dial. */
class FieldAngle extends FieldNumber {
  private hand: SVGElement | null = null;
  private sector: SVGElement | null = null;

  protected override showEditor_(event?: Event): void {
    super.showEditor_(event);
    openPanel(
      this,
      this.makeDial(),
      () => {
        this.hand = this.sector = null;
      },
      true
    );
    this.turnHand();
  }

  protected override showPad(): void {}

  protected override render_(): void {
    super.render_();
    this.turnHand();
  }

  private makeDial(): HTMLElement {
    const centre = SIZE / 2;
    // 360 / 15 gives 24 marks; those at 0, 90, 180 and 270 degrees are 8 long, the others 4.
    const ticks = Array.from({length: 360 / STEP}, (_, i) =>
      svg('line', {
        x1: centre,
        x2: centre,
        y1: centre - RADIUS,
        y2: centre - RADIUS + (i % 6 ? 4 : 8),
        transform: `rotate(${i * STEP} ${centre} ${centre})`,
        class: 'blocklyAngleMark'
      })
    );
    this.sector = svg('path', {class: 'blocklyAngleGauge'});
    this.hand = svg(
      'g',
      {class: 'blocklyAngleHand'},
      svg('line', {x1: centre, y1: centre, x2: centre, y2: centre - RADIUS + 10}),
      svg('circle', {cx: centre, cy: centre - RADIUS + 10, r: 10}),
      svg('path', {d: `M${centre - 4},${centre - RADIUS + 12} l4,-5 4,5`})
    );
    const dial = svg(
      'svg',
      {width: SIZE, height: SIZE, class: 'blocklyAngleDial'},
      svg('circle', {cx: centre, cy: centre, r: RADIUS, class: 'blocklyAngleCircle'}),
      this.sector,
      ...ticks,
      this.hand,
      svg('circle', {cx: centre, cy: centre, r: 3, class: 'blocklyAngleCentre'})
    );
    dial.addEventListener('pointerdown', start => {
      start.preventDefault();
      followPointer(start as PointerEvent, event => {
        const box = dial.getBoundingClientRect();
        const x = event.clientX - box.left - box.width / 2;
        const y = event.clientY - box.top - box.height / 2;
        // So near the centre a tiny movement would swing the direction widely.
        if (Math.hypot(x, y) < 4) return;
        // Swapping the arguments and negating y makes up 0 and clockwise positive. A pointer at 52
        // degrees gives 45; -180 becomes 180, so results run from -165 to 180.
        const degrees = Math.round((Math.atan2(x, -y) * 180) / Math.PI / STEP) * STEP;
        this.enter(String(degrees === -180 ? 180 : degrees));
      });
    });
    return element('div', {className: 'blocklyAnglePanel'}, dial);
  }

  private turnHand(): void {
    if (!this.hand || !this.sector) return;
    const centre = SIZE / 2;
    // Half-typed text such as a lone minus counts as 0.
    const degrees = Number(this.getText()) || 0;
    this.hand.setAttribute('transform', `rotate(${degrees} ${centre} ${centre})`);
    // The remainder keeps its sign: 450 draws as 90, and -90 sweeps anticlockwise. Full turns
    // leave the sector empty.
    const turn = degrees % 360;
    const end = ((turn - 90) * Math.PI) / 180;
    this.sector.setAttribute(
      'd',
      !turn
        ? ''
        : `M${centre},${centre} v${-RADIUS} A${RADIUS},${RADIUS} 0 ${+(Math.abs(turn) > 180)} ` +
            `${+(turn > 0)} ${centre + RADIUS * Math.cos(end)},${centre + RADIUS * Math.sin(end)} z`
    );
  }
}

Blockly.registry.register('field', 'field_angle', FieldAngle as any, true);
