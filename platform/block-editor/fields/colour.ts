/*
 * A colour value paints its whole block and is edited in a panel with hue, saturation and
 * brightness sliders. While the panel is open, the sliders' state is the working colour: moving
 * one writes a hex string to the field, and a value set from elsewhere flows back through a
 * callback that lives as long as the panel. An optional picker supplies a colour through the same
 * setter.
 */
import * as Blockly from 'blockly/core';
import {ColorConversion} from '../../../common/color-conversion';
import {element, openPanel} from './panel';

const sliders = [
  ['h', 'COLOUR_HUE_LABEL', 360],
  ['s', 'COLOUR_SATURATION_LABEL', 1],
  ['v', 'COLOUR_BRIGHTNESS_LABEL', 1]
] as const;

/** A colour, chosen with three sliders or picked from the stage. It fills its whole block. */
export class FieldColourSlider extends Blockly.Field<string> {
  /** Picks a colour from the stage and hands it over; null hides the button. */
  static activateEyedropper_: ((done: (colour: string) => void) => void) | null = null;

  override SERIALIZABLE = true;
  /** Shows the colour on the open panel, when somebody else has set it. */
  private showOnPanel: ((value: string) => void) | null = null;

  static override fromJson(json: any): FieldColourSlider {
    return new FieldColourSlider(json.colour ?? randomColour());
  }

  protected override initView(): void {
    const {FIELD_COLOUR_DEFAULT_WIDTH, FIELD_TEXT_HEIGHT} = this.getConstants()!;
    this.size_ = new Blockly.utils.Size(FIELD_COLOUR_DEFAULT_WIDTH, FIELD_TEXT_HEIGHT);
    // The whole block takes the click, as the field has no shape of its own to press.
    this.clickTarget_ = (this.sourceBlock_ as Blockly.BlockSvg).getSvgRoot();
    this.fieldGroup_!.classList.add('blocklyField', 'blocklyColourField');
  }

  override isFullBlockField(): boolean {
    return true;
  }
  /**
   * Keeps the fixed size from initView, whatever the value is.
   */
  protected override updateSize_(): void {}

  protected override render_(): void {
    this.applyColour();
  }

  override applyColour(): void {
    const block = this.sourceBlock_ as Blockly.BlockSvg;
    block.pathObject.svgPath.setAttribute('fill', this.getValue() ?? '#000000');
    block.pathObject.svgPath.setAttribute('stroke', 'var(--blocks-colourPickerStroke)');
  }

  /** Stored colours may also be numbers, red in the highest byte. */
  protected override doClassValidation_(value?: any): any {
    // Six-digit hex passes unchanged, and other hex forms are normalised. Whole numbers keep their
    // low 24 bits, so -1 becomes 16777215, white. Null rejects the value and the field keeps its
    // old one.
    const text = String(value);
    if (/^#[\da-f]{6}$/i.test(text)) return text;
    const short = ColorConversion.hexToRgb(text.startsWith('#') ? text : '');
    if (short) return ColorConversion.rgbToHex(short);
    return /^-?\d+$/.test(text) ? ColorConversion.decimalToHex(Number(text) & 0xffffff) : null;
  }

  protected override doValueUpdate_(value: string): void {
    super.doValueUpdate_(value);
    this.showOnPanel?.(value);
  }

  protected override showEditor_(): void {
    const colour = ColorConversion.rgbToHsv(ColorConversion.hexToRgb(this.getValue()!)!);
    // One group for everything set from this panel, so a whole slider drag is undone in one step.
    const group = Blockly.Events.getGroup() || Blockly.utils.idGenerator.genUid();
    const inputs = sliders.map(([key, , max]) =>
      element('input', {
        type: 'range',
        className: 'blocklyColourSlider',
        min: '0',
        max: String(max),
        step: String(max / 100),
        value: String(colour[key])
      })
    );
    const toHex = (change = {}): string => ColorConversion.rgbToHex(ColorConversion.hsvToRgb({...colour, ...change}));
    const paint = (): void =>
      sliders.forEach(([key, , max], i) => {
        // Each track shows what its slider would do to the current colour, so moving one repaints
        // all three. The factor keeps the last hue stop at 359.964, short of 360, where the circle
        // starts again.
        const stops = Array.from({length: 13}, (_, step) => toHex({[key]: ((max * step) / 12) * 0.9999}));
        inputs[i].style.setProperty('--track', `linear-gradient(to right,${stops})`);
      });
    const set = (value: string): void => {
      Blockly.Events.setGroup(group);
      this.setValue(value);
      Blockly.Events.setGroup(false);
    };
    sliders.forEach(([key], i) =>
      inputs[i].addEventListener('input', () => {
        // Must change before set runs: the callback then finds its own colour and leaves the
        // sliders alone.
        colour[key] = Number(inputs[i].value);
        paint();
        set(toHex());
      })
    );
    paint();
    this.showOnPanel = value => {
      // Converting back would lose what hex cannot hold: at saturation 0 every hue gives the same
      // grey, and the hue slider would jump.
      if (value === toHex()) return;
      Object.assign(colour, ColorConversion.rgbToHsv(ColorConversion.hexToRgb(value)!));
      sliders.forEach(([key], i) => {
        inputs[i].value = String(colour[key]);
      });
      paint();
    };
    const rows = sliders.map(([, label], i) =>
      element('label', {className: 'blocklyColourRow'}, Blockly.Msg[label], inputs[i])
    );
    const pick = FieldColourSlider.activateEyedropper_;
    // The panel closes first, so it does not cover the stage. The setter still works afterwards,
    // with the same event group.
    const onclick = (): void => {
      Blockly.DropDownDiv.hideWithoutAnimation();
      pick!(set);
    };
    const button = element('button', {
      type: 'button',
      className: 'blocklyEyedropper',
      title: Blockly.Msg.COLOUR_PICK,
      onclick
    });
    openPanel(
      this,
      element('div', {className: 'blocklyColourPanel', dir: 'ltr'}, ...rows, ...(pick ? [button] : [])),
      () => {
        // Later changes of the value must not reach sliders that are no longer shown.
        this.showOnPanel = null;
      }
    );
    Blockly.DropDownDiv.setColour('var(--blocks-contextMenuBackground)', 'var(--blocks-contextMenuBorder)');
  }
}

function randomColour(): string {
  // The random factor stays below 1, so the highest result is 0xffffff.
  return ColorConversion.decimalToHex(Math.floor(Math.random() * 0x1000000));
}

Blockly.registry.register('field', 'field_colour_slider', FieldColourSlider as any, true);
