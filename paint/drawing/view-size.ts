import {paper} from '../graphics';
import {boundsOf, getDrawnItems} from './items';
import {getRaster} from './layers';
import {getOpaqueBounds, getOutside} from './pixels';
import {clampView, resetZoom, updateScrollBounds, zoomToFit} from './view';

/** Keeps the view as large as its canvas is shown, and what is in the middle there. */
export function followSize(canvas: HTMLCanvasElement, onResize: () => void): () => void {
  let middle = middleOf(canvas);
  const observer = new ResizeObserver(() => {
    const {clientWidth, clientHeight} = canvas;
    // Hidden canvases keep the view that they had.
    if (!clientWidth || !clientHeight) return;
    // The library has a size of its own for the view when the window changes, so its middle is not the one that was seen.
    const center = paper.view.viewToProject(middle);
    paper.view.viewSize = new paper.Size(clientWidth, clientHeight);
    paper.view.center = center;
    middle = middleOf(canvas);
    updateScrollBounds(true);
    clampView();
    onResize();
  });
  observer.observe(canvas);
  return () => observer.disconnect();
}

const middleOf = ({clientWidth, clientHeight}: HTMLCanvasElement): paper.Point =>
  new paper.Point(clientWidth / 2, clientHeight / 2);

/** Moves the view close to what the costume shows. */
export function showDrawing(isBitmap: boolean): void {
  const area = isBitmap ? getPixelBounds() : getItemBounds();
  if (area?.width && area.height) zoomToFit(area);
  else resetZoom();
}

const getItemBounds = (): paper.Rectangle | undefined => {
  const items = getDrawnItems();
  return items.length ? boundsOf(items) : undefined;
};

/** With some room around them. */
function getPixelBounds(): paper.Rectangle | undefined {
  const inside = getOpaqueBounds(getRaster());
  const outside = getOutside()?.bounds;
  if (!inside.area) return outside?.expand(100);
  return (outside ? inside.unite(outside) : inside).expand(100);
}
