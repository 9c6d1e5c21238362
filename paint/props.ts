import type {CustomFont} from './state/types';

/** A costume as the editor opens it. */
export interface CostumePicture {
  /** SVG text, or the address of a bitmap. */
  readonly image?: string;
  readonly imageFormat?: string;
  /** In costume units; of a bitmap, in its pixels. */
  readonly rotationCenterX?: number;
  readonly rotationCenterY?: number;
}

/** When the costume has the edit, if it takes a moment. */
type Taken = void | Promise<void>;
/**
 * Takes a finished edit: SVG text, or the pixels at double resolution, with the rotation centre in them. `imageId` is
 * that of the costume which the edit was made on. By then another one may be shown.
 */
export type UpdateImage = {
  (isVector: true, image: string, rotationCenterX: number, rotationCenterY: number, imageId: string): Taken;
  (isVector: false, image: ImageData, rotationCenterX: number, rotationCenterY: number, imageId: string): Taken;
};

/** How the page's own undo and redo reach the costume that is shown. */
export interface PaintUndo {
  element(): Element | null;
  canUndo(): boolean;
  canRedo(): boolean;
  undo(): void;
  redo(): void;
  subscribe(listener: () => void): () => void;
}

/** What the paint editor takes from the page that shows it. */
export interface PaintEditorProps extends CostumePicture {
  /** Tells costumes apart: a new one opens the costume that comes along. */
  readonly imageId: string;
  /** Stays the same when somebody else changes the costume. What is being drawn then goes onto the new picture. */
  readonly costumeId?: string;
  readonly name?: string;
  /** The costume is one of the stage's. */
  readonly isBackdrop?: boolean;
  readonly rtl?: boolean;
  readonly theme?: 'light' | 'dark';
  readonly customFonts?: readonly CustomFont[];
  /** Size of the stage. */
  readonly width?: number;
  readonly height?: number;
  /** The view's zoom and place are kept under this. */
  readonly zoomLevelId?: string;
  /** Somebody else has changed the costume, and its new picture is about to come: edits had better wait for it. */
  readonly isOutdated?: (imageId: string) => boolean;
  readonly onUpdateImage: UpdateImage;
  /** Called for each change that `onUpdateImage` gets only later, such as a typed letter. */
  readonly onUnfinishedEdit?: () => void;
  readonly onUpdateName: (name: string) => void;
  /** Opens the fonts of the project. */
  readonly onManageFonts?: () => void;
  /** Whether Control skews the selection; it does when absent. */
  readonly canSkew?: () => boolean;
  /** Saturation and brightness are chosen on a plane, not by two sliders. */
  readonly hasColorPlane?: () => boolean;
  /** The colour that the page shows there, beyond the canvas; null where there is none to pick. */
  readonly pickElsewhere?: (event: PointerEvent) => string | null;
  /** Whether a key that the page itself has is meant for another part of it. */
  readonly isKeyForOthers?: (event: KeyboardEvent) => boolean;
  /** Called while the editor is there; what comes back ends it. */
  readonly addUndoOwner?: (undo: PaintUndo) => () => void;
  /** The SVG text with the project's fonts in it. */
  readonly fontInlineFn?: (svg: string) => string;
}
