export type SkinId = number; export type DrawableId = number;            // numbered from 0
export type Point = readonly [x: number, y: number];                      // stage units, y upwards
export type Rgb = readonly [r: number, g: number, b: number] | Uint8ClampedArray;
export interface Bounds { left: number; right: number; top: number; bottom: number }
export type EffectName = 'color' | 'fisheye' | 'whirl' | 'pixelate' | 'mosaic' | 'brightness' | 'ghost';
export type BitmapSource = ImageData | ImageBitmap | HTMLImageElement | HTMLCanvasElement | OffscreenCanvas;
export type FontRules = Record<string, string>;                           // style family list -> @font-face rule
export interface PenStyle { color: readonly [r: number, g: number, b: number, a: number]; diameter: number }

export declare class StageRenderer {
  static isSupported(): boolean;
  constructor(canvas: HTMLCanvasElement, xLeft: number, xRight: number, yBottom: number, yTop: number);
  readonly canvas: HTMLCanvasElement;
  readonly overlayContainer: HTMLElement;
  readonly customFonts: FontRules | null;
  offscreenTouching: boolean;
  useRealLayerIndexes: boolean;
  dirty: boolean;
  on(event: 'UseHighQualityRenderChanged', listener: (on: boolean) => void): void;
  off(event: 'UseHighQualityRenderChanged', listener: (on: boolean) => void): void;
  // --- frame and size
  draw(): void;
  resize(cssWidth: number, cssHeight: number): void;
  setStageSize(xLeft: number, xRight: number, yBottom: number, yTop: number): void;
  getNativeSize(): [width: number, height: number];
  setUseHighQualityRender(on: boolean): void;
  readonly useHighQualityRender: boolean;
  setMaxTextureDimension(pixels: number): void;
  setLayerGroupOrdering(groups: readonly string[]): void;
  setCustomFonts(rules: FontRules | ReadonlyMap<string, string>): void;
  requestSnapshot(callback: (pngDataUrl: string) => void): void;
  // --- skins (size and centre are known at once, the picture may follow: whenSkinReady)
  createSVGSkin(svg: string, centre?: Point): SkinId;
  updateSVGSkin(skin: SkinId, svg: string, centre?: Point): void;
  createBitmapSkin(image: BitmapSource, resolution?: number, centre?: Point): SkinId;
  updateBitmapSkin(skin: SkinId, image: BitmapSource, resolution?: number, centre?: Point): void;
  createTextSkin(type: 'say' | 'think', text: string, onSpriteRight: boolean, offset: Point): SkinId;
  updateTextSkin(skin: SkinId, type: 'say' | 'think', text: string, onSpriteRight: boolean, offset: Point): void;
  whenSkinReady(skin: SkinId): Promise<void>;
  getSkinSize(skin: SkinId): [width: number, height: number];
  getSkinRotationCenter(skin: SkinId): [x: number, y: number];
  destroySkin(skin: SkinId): void;
  releaseUnattachedSkins(): void;
  markSkinAsPrivate(skin: SkinId): void;
  setPrivateSkinAccess(allowed: boolean): void;
  // --- drawables
  createDrawable(group: string): DrawableId;
  destroyDrawable(id: DrawableId, group: string): void;
  updateDrawablePosition(id: DrawableId, position: Point): void;
  updateDrawableDirectionScale(id: DrawableId, direction: number, scalePercent: Point): void;
  updateDrawableVisible(id: DrawableId, visible: boolean): void;
  updateDrawableEffect(id: DrawableId, effect: EffectName, value: number): void;
  updateDrawableSkinId(id: DrawableId, skin: SkinId): void;
  markDrawableAsNoninteractive(id: DrawableId): void;
  getDrawableOrder(id: DrawableId): number;
  setDrawableOrder(id: DrawableId, order: number, group: string, relative?: boolean): number;
  // --- questions (all synchronous, all see queued pen work)
  getCurrentSkinSize(id: DrawableId): [width: number, height: number];
  getBounds(id: DrawableId): Bounds;
  getBoundsForBubble(id: DrawableId): Bounds;
  getFencedPositionOfDrawable(id: DrawableId, position: Point): [x: number, y: number];
  pick(canvasX: number, canvasY: number): DrawableId | -1;
  drawableTouching(id: DrawableId, canvasX: number, canvasY: number): boolean;
  isTouchingDrawables(id: DrawableId, others: readonly DrawableId[]): boolean;
  isTouchingColor(id: DrawableId, color: Rgb, mask?: Rgb): boolean;
  extractColor(canvasX: number, canvasY: number, radius: number):
    { data: Uint8ClampedArray; width: number; height: number; color: { r: number; g: number; b: number; a: number } };
  extractDrawableScreenSpace(id: DrawableId):
    { imageData: ImageData; x: number; y: number; width: number; height: number };
  // --- pen layer (called by the pen extension, Parts 0.2, 3.111)
  createPenSkin(): SkinId;
  penClear(skin: SkinId): void;
  penLine(skin: SkinId, style: PenStyle, x0: number, y0: number, x1: number, y1: number): void; // a point when both ends agree
  penTriangle(skin: SkinId, style: PenStyle, x0: number, y0: number, x1: number, y1: number, x2: number, y2: number): void;
  penText(skin: SkinId, style: PenStyle, font: string, text: string, x: number, y: number): void;
  penStamp(skin: SkinId, drawable: DrawableId): void;
}
