import {paper} from '../graphics';
import type {UndoEntry, UndoState} from '../state/types';
import {contextOf, makeCanvas} from './canvas';
import {describeItem} from './export-svg';
import {settleFloating} from './floating';
import {getDrawnItems} from './items';
import {isSame, joinItems} from './join-drawings';
import {findPixelChanges, repeatPixelChanges, toImage, toPixels, type Pixels} from './join-pixels';
import {cropPixels} from './lift';
import {composeBitmap, setBitmap, type PlacedPixels} from './pixels';
import {loadItem, saveItem, type SavedItem} from './saved-item';
import {getSelectedTopItems} from './selection';
import {restoreDrawing, type DrawingSnapshot} from './snapshot';

/** Somebody else has made one drawing of the other. */
export interface OthersChange {
  readonly before: DrawingSnapshot;
  readonly after: DrawingSnapshot;
}

const hasSameFormat = (a: DrawingSnapshot, b: DrawingSnapshot): boolean => !a.bitmap === !b.bitmap;

/** The steps of undo, one of which was changed by somebody else. The others take the change over when they are shown. */
export function followOthers({stack, pointer}: UndoState, change: OthersChange): UndoState {
  const {before, after} = change;
  const isOther = ({json}: UndoEntry): boolean => !hasSameFormat(json, after);
  // Pixels cannot go onto shapes, nor shapes onto pixels.
  const first = stack.slice(0, pointer).findLastIndex(isOther) + 1;
  const end = stack.findIndex((entry, i) => i > pointer && isOther(entry));
  return {
    pointer: pointer - first,
    stack: stack.slice(first, end < 0 ? undefined : end).map(entry => {
      if (entry.json === before) return {json: after, paintEditorFormat: entry.paintEditorFormat};
      const {changes = []} = entry;
      const last = changes.at(-1);
      return {
        ...entry,
        changes: last?.after === before ? [...changes.slice(0, -1), {...last, after}] : [...changes, change]
      };
    })
  };
}

/** Shows a step of undo, with what others have changed since. */
export function showStep({json, changes = []}: UndoEntry): void {
  if (!changes.length || json.bitmap) restoreDrawing(json);
  if (!changes.length) return;
  if (json.bitmap) {
    const joined = changes.reduce((present, {before, after}) => {
      const next = readPixels(after);
      return repeatPixelChanges(present, next, findPixelChanges(readPixels(before), next)) ?? next;
    }, readWhole());
    restoreDrawing(json);
    setBitmap(place(joined));
    return;
  }
  const items = changes.reduce(
    (present, {before, after}) => joinItems(before.items.map(describe), present, after.items.map(describe)),
    json.items.map(describe)
  );
  restoreDrawing({...json, items: items.map(({saved}) => saved)});
}

/** What was drawn between the two, for a drawing of the other format. */
export function takeNewItems(before: DrawingSnapshot, after: DrawingSnapshot): paper.Item[] {
  if (before === after || !hasSameFormat(before, after)) return [];
  if (!after.bitmap)
    return joinItems(before.items.map(describe), [], after.items.map(describe)).map(({saved}) => loadItem(saved));
  const next = readPixels(after);
  const drawn = repeatPixelChanges({...next, width: 0, height: 0}, next, findPixelChanges(readPixels(before), next));
  const raster = drawn && cropPixels(place(drawn));
  return raster ? [raster] : [];
}

/** Notes what is selected. Answers how to select it again when the drawing has been read anew. */
export function keepSelection(): () => void {
  const selected = getSelectedTopItems().map(item => ({
    text: describeItem(saveItem(item)),
    centre: item.bounds.center,
    // When reshaping, it may be one point, or one shape of a group.
    parts: partsOf(item).map(part => ({isSelected: part.selected, points: pointsOf(part).map(point => point.selected)}))
  }));
  return () => {
    for (const item of getDrawnItems()) {
      const near = selected.filter(({centre}) => centre.isClose(item.bounds.center, 0.1));
      // It takes long to describe all of a large drawing.
      if (!near.length) continue;
      const text = describeItem(saveItem(item));
      const parts = near.find(one => isSame(one.text, text))?.parts ?? [];
      partsOf(item).forEach((part, i) => {
        part.selected = parts[i]?.isSelected ?? false;
        for (const point of pointsOf(part)) if (parts[i]?.points[point.index]) point.selected = true;
      });
    }
  };
}

const partsOf = (item: paper.Item): paper.Item[] => [item, ...(item.children ?? []).flatMap(partsOf)];
const pointsOf = (item: paper.Item): paper.Segment[] => (item instanceof paper.Path ? item.segments : []);

const describe = (saved: SavedItem) => ({saved, ...describeItem(saved)});

/** What others see of the bitmap: also what floats above it. */
function readPixels(drawing: DrawingSnapshot): Pixels {
  restoreDrawing(drawing);
  settleFloating();
  return readWhole();
}

function place(pixels: Pixels): PlacedPixels {
  const canvas = makeCanvas(pixels.width, pixels.height);
  contextOf(canvas).putImageData(toImage(pixels), 0, 0);
  return {canvas, x: pixels.x, y: pixels.y};
}

function readWhole(): Pixels {
  const {canvas, x, y} = composeBitmap();
  return toPixels(contextOf(canvas).getImageData(0, 0, canvas.width, canvas.height), -x, -y);
}
