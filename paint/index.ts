export {endGestures, finishEdits, isDrawing} from './editor';
export type {PaintEditorProps, PaintUndo, UpdateImage} from './props';
export {ScratchPaintReducer} from './state/reducer';
export {PaintEditor as default} from './view/paint-editor';
