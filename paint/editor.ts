import type {Store} from 'redux';
import {Listeners} from '../common/listeners';
import {setArtBoard} from './drawing/board';
import {convertToVector, placePixels, renderDrawing} from './drawing/convert';
import type {Drawing} from './drawing/join-drawings';
import {buildLayers, showFormat} from './drawing/layers';
import {readCostume, type ReadCostume} from './drawing/open-costume';
import {takeChanges} from './drawing/own-changes';
import {settleFloating} from './drawing/floating';
import {deselectEverything, getSelectedDrawnItems} from './drawing/selection';
import {readBoard} from './drawing/pixels';
import {restoreDrawing, saveDrawing, type DrawingSnapshot} from './drawing/snapshot';
import {refreshZoomDecorations, resetZoom, updateScrollBounds} from './drawing/view';
import {followSize, showDrawing} from './drawing/view-size';
import {paper} from './graphics';
import {paintLog} from './log';
import {paintPoints} from './points';
import type {PaintEditorProps} from './props';
import {EditReporter, allReported} from './report';
import * as actions from './state/actions';
import {follow} from './state/follow';
import {isBitmap, isVector, type CostumeFormat} from './state/formats';
import {counterpart, isBitmapMode, type Mode} from './state/modes';
import type {Cursor, PaintState} from './state/types';
import {ToolHost} from './tools/tool-host';

/** `damaged`: the costume cannot be read. It stays as it is, and the empty canvas takes no edits. */
export type EditorStatus = 'opening' | 'ready' | 'converting' | 'damaged';

type PaintStore = Store<{scratchPaint?: PaintState}>;

/** The editors on the page: one, or none. */
export const openEditors = new Set<Editor>();

/** Await it before the project is saved: then every costume has what was drawn on it. */
export async function finishEdits(): Promise<void> {
  for (const editor of openEditors) void editor.finish();
  await allReported();
}

/** Whether the pointer or a key is held for a drawing right now. */
export const isDrawing = (): boolean => [...openEditors].some(editor => editor.isInGesture);

/**
 * What tools, commands and controls work with: the state, the selection, reports of finished edits, undo. The drawing
 * itself is the one of the page (`paper.project`); the functions of `drawing` read and change it.
 */
export class Editor {
  /** The field for typing, laid over the drawing by the text tool. */
  textArea: HTMLTextAreaElement | null = null;
  canvas: HTMLCanvasElement | null = null;
  status: EditorStatus = 'opening';
  readonly #store: PaintStore;
  readonly #reporter = new EditReporter();
  readonly #tools = new ToolHost(this);
  readonly #unfinished = new Set<() => void>();
  readonly #listeners = new Listeners();
  #props: PaintEditorProps;
  /** The costume in the drawing, which is not yet the one of the properties while that is being opened. */
  #shownId = '';
  #leaving = new AbortController();
  /** The picture that others have made of the costume, from when they did so until it is shown. */
  #next: {costume: Promise<ReadCostume>; read?: ReadCostume; hasOwnEdits: boolean} | null = null;
  /** The first undo step, and the file that it stands for. */
  #opened: {json: DrawingSnapshot; file: Drawing} | null = null;
  /** The view still shows another sprite's costume. */
  #isViewStale = true;

  constructor(store: PaintStore, props: PaintEditorProps) {
    this.#store = store;
    this.#props = props;
  }

  get state(): PaintState {
    return this.#store.getState().scratchPaint!;
  }

  get props(): PaintEditorProps {
    return this.#props;
  }

  /** Aborted when another costume is shown. What ends later than that belongs nowhere any more: drop it. */
  get costume(): AbortSignal {
    return this.#leaving.signal;
  }

  readonly dispatch = (action: actions.PaintAction): void => void this.#store.dispatch(action);

  /** Publishes what is selected in the drawing. Call it after every change of that. */
  readonly setSelectedItems = (): void =>
    this.dispatch(actions.changeSelectedItems(getSelectedDrawnItems(), isBitmap(this.state.format)));

  /** Deselects everything, in the drawing and in the state. */
  readonly clearSelectedItems = (): void => {
    deselectEverything();
    this.dispatch(actions.changeSelectedItems([]));
  };

  /** The id of a highlight that `findHoverItem` made. The one before it goes. */
  readonly setHoveredItem = (id: number | null): void => this.dispatch(actions.changeHovered(id));
  readonly clearHoveredItem = (): void => this.setHoveredItem(null);
  readonly setCursor = (cursor: Cursor): void => this.dispatch(actions.changeCursor(cursor));
  readonly changeMode = (mode: Mode): void => this.dispatch(actions.changeMode(mode));
  /** Tells the state, and with it the scrollbars, that the view moved. */
  readonly publishView = (): void => this.dispatch(actions.updateViewBounds(paper.view.matrix));

  /** Call it once after every finished edit: the costume gets it, and undo a step. */
  readonly onUpdateImage = (): void => this.#report(true);

  /** As if the pointer and the keys were released. */
  readonly endGesture = (): void => this.#tools.endGesture();

  readonly canUndo = (): boolean => this.status === 'ready' && this.state.undo.pointer > 0;
  /** Undo also takes back what is not a step yet. */
  readonly hasWork = (): boolean => this.canUndo() || (this.status === 'ready' && this.#unfinished.size > 0);
  readonly canRedo = (): boolean => {
    const {pointer, stack} = this.state.undo;
    return this.status === 'ready' && pointer > -1 && pointer < stack.length - 1;
  };
  readonly undo = (): void => {
    this.#endWork();
    if (this.canUndo()) this.#restore(-1, actions.undo);
  };
  readonly redo = (): void => {
    this.#endWork();
    if (this.canRedo()) this.#restore(1, actions.redo);
  };

  /** What is under way becomes a step of its own. */
  #endWork(): void {
    this.endGesture();
    this.dispatch(actions.changeTextEditTarget(null));
    void this.finish();
  }

  /**
   * For work that lasts longer than a gesture, such as typing: `finish` reports it. It is called before the costume is
   * left or saved. Call what comes back when the work is done otherwise.
   */
  addUnfinished(finish: () => void): () => void {
    this.#unfinished.add(finish);
    return () => {
      this.#unfinished.delete(finish);
      queueMicrotask(() => this.catchUp());
    };
  }

  /** Everything drawn so far has reached its costume when this is done. */
  readonly finish = async (): Promise<void> => {
    for (const finish of [...this.#unfinished]) finish();
    if (this.#next) {
      await this.#next.costume;
      this.catchUp(true);
    }
    await allReported();
  };

  get isInGesture(): boolean {
    return this.#tools.isInGesture;
  }

  /** Lends the pointer to another tool, such as the eye dropper, until what comes back is called. */
  lendPointer(tool: paper.Tool): () => void {
    tool.activate();
    return () => {
      tool.remove();
      this.#tools.resume();
    };
  }

  /** Calls the listener after every change of `status`. */
  readonly subscribe = this.#listeners.subscribe;

  /** Starts drawing on the canvas. What comes back ends it. */
  mount(canvas: HTMLCanvasElement, textArea: HTMLTextAreaElement): () => void {
    const {width = 480, height = 360, zoomLevelId} = this.#props;
    Object.assign(this, {canvas, textArea});
    openEditors.add(this);
    setArtBoard(width, height);
    paper.setup(canvas);
    paper.settings.handleSize = 0;
    buildLayers(this.state.format);
    const stopResizing = followSize(canvas, this.publishView);
    resetZoom();
    if (zoomLevelId) this.dispatch(actions.setZoomLevelId(zoomLevelId));
    const stopFollowing = follow(
      () => this.state,
      this.#store,
      (state, before) => this.#react(state, before)
    );
    void this.#open();
    return () => {
      openEditors.delete(this);
      this.#finishCostume();
      this.#leaving.abort();
      this.#saveView();
      stopFollowing();
      stopResizing();
      this.clearSelectedItems();
      this.dispatch(actions.changeHovered(null));
      paper.project.remove();
    };
  }

  /** Takes the properties of a new render. */
  update(props: PaintEditorProps): void {
    const before = this.#props;
    if (props.imageId === before.imageId) {
      this.#props = props;
      return;
    }
    if (props.costumeId !== undefined && props.costumeId === before.costumeId && this.status === 'ready') {
      this.#props = props;
      void this.#follow();
      return;
    }
    this.#finishCostume();
    this.#props = props;
    if (props.zoomLevelId !== before.zoomLevelId) {
      this.#saveView(before.zoomLevelId);
      if (props.zoomLevelId) this.dispatch(actions.setZoomLevelId(props.zoomLevelId));
      this.#isViewStale = true;
    }
    void this.#open();
  }

  /** What was drawn reaches the costume that is being left, even if others have changed that and it was not shown yet. */
  #finishCostume(): void {
    const hasOwnEdits = this.#next?.hasOwnEdits;
    this.#next = null;
    void this.finish();
    this.#tools.stop();
    if (hasOwnEdits) this.#report(true);
  }

  #saveView(id = this.#props.zoomLevelId): void {
    if (!id || this.#isViewStale) return;
    // Another stage size forgets all views, and with them whose turn it is.
    this.dispatch(actions.setZoomLevelId(id));
    this.dispatch(actions.saveZoomLevel(paper.view.matrix.prepended(fromCorner(-1))));
  }

  async #open(): Promise<void> {
    this.#leave();
    const left = this.costume;
    const costume = await readCostume(this.#props);
    if (!left.aborted) this.#show(costume);
  }

  #leave(): void {
    this.#leaving.abort();
    this.#leaving = new AbortController();
    this.#setStatus('opening');
    this.clearSelectedItems();
    this.clearHoveredItem();
    for (const clear of [actions.clearUndo, actions.clearPasteOffset]) this.dispatch(clear());
  }

  /** Somebody else has changed the costume. */
  async #follow(): Promise<void> {
    const next = {costume: readCostume(this.#props), hasOwnEdits: this.#next?.hasOwnEdits ?? false};
    this.#next = next;
    const read = await next.costume;
    if (this.#next !== next) return;
    this.#next.read = read;
    this.catchUp();
  }

  /** Shows what others have made of the costume, with what was drawn here meanwhile: when nothing is under way. */
  catchUp(isUrgent = false): void {
    const next = this.#next;
    const isBusy = this.#tools.isInGesture || this.#unfinished.size > 0;
    if (!next?.read || (isBusy && !isUrgent)) return;
    const {read} = next;
    delete next.read;
    this.#tools.stop();
    const {stack, pointer} = this.state.undo;
    const repeat = next.hasOwnEdits ? takeChanges(stack[pointer].json) : null;
    this.#next = null;
    this.#leave();
    this.#show(read);
    if (this.status === 'ready' && repeat?.()) this.#report(true);
  }

  #show(costume: ReadCostume): void {
    const {imageId, zoomLevelId} = this.#props;
    costume.place();
    this.#shownId = imageId;
    this.dispatch(actions.changeFormat(costume.format));
    showFormat(costume.format);
    const json = saveDrawing(isBitmap(costume.format) ? readBoard() : null);
    this.#opened = costume.file ? {json, file: costume.file} : null;
    this.dispatch(actions.takeSnapshot({json, paintEditorFormat: costume.format}));
    if (this.#isViewStale) this.#showView(zoomLevelId === undefined ? undefined : this.state.zoomLevels[zoomLevelId]);
    updateScrollBounds();
    this.publishView();
    this.#setStatus(costume.isDamaged ? 'damaged' : 'ready');
    paintPoints.costumeOpened.run(imageId);
  }

  /** As the sprite was left, or close to its costume. */
  #showView(matrix: paper.Matrix | undefined): void {
    this.#isViewStale = false;
    if (matrix) {
      paper.view.matrix = matrix.prepended(fromCorner(1));
      refreshZoomDecorations();
      return;
    }
    showDrawing(isBitmap(this.state.format));
  }

  #setStatus(status: EditorStatus): void {
    this.status = status;
    if (status === 'ready') this.#tools.start();
    else this.#tools.stop();
    this.#listeners.tell();
  }

  #react(state: PaintState, before: PaintState): void {
    if (before.hoveredItemId !== null && state.hoveredItemId !== before.hoveredItemId) {
      paper.project.getItem({match: (item: paper.Item) => item.id === before.hoveredItemId})?.remove();
    }
    if (state.format !== before.format) this.#changeFormat(state.format!, before.format);
    this.#tools.follow(this.state, before);
  }

  #changeFormat(format: CostumeFormat, before: CostumeFormat | null): void {
    const {mode} = this.state;
    if (isBitmap(format) !== isBitmapMode(mode)) {
      const next = counterpart(mode);
      if (!next) paintLog.error(`Mode not handled: ${mode}`);
      this.changeMode(next ?? (isBitmap(format) ? 'BIT_BRUSH' : 'BRUSH'));
    }
    if (this.status !== 'ready' || isBitmap(format) === isBitmap(before)) return;
    if (format === 'BITMAP' && isVector(before)) void this.#convertToBitmap();
    if (format === 'VECTOR' && isBitmap(before)) {
      // The tool puts down what still floats, which is no edit of its own.
      this.#setStatus('converting');
      this.clearSelectedItems();
      convertToVector();
      this.#endConversion(format);
    }
  }

  async #convertToBitmap(): Promise<void> {
    const left = this.costume;
    this.#setStatus('converting');
    this.clearSelectedItems();
    const pixels = await renderDrawing(this.#props.fontInlineFn).catch((error: unknown) => {
      paintLog.error('The drawing stays as it is:', error);
      return undefined;
    });
    if (left.aborted) return;
    if (pixels === undefined) {
      this.dispatch(actions.changeFormat('VECTOR_SKIP_CONVERT'));
      this.#setStatus('ready');
      return;
    }
    placePixels(pixels);
    this.#endConversion('BITMAP');
  }

  #endConversion(format: CostumeFormat): void {
    showFormat(format);
    this.#setStatus('ready');
    this.onUpdateImage();
  }

  #restore(step: 1 | -1, action: typeof actions.undo): void {
    const {stack, pointer} = this.state.undo;
    const {json, paintEditorFormat} = stack[pointer + step];
    const format = isBitmap(paintEditorFormat) ? 'BITMAP_SKIP_CONVERT' : 'VECTOR_SKIP_CONVERT';
    // What was selected at that time would take the next colour, though nothing shows that it is selected.
    const {hasNoSelection} = this.#tools;
    // The tool of the other format would take the new drawing for its own.
    const isConverted = isBitmap(format) !== isBitmap(this.state.format);
    if (isConverted) this.#setStatus('converting');
    this.clearHoveredItem();
    restoreDrawing(json);
    showFormat(format);
    this.dispatch(action(format));
    if (hasNoSelection) {
      deselectEverything();
      if (isBitmap(format)) settleFloating();
    }
    this.setSelectedItems();
    if (isConverted) this.#setStatus('ready');
    this.#report(false);
  }

  #report(isNewStep: boolean): void {
    if (this.status !== 'ready') {
      paintLog.warn('ignoring image update: still importing.');
      return;
    }
    if (this.#next) {
      this.#next.hasOwnEdits = true;
      return;
    }
    const {
      format,
      undo: {stack, pointer}
    } = this.state;
    this.#tools.dropPreview();
    if (!isNewStep && this.#opened?.json === stack[pointer].json) {
      this.#reporter.giveBack(this.#opened.file, this.#shownId, this.#props.onUpdateImage);
    } else {
      const board = isBitmap(format) ? readBoard() : null;
      const json = saveDrawing(board, stack[pointer]?.json);
      this.#reporter.report(json, board, this.#shownId, this.#props.onUpdateImage);
      const paintEditorFormat = board ? 'BITMAP' : 'VECTOR';
      if (isNewStep) this.dispatch(actions.takeSnapshot({json, paintEditorFormat}));
    }
    updateScrollBounds();
    this.publishView();
  }
}

/** Views are kept from the middle of the canvas, which may have another size when it opens again. */
function fromCorner(direction: 1 | -1): paper.Matrix {
  const {width, height} = paper.view.viewSize;
  return new paper.Matrix(1, 0, 0, 1, (direction * width) / 2, (direction * height) / 2);
}
