export type SkinId = number;
export type DrawableId = number;
/** Stage units, y upwards. */
export type Point = readonly [x: number, y: number];
/** 0 to 255 each. */
export type Rgb = readonly [r: number, g: number, b: number] | Uint8ClampedArray;
export interface Bounds {
  left: number;
  right: number;
  top: number;
  bottom: number;
}
export type EffectName = 'color' | 'fisheye' | 'whirl' | 'pixelate' | 'mosaic' | 'brightness' | 'ghost';
export type BitmapSource = ImageData | ImageBitmap | HTMLImageElement | HTMLCanvasElement | OffscreenCanvas;
/** From a style's family list to the @font-face rule that it needs. */
export type FontRules = Record<string, string>;
/** Colour 0 to 1 with its opacity, diameter in stage units. */
export interface PenStyle {
  color: readonly [r: number, g: number, b: number, a: number];
  diameter: number;
}
/** Embeds into an SVG text the fonts that it uses. */
export type FontInliner = (svg: string, customFonts: FontRules | null) => string;

/** What the graphics card was asked to do since the renderer was made. */
export interface RenderStats {
  draws: number;
  uploads: number;
  readbacks: number;
}
