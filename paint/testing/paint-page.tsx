/*
 * Mounts the paint editor over the whole page and exports what a script needs to drive it and
 * check the outcome. One React root and one redux store serve all calls: `show` renders into them,
 * `open` does the same and then waits on the undo stack, and image reports land in `edits` unless
 * the caller passes a handler of its own. The remaining helpers make pictures, measure or compare
 * them as the browser paints them, and time strokes, for which a costume has to be open.
 */
import {createRoot} from 'react-dom/client';
import {flushSync} from 'react-dom';
import {IntlProvider} from 'react-intl';
import {Provider} from 'react-redux';
import {combineReducers, createStore} from 'redux';
import {loadFonts} from '../../costume-image/fonts';
import {inlineSvgFonts} from '../../costume-image/inline-fonts';
import {messagesOf} from '../../ui/locales/catalogue';
import '../../ui/styles/page';
import {applyTheme} from '../../ui/themes/detect-theme';
import {Theme} from '../../ui/themes/theme';
import {paintOn} from '../drawing/canvas';
import {getPaintingLayer, getRaster} from '../drawing/layers';
import {makeBrushStamp, stampLine} from '../drawing/stamps';
import {findOpaque} from '../drawing/find-opaque';
import {openEditors, type Editor} from '../editor';
import {paper} from '../graphics';
import PaintEditor, {ScratchPaintReducer, type PaintEditorProps} from '../index';

export {paper};
export {ScratchPaintReducer};
export * as loader from '../loader';
export * as stamps from '../drawing/stamps';
export * as flood from '../drawing/flood';
export * as floating from '../drawing/floating';
export * as canvas from '../drawing/canvas';
export * as lift from '../drawing/lift';
export * as items from '../drawing/items';
export * as layers from '../drawing/layers';
export * as selection from '../drawing/selection';
export * as style from '../drawing/style';
export * as pixels from '../drawing/pixels';
export * as actions from '../state/actions';

export interface Edit {
  readonly isVector: boolean;
  readonly image: string | ImageData;
  readonly x: number;
  readonly y: number;
  readonly imageId: string;
}

/** Everything that the editor reported. */
export const edits: Edit[] = [];
export const store = createStore(combineReducers({scratchPaint: ScratchPaintReducer as never}));
export const state = () => (store.getState() as any).scratchPaint as ReturnType<typeof ScratchPaintReducer>;

let locale = 'en';

/** How everything looks from the next `show` on. */
export function setLook(theme: 'light' | 'dark', language = 'en'): void {
  applyTheme(Theme.defaults[theme]);
  locale = language;
}

// Importers wait for this top-level await, so `root` exists before anybody can call `show`.
await loadFonts();
setLook('light');
const place = document.createElement('div');
place.style.cssText = 'position: fixed; inset: 0';
document.body.append(place);
const root = createRoot(place);

/** Shows the paint editor alone, over the whole page, or gives it other properties. */
export function show(props: Partial<PaintEditorProps>): void {
  // Nothing carries over from an earlier call: a property left out goes back to its default here,
  // or to being absent.
  const all: PaintEditorProps = {
    imageId: 'one',
    name: 'costume',
    zoomLevelId: 'sprite',
    onUpdateName: () => {},
    onUpdateImage: (isVector: boolean, image: string | ImageData, x: number, y: number, imageId: string) =>
      void edits.push({isVector, image, x, y, imageId}),
    ...props
  };
  // Commits before returning, so the caller can look at the page at once. Later calls update the
  // mounted editor, as the element types stay the same.
  flushSync(() =>
    root.render(
      <Provider store={store}>
        <IntlProvider locale={locale} messages={messagesOf(locale)} onError={() => {}}>
          <PaintEditor {...all} />
        </IntlProvider>
      </Provider>
    )
  );
}

export const hide = (): void => flushSync(() => root.render(null));

/** Shows another costume and waits until it can be edited, or cannot be read. */
export async function open(props: Partial<PaintEditorProps>): Promise<void> {
  // Compared by identity below: a snapshot or a clearing puts a new array in the state, while undo
  // and redo keep the array.
  const before = state()?.undo?.stack;
  show(props);
  // A cleared stack is not enough, the first snapshot has to be in it. Properties that lead to no
  // new snapshot would keep this waiting for good.
  while (state().undo.stack === before || !state().undo.stack.length) await new Promise(requestAnimationFrame);
}

/**
 * Undefined while no editor is open, whatever the type says.
 */
export const editor = (): Editor => [...openEditors][0];
/** Reports the drawing as it is, as addons do. */
export const report = (): void => editor().onUpdateImage();

/** The address of a PNG with stripes up to its edges. */
export function drawPicture(width: number, height: number): string {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, {width, height});
  const context = canvas.getContext('2d')!;
  for (let x = 0; x < width; x++) {
    // One column per hue: a width of 4 gives 0, 90, 180 and 270 degrees.
    context.fillStyle = `hsl(${(360 * x) / width} 80% 50%)`;
    context.fillRect(x, 0, 1, height);
  }
  return canvas.toDataURL();
}

interface Placed {
  readonly svg: string;
  readonly x: number;
  readonly y: number;
}

/** Width and height of what is painted at so many pixels a unit: within the picture's frame, and without that. */
export async function measurePainted(svg: string, scale = 2): Promise<[framed: number[], all: number[]]> {
  const picture = new DOMParser().parseFromString(svg, 'image/svg+xml').documentElement;
  const [width, height] = ['width', 'height'].map(name => Math.ceil(Number(picture.getAttribute(name))));
  const edge = 20;
  const [allWidth, allHeight] = [width + 2 * edge, height + 2 * edge];
  // Widens the view by the edge on all sides and replaces any viewBox of the picture, so its frame
  // is taken to start at 0 0. Paint further out than 20 units is cut off.
  picture.setAttribute('viewBox', `${-edge} ${-edge} ${allWidth} ${allHeight}`);
  picture.setAttribute('width', String(scale * allWidth));
  picture.setAttribute('height', String(scale * allHeight));
  const image = new Image();
  image.src = `data:image/svg+xml;utf8,${encodeURIComponent(inlineSvgFonts(picture.outerHTML))}`;
  await image.decode();
  const context = new OffscreenCanvas(scale * allWidth, scale * allHeight).getContext('2d')!;
  context.drawImage(image, 0, 0);
  // For a picture of 30 by 10 at scale 2 the canvas is 140 by 100, and the framed part starts at
  // 40, 40 and is 60 by 20.
  const measure = (from: number, across: number, down: number): number[] => {
    const painted = findOpaque(context.getImageData(from, from, across, down).data, across, down)!;
    return [painted.width, painted.height];
  };
  return [measure(scale * edge, scale * width, scale * height), measure(0, scale * allWidth, scale * allHeight)];
}

/** The share of pixels that differ visibly when both pictures are drawn by the browser, centre on centre. */
export async function compare(...pictures: [Placed, Placed]): Promise<number> {
  const [a, b] = await Promise.all(
    pictures.map(async ({svg, x, y}) => {
      const root = new DOMParser().parseFromString(svg, 'image/svg+xml').documentElement;
      // Shows 200 units at two pixels each, with the point x, y of either picture at pixel 200,
      // 200, so different origins do not count as differences.
      for (const [name, value] of Object.entries({width: 400, height: 400, viewBox: `${x - 100} ${y - 100} 200 200`})) {
        root.setAttribute(name, String(value));
      }
      const image = new Image();
      image.src = `data:image/svg+xml;utf8,${encodeURIComponent(inlineSvgFonts(root.outerHTML))}`;
      await image.decode();
      const context = new OffscreenCanvas(400, 400).getContext('2d')!;
      context.drawImage(image, 0, 0);
      return context.getImageData(0, 0, 400, 400).data;
    })
  );
  let different = 0;
  let drawn = 0;
  for (let i = 0; i < a.length; i += 4) {
    if (a[i + 3] || b[i + 3]) drawn++;
    // Colours are weighted by their alpha first, so that the colour of an invisible pixel does not
    // matter. Red 255 at alpha 51 counts as 51; against an empty pixel neither that nor the alpha
    // exceeds 60, so the two pass as alike.
    if (
      [0, 1, 2, 3].some(
        channel =>
          Math.abs(
            a[i + channel] * (channel < 3 ? a[i + 3] / 255 : 1) - b[i + channel] * (channel < 3 ? b[i + 3] / 255 : 1)
          ) > 60
      )
    )
      different++;
  }
  // The share is of pixels painted in at least one picture; if both are empty, it is NaN.
  return different / drawn;
}

/** A drawing of as many shapes. */
export function drawPaths(count: number): string {
  const shapes = Array.from({length: count}, (_, i) => {
    // Spreads the shapes without randomness, so the same count gives the same drawing. Shape 12
    // starts at 4, 316, and its 40 units of height still fit into 360.
    const [x, y] = [(i * 37) % 440, (i * 53) % 320];
    const outline = `M${x} ${y}c10 0 20 10 20 20s-10 20-20 20-20-10-20-20 10-20 20-20z`;
    return `<path d="${outline}" fill="hsl(${i % 360} 70% 60%)" stroke="#333"/>`;
  });
  return `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="360">${shapes.join('')}</svg>`;
}

/** Draws strokes across the costume. Answers for how long each kept the page busy: the report and the next picture. */
export async function timeStrokes(count: number): Promise<number[]> {
  const times: number[] = [];
  for (let i = 0; i < count; i++) {
    const from = [(i * 97) % 960, 0];
    const to = [960 - ((i * 61) % 960), 720];
    const isBitmap = state().format!.startsWith('BITMAP');
    // The time covers laying the stroke too, but not the wait for the next frame. Strokes stay, so
    // later ones are timed on a fuller costume.
    const start = performance.now();
    if (isBitmap) {
      const stamp = makeBrushStamp(10, `hsl(${i * 40} 90% 50%)`);
      stampLine(paintOn(getRaster()), stamp, {x: from[0], y: from[1]}, {x: to[0], y: to[1]});
    } else {
      getPaintingLayer().addChild(new paper.Path({segments: [from, to], strokeColor: 'red', strokeWidth: 10}));
    }
    report();
    paper.view.update();
    times.push(performance.now() - start);
    await new Promise(requestAnimationFrame);
  }
  return times;
}
