import type {Store} from 'redux';
import {Listeners} from '../common/listeners';
import {setArtBoard} from './drawing/board';
import {convertToVector, placePixels, renderDrawing} from './drawing/convert';
import {writeSaved} from './drawing/export-svg';
import {noteOpened, type Drawing} from './drawing/join-drawings';
import {getDrawnItems, getTopItem} from './drawing/items';
import {buildLayers, getDragCrosshairLayer, getPaintingLayer, showFormat} from './drawing/layers';
import {readCostume, type ReadCostume} from './drawing/open-costume';
import {followOthers, keepSelection, showStep, takeNewItems} from './drawing/others-changes';
import {settleFloating} from './drawing/floating';
import {deselectEverything, getSelectedDrawnItems, selectWithContainers} from './drawing/selection';
import {readBoard} from './drawing/pixels';
import {saveDrawing, type DrawingSnapshot} from './drawing/snapshot';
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

interface Coming {
  readonly costume: Promise<ReadCostume>;
  read?: ReadCostume;
}
type PaintStore = Store<{scratchPaint?: PaintState}>;

/** The editors on the page: one, or none. */
export const openEditors = new Set<Editor>();

/** Await it before the project is saved: then every costume has what was drawn on it. */
export async function finishEdits(): Promise<void> {
  for (const editor of openEditors) void editor.finish();
  await allReported();
}

/** As if the pointer and the keys were released: what is drawn with them so far can be finished then. */
export function endGestures(): void {
  for (const editor of openEditors) editor.endGesture();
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
  /** The drawing as its costume has it: the last step that was reported. */
  #reported: DrawingSnapshot | null = null;
  /** The picture that others have made of the costume, from when they did so until it is shown. */
  #next: Coming | null = null;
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

  /** As if the pointer had never been pressed. */
  readonly dropGesture = (): void => {
    const before = this.#tools.forgetGesture();
    if (!before) return;
    const drawn = getDrawnItems();
    const selected = before.selectedItems.map(item => drawn.indexOf(getTopItem(item)));
    // What was typed before is a step since the press, and stays.
    if (before.textEditTarget === null) this.dispatch(actions.changeUndo(before.undo));
    this.#setStatus('converting');
    this.#showStep(0);
    getDragCrosshairLayer().visible = false;
    deselectEverything();
    this.#setStatus('ready');
    const isFloating = isBitmap(this.state.format);
    if (isFloating && !selected.length) settleFloating();
    for (const [i, item] of getDrawnItems().entries())
      if (isFloating || selected.includes(i)) selectWithContainers(item, true);
    this.setSelectedItems();
    this.#reportRest(false);
    this.catchUp();
  };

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
    this.#finishWork();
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
    this.#finishWork();
    if (this.#next) {
      await this.#next.costume;
      this.catchUp(true);
    }
    this.#reportRest(true);
    await allReported();
  };

  get isInGesture(): boolean {
    return this.#tools.isInGesture;
  }

  #finishWork(): void {
    for (const finish of [...this.#unfinished]) finish();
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
      // The next editor has nothing to pick from before it has a drawing.
      this.dispatch(actions.deactivateEyeDropper());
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
    this.#next = null;
    void this.finish();
    this.#tools.stop();
    this.#reportRest(true);
  }

  #saveView(id = this.#props.zoomLevelId): void {
    if (!id || this.#isViewStale) return;
    // Another stage size forgets all views, and with them whose turn it is.
    this.dispatch(actions.setZoomLevelId(id));
    this.dispatch(actions.saveZoomLevel(paper.view.matrix.prepended(fromCorner(-1))));
  }

  async #open(): Promise<void> {
    this.#leave();
    this.#forgetSteps();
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
  }

  #forgetSteps(): void {
    this.#reported = null;
    for (const clear of [actions.clearUndo, actions.clearPasteOffset]) this.dispatch(clear());
  }

  /** Somebody else has changed the costume. */
  async #follow(): Promise<void> {
    const next: Coming = {costume: readCostume(this.#props)};
    this.#next = next;
    const read = await next.costume;
    if (this.#next !== next) return;
    next.read = read;
    this.catchUp();
  }

  /** Shows what others have made of the costume, with what was drawn here meanwhile: when nothing is under way. */
  catchUp(isUrgent = false): void {
    const next = this.#next;
    const isBusy = this.#tools.isInGesture || this.#unfinished.size > 0;
    if (!next?.read || (isBusy && !isUrgent)) return;
    const {read} = next;
    delete next.read;
    const selectAgain = keepSelection();
    this.#tools.stop();
    this.#next = null;
    const {stack, pointer} = this.state.undo;
    const [before, now] = [this.#reported!, stack[pointer].json];
    const isConverted = [before, now].some(({bitmap}) => Boolean(bitmap) !== isBitmap(read.format));
    const drawn = isConverted ? takeNewItems(before, now) : [];
    this.#leave();
    // Nothing leads from pixels to the steps in which there were shapes.
    if (isConverted || read.isDamaged) this.#forgetSteps();
    this.#show(read);
    if (!isBitmap(read.format)) {
      selectAgain();
      this.setSelectedItems();
    }
    if (!drawn.length) return this.#reportRest(false);
    getPaintingLayer().addChildren(drawn);
    if (isBitmap(read.format)) settleFloating();
    return this.#report(true);
  }

  #show(costume: ReadCostume): void {
    const {imageId, zoomLevelId} = this.#props;
    costume.place();
    this.#shownId = imageId;
    this.dispatch(actions.changeFormat(costume.format));
    showFormat(costume.format);
    const before = this.#reported;
    const json = saveDrawing(isBitmap(costume.format) ? readBoard() : null, before ?? undefined);
    this.#opened = costume.file ? {json, file: costume.file} : null;
    if (costume.file) noteOpened(costume.file.svg, () => writeSaved(json.items));
    this.#reported = json;
    if (before) {
      this.dispatch(actions.changeUndo(followOthers(this.state.undo, {before, after: json})));
      const {stack, pointer} = this.state.undo;
      // Something was drawn here meanwhile.
      if (stack[pointer].json !== json) this.#showStep(0);
      deselectEverything();
    } else this.dispatch(actions.takeSnapshot({json, paintEditorFormat: costume.format}));
    if (this.#isViewStale) this.#showView(zoomLevelId === undefined ? undefined : this.state.zoomLevels[zoomLevelId]);
    updateScrollBounds();
    this.publishView();
    this.#setStatus(costume.isDamaged ? 'damaged' : 'ready');
    paintPoints.costumeOpened.run(imageId);
  }

  /** Puts the step that is so far from the present one into the drawing, and keeps it as it then is. */
  #showStep(distance: -1 | 0 | 1): void {
    const {stack, pointer} = this.state.undo;
    const entry = stack[pointer + distance];
    showStep(entry);
    if (!entry.changes) return;
    const json = saveDrawing(entry.json.bitmap ? readBoard() : null, entry.json);
    const shown = {json, paintEditorFormat: entry.paintEditorFormat};
    this.dispatch(actions.changeUndo({pointer, stack: stack.with(pointer + distance, shown)}));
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
    const {paintEditorFormat} = stack[pointer + step];
    const format = isBitmap(paintEditorFormat) ? 'BITMAP_SKIP_CONVERT' : 'VECTOR_SKIP_CONVERT';
    // What was selected at that time would take the next colour, though nothing shows that it is selected.
    const {hasNoSelection} = this.#tools;
    // The tool of the other format would take the new drawing for its own, and start with what is selected in it.
    const isConverted = isBitmap(format) !== isBitmap(this.state.format);
    if (isConverted) this.#setStatus('converting');
    this.clearHoveredItem();
    this.#showStep(step);
    showFormat(format);
    this.dispatch(action(format));
    if (hasNoSelection || isConverted) {
      deselectEverything();
      if (isBitmap(format)) settleFloating();
    } else if (isBitmap(format)) {
      // What floats but is not selected, as a text while it is typed, would be put down as a new step.
      for (const item of getDrawnItems()) selectWithContainers(item, true);
    }
    this.setSelectedItems();
    if (isConverted) this.#setStatus('ready');
    this.#report(false);
  }

  #report(isNewStep: boolean, mustGo = false): void {
    if (this.status !== 'ready') {
      paintLog.warn('ignoring image update: still importing.');
      return;
    }
    const {
      format,
      undo: {stack, pointer}
    } = this.state;
    this.#tools.dropPreview();
    const isOpened = !isNewStep && this.#opened?.json === stack[pointer].json;
    const board = isBitmap(format) && !isOpened ? readBoard() : null;
    const json = isOpened ? stack[pointer].json : saveDrawing(board, stack[pointer]?.json);
    if (isNewStep) this.dispatch(actions.takeSnapshot({json, paintEditorFormat: board ? 'BITMAP' : 'VECTOR'}));
    // What others have drawn comes first. Then both go to the costume.
    if (mustGo || !(this.#next || this.#props.isOutdated?.(this.#shownId))) {
      this.#reported = isNewStep ? json : stack[pointer].json;
      if (isOpened) this.#reporter.giveBack(this.#opened!.file, this.#shownId, this.#props.onUpdateImage);
      else this.#reporter.report(json, board, this.#shownId, this.#props.onUpdateImage);
    }
    updateScrollBounds();
    this.publishView();
  }

  /** What was drawn while a picture of others was on its way. */
  #reportRest(mustGo: boolean): void {
    const {stack, pointer} = this.state.undo;
    if (this.status === 'ready' && stack[pointer].json !== this.#reported) this.#report(false, mustGo);
  }
}

/** Views are kept from the middle of the canvas, which may have another size when it opens again. */
function fromCorner(direction: 1 | -1): paper.Matrix {
  const {width, height} = paper.view.viewSize;
  return new paper.Matrix(1, 0, 0, 1, (direction * width) / 2, (direction * height) / 2);
}
