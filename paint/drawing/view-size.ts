import {paper} from '../graphics';
import {boundsOf, getDrawnItems} from './items';
import {getRaster} from './layers';
import {getOpaqueBounds, getOutside} from './pixels';
import {clampView, resetZoom, updateScrollBounds, zoomToFit} from './view';

/** Keeps the view as large as its canvas is shown. */
export function followSize(canvas: HTMLCanvasElement, onResize: () => void): () => void {
  const observer = new ResizeObserver(() => {
    const {clientWidth, clientHeight} = canvas;
    // Hidden canvases keep the view that they had.
    if (!clientWidth || !clientHeight) return;
    paper.view.viewSize = new paper.Size(clientWidth, clientHeight);
    updateScrollBounds(true);
    clampView();
    onResize();
  });
  observer.observe(canvas);
  return () => observer.disconnect();
}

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
