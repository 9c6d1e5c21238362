import type {CostumeFormat} from './formats';
import type {Mode} from './modes';
import type {OthersChange} from '../drawing/others-changes';
import type {DrawingSnapshot} from '../drawing/snapshot';

/** Stands for a colour when the selected items have different ones. */
export const MIXED = 'scratch-paint/style-path/mixed';

export const GradientType = {SOLID: 'SOLID', HORIZONTAL: 'HORIZONTAL', VERTICAL: 'VERTICAL', RADIAL: 'RADIAL'} as const;
export type GradientType = keyof typeof GradientType;

/** A CSS colour text, null for no colour, or `MIXED`. */
export type ColorValue = string | null;

/** The style of fills, or of outlines. Only a gradient has use for `secondary`. */
export interface ColorState {
  readonly primary: ColorValue;
  readonly secondary: ColorValue;
  readonly gradientType: GradientType;
}

export const Cursors = {
  DEFAULT: 'default',
  GRAB: 'grab',
  GRABBING: 'grabbing',
  NONE: 'none',
  RESIZE_EW: 'ew-resize',
  RESIZE_NS: 'ns-resize',
  RESIZE_NESW: 'nesw-resize',
  RESIZE_NWSE: 'nwse-resize',
  TEXT: 'text'
} as const;
export type Cursor = (typeof Cursors)[keyof typeof Cursors];

export type TextAlignment = 'left' | 'center' | 'right';
export type ColorModal = 'fillColor' | 'strokeColor';
export type ThemeChoice = 'default' | 'light' | 'dark';

/** A font of the project. `data` is its file, which fonts of the system lack. */
export interface CustomFont {
  readonly name: string;
  readonly family: string;
  readonly system?: boolean;
  readonly format?: string;
  readonly data?: Uint8Array;
}

/** What the colour picker lends the pointer to, while the eye dropper runs. */
export interface EyeDropperState {
  readonly active: boolean;
  readonly callback: (color: ColorValue) => void;
  readonly previousTool: {activate(): void; remove(): void} | null;
}

export interface UndoEntry {
  readonly json: DrawingSnapshot;
  readonly paintEditorFormat: CostumeFormat;
  /** What others have changed since, which is missing here. */
  readonly changes?: readonly OthersChange[];
}

export interface UndoState {
  readonly stack: readonly UndoEntry[];
  readonly pointer: number;
}

/**
 * The slice `scratchPaint` of the page's store. Addons read it, too. It holds live items and callbacks and is never
 * saved.
 */
export interface PaintState {
  readonly mode: Mode;
  readonly addonUtil: {readonly showRoundedRectMode: boolean};
  readonly bitBrushSize: number;
  readonly bitEraserSize: number;
  readonly brushMode: {readonly brushSize: number; readonly simplifySize: number; readonly brushType: string};
  readonly color: {
    readonly eyeDropper: EyeDropperState;
    readonly fillColor: ColorState;
    readonly strokeColor: ColorState;
    /** null when the selected items differ. */
    readonly strokeWidth: number | null;
  };
  /** `items` are what `saveItem` made of them; `pasteOffset` counts the pastes since the copy. */
  readonly clipboard: {readonly items: readonly unknown[]; readonly pasteOffset: number};
  readonly cursor: string;
  readonly customFonts: readonly CustomFont[];
  readonly eraserMode: {readonly brushSize: number; readonly simplifySize: number};
  readonly rectMode: {readonly roundedCornerSize: number};
  readonly roundedRectMode: {readonly roundedCornerSize: number};
  readonly triangleMode: {readonly trianglePolyCount: number; readonly trianglePointCount: number};
  readonly sussyMode: {readonly shape: string};
  readonly fillBitmapShapes: boolean;
  /** `gradientType` is the one last chosen; `colorIndex` tells which colour of the gradient the picker edits. */
  readonly fillMode: {readonly gradientType: GradientType | null; readonly colorIndex: 0 | 1};
  readonly font: string;
  readonly format: CostumeFormat | null;
  readonly hoveredItemId: number | null;
  readonly layout: {readonly rtl: boolean};
  readonly modals: Readonly<Record<ColorModal, boolean>>;
  readonly penMode: {readonly simplifySize: number};
  readonly selectedItems: readonly paper.Item[];
  readonly textAlignment: {readonly alignment: TextAlignment};
  readonly textEditTarget: number | null;
  readonly theme: ThemeChoice;
  readonly undo: UndoState;
  readonly viewBounds: paper.Matrix;
  readonly zoomLevels: Readonly<Record<string, paper.Matrix>> & {readonly currentZoomLevelId?: any};
}
