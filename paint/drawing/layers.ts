import {paper} from '../graphics';
import {isBitmap, type CostumeFormat} from '../state/formats';
import {drawBackgrounds, drawCrosshair, drawOutline, type Backgrounds} from './backgrounds';
import {artBoard, boardCentre, workspace} from './board';
import {makeCanvas} from './canvas';

/** The layers from back to front, by the flag in their data. */
const flags = [
  'isBackgroundGuideLayer',
  'isRasterLayer',
  'isPaintingLayer',
  'isDragCrosshairLayer',
  'isOutlineLayer',
  'isGuideLayer'
] as const;
type LayerFlag = (typeof flags)[number];

let backgrounds: Backgrounds | undefined;

export const findLayer = (flag: LayerFlag): paper.Layer => paper.project.layers.find(layer => layer.data[flag])!;

/** The drawing. In a bitmap costume: what floats above its pixels while a tool works on it. */
export const getPaintingLayer = (): paper.Layer => findLayer('isPaintingLayer');
/** Takes previews, handles and all else that helps editing and never reaches the costume. */
export const getGuideLayer = (): paper.Layer => findLayer('isGuideLayer');
export const getDragCrosshairLayer = (): paper.Layer => findLayer('isDragCrosshairLayer');
export const getBackgroundGuideLayer = (): paper.Layer => findLayer('isBackgroundGuideLayer');
export const getRasterLayer = (): paper.Layer => findLayer('isRasterLayer');

/** The pixels of a bitmap costume on the art board; empty while the costume is a vector one. */
export const getRaster = (): paper.Raster => getRasterLayer().children.find(item => item.data.isRaster) as paper.Raster;

/** Hit tests and exports pass guide items over. */
export function setGuideItem(item: paper.Item): void {
  item.locked = true;
  item.guide = true;
}

export function buildLayers(format: CostumeFormat | null): void {
  paper.project.clear();
  for (const flag of flags) {
    const layer = new paper.Layer();
    layer.data[flag] = true;
  }
  backgrounds = drawBackgrounds(getBackgroundGuideLayer());
  drawCrosshair(getBackgroundGuideLayer(), 0.16);
  getBackgroundGuideLayer().locked = true;

  const raster = new paper.Raster(makeCanvas());
  raster.data.isRaster = true;
  raster.smoothing = 'off';
  raster.locked = true;
  raster.position = artBoard().center;
  getRasterLayer().addChild(raster);

  drawCrosshair(getDragCrosshairLayer(), 0.75);
  getDragCrosshairLayer().visible = false;
  drawOutline(findLayer('isOutlineLayer'));
  // Drawn anew only when something in it changed. What follows the pointer lies in the guide layer.
  getPaintingLayer().buffered = true;
  getPaintingLayer().activate();
  showFormat(format);
}

/** Shows the background of the format and cuts the drawing to the area that the format has. */
export function showFormat(format: CostumeFormat | null): void {
  if (!backgrounds) return;
  backgrounds.bitmap.visible = isBitmap(format);
  backgrounds.vector.visible = !isBitmap(format);
  const layer = getPaintingLayer();
  for (const mask of layer.children.filter(item => item.clipMask)) mask.remove();
  const mask = new paper.Path.Rectangle(isBitmap(format) ? artBoard() : workspace());
  setGuideItem(mask);
  layer.insertChild(0, mask);
  mask.clipMask = true;
}

/** Empties the costume and all that helped to edit it. */
export function clearDrawing(): void {
  getRaster().clear();
  for (const item of getRasterLayer().children.filter(child => !child.data.isRaster)) item.remove();
  for (const item of getPaintingLayer().children.filter(child => !child.clipMask)) item.remove();
  getGuideLayer().removeChildren();
}

export function applyTheme(theme: 'light' | 'dark'): void {
  backgrounds?.applyTheme(theme);
  const [border] = findLayer('isOutlineLayer').children;
  border.strokeColor = new paper.Color(theme === 'dark' ? '#555555' : '#FFFFFF');
}

/** The crosshairs keep their size on screen at every zoom. */
export function scaleCrosshairs(): void {
  for (const layer of [getBackgroundGuideLayer(), getDragCrosshairLayer()]) {
    const crosshair = layer.data.dragCrosshair as paper.Group;
    crosshair.matrix = new paper.Matrix().translate(boardCentre()).scale(1 / paper.view.zoom);
  }
}
