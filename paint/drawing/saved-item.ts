import {paper} from '../graphics';

/**
 * An item outside the drawing: for undo steps and copies. Pictures are not encoded but shared, since nobody paints into
 * the pictures of a drawing.
 */
export interface SavedItem {
  readonly json: string;
  readonly pictures: readonly Picture[];
}

export type Picture = HTMLCanvasElement | HTMLImageElement;

export const getPicture = (raster: paper.Raster): Picture => (raster.image as HTMLImageElement | null) ?? raster.canvas;

export function getRasters(item: paper.Item): paper.Raster[] {
  if (item instanceof paper.Raster) return [item];
  return item instanceof paper.Group ? item.children.flatMap(getRasters) : [];
}

export function saveItem(item: paper.Item): SavedItem {
  const rasters = getRasters(item);
  // Members of their own hide the inherited ones, which would encode the picture.
  for (const raster of rasters) {
    Object.defineProperty(raster, 'source', {value: null, configurable: true});
    Object.defineProperty(raster, 'size', {value: new paper.Size(0, 0), configurable: true});
  }
  try {
    return {json: item.exportJSON(), pictures: rasters.map(getPicture)};
  } finally {
    for (const raster of rasters as {source?: unknown; size?: unknown}[]) {
      delete raster.source;
      delete raster.size;
    }
  }
}

/** A new item, not yet in the drawing. */
export function loadItem({json, pictures}: SavedItem): paper.Item {
  const item = (paper as unknown as {Base: {importJSON(json: string): paper.Item}}).Base.importJSON(json);
  for (const [i, raster] of getRasters(item).entries()) raster.image = pictures[i] as HTMLImageElement;
  return item;
}
