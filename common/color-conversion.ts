/**
 * Converts colours between packed numbers, hex texts, and RGB and HSV records. RGB channels run
 * from 0 to 255, hue is in degrees, saturation and value run from 0 to 1. The methods are static
 * and keep no state; rgbToHex and hexToDecimal both go through rgbToDecimal, which drops alpha.
 */
export interface RgbColor {
  r: number;
  g: number;
  b: number;
  a?: number;
}
export interface HsvColor {
  h: number;
  s: number;
  v: number;
}

/** Colour numbers hold red in bits 16 to 23, green in 8 to 15, blue in 0 to 7 and alpha above; alpha 0 means opaque. */
export class ColorConversion {
  /**
   * A getter, so each caller gets an object of its own and may change it.
   */
  static get RGB_BLACK(): RgbColor {
    return {r: 0, g: 0, b: 0};
  }
  static get RGB_WHITE(): RgbColor {
    return {r: 255, g: 255, b: 255};
  }

  static decimalToHex(decimal: number): string {
    // Negative numbers count back from 0x1000000: -1 becomes 0xffffff.
    const positive = decimal < 0 ? decimal + 0x1000000 : decimal;
    return `#${positive.toString(16).padStart(6, '0')}`;
  }

  static decimalToRgb(decimal: number): Required<RgbColor> {
    // The shift carries the sign along, and the mask cuts it off again: -1 gives 255.
    const a = (decimal >> 24) & 0xff;
    return {r: (decimal >> 16) & 0xff, g: (decimal >> 8) & 0xff, b: decimal & 0xff, a: a || 255};
  }

  static hexToRgb(text: string): RgbColor | null {
    const hex = text.startsWith('#') ? text.slice(1) : text;
    // parseInt stops at the first character that is no hex digit, while the length below is that
    // of the whole text: "12zz56" gives 0x12, so only blue is 18.
    const value = parseInt(hex, 16);
    if (Number.isNaN(value)) return null;
    if (hex.length === 6) return {r: (value >> 16) & 0xff, g: (value >> 8) & 0xff, b: value & 0xff};
    // Times 17 doubles a hex digit: 8 becomes 136, which is 0x88.
    if (hex.length === 3) return {r: ((value >> 8) & 0xf) * 17, g: ((value >> 4) & 0xf) * 17, b: (value & 0xf) * 17};
    return null;
  }

  static rgbToHex(color: RgbColor): string {
    return ColorConversion.decimalToHex(ColorConversion.rgbToDecimal(color));
  }

  static rgbToDecimal({r, g, b}: RgbColor): number {
    return r * 65536 + g * 256 + b;
  }

  static hexToDecimal(text: string): number {
    return ColorConversion.rgbToDecimal(ColorConversion.hexToRgb(text) ?? ColorConversion.RGB_BLACK);
  }

  static hsvToRgb({h, s, v}: HsvColor): RgbColor {
    // The second remainder brings negative hues into range: -120 becomes 240.
    const hue = ((h % 360) + 360) % 360;
    const sat = Math.max(0, Math.min(s, 1));
    const val = Math.max(0, Math.min(v, 1));
    // Which sixth of the colour circle the hue lies in, 0 to 5; f is how far into it.
    const i = Math.floor(hue / 60);
    const f = hue / 60 - i;
    const p = val * (1 - sat);
    const q = val * (1 - sat * f);
    const t = val * (1 - sat * (1 - f));
    const [r, g, b] = [
      [val, t, p],
      [q, val, p],
      [p, val, t],
      [p, q, val],
      [t, p, val],
      [val, p, q]
    ][i];
    return {r: Math.floor(r * 255), g: Math.floor(g * 255), b: Math.floor(b * 255)};
  }

  static rgbToHsv(color: RgbColor): HsvColor {
    const r = color.r / 255;
    const g = color.g / 255;
    const b = color.b / 255;
    const x = Math.min(r, g, b);
    const v = Math.max(r, g, b);
    // Greys have no hue, and the divisions below would be by zero.
    if (x === v) return {h: 0, s: 0, v};
    // The smallest channel picks the third of the circle opposite to it. Pure red has g smallest,
    // so f is -1 and i is 5: (5 + 1) * 60 is 360, which becomes 0.
    const [f, i] = r === x ? [g - b, 3] : g === x ? [b - r, 5] : [r - g, 1];
    return {h: ((i - f / (v - x)) * 60) % 360, s: (v - x) / v, v};
  }

  static mixRgb(first: RgbColor, second: RgbColor, fraction: number): RgbColor {
    // At the ends the given object itself comes back, not a copy.
    if (fraction <= 0) return first;
    if (fraction >= 1) return second;
    const mix = (a: number, b: number): number => (1 - fraction) * a + fraction * b;
    return {r: mix(first.r, second.r), g: mix(first.g, second.g), b: mix(first.b, second.b)};
  }
}
