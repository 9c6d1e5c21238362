import type {Page} from 'playwright-core';
import type * as PaintPage from './paint-page';

declare global {
  interface Window {
    bench: typeof PaintPage;
  }
}

export type Place = readonly [x: number, y: number];

/** Works the paint editor of a test page with the mouse. Places are in stage units from the rotation centre on. */
export function drivePaint(page: Page) {
  let opened = 0;

  const onScreen = ([x, y]: Place): Promise<Place> =>
    page.evaluate(
      ([right, down]) => {
        const {paper} = window.bench;
        const place = paper.view.projectToView(new paper.Point(480 + 2 * right, 360 + 2 * down));
        const canvas = document.querySelector('canvas')!.getBoundingClientRect();
        return [canvas.x + place.x, canvas.y + place.y] as const;
      },
      [x, y] as const
    );

  return {
    onScreen,

    /** A costume with the shapes in it, or as pixels, in the middle of the view. */
    async open(content = '', isBitmap = false): Promise<void> {
      const imageId = `drawn ${++opened}`;
      await page.evaluate(
        async ([id, shapes, asPixels]) => {
          const {bench} = window;
          const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="360">${shapes}</svg>`;
          const picture = asPixels
            ? {imageFormat: 'png', image: bench.drawPicture(1, 1)}
            : {imageFormat: 'svg', image: svg, rotationCenterX: 240, rotationCenterY: 180};
          await bench.open({...picture, imageId: id});
          bench.edits.splice(0);
        },
        [imageId, content, isBitmap] as const
      );
      // Whole pixels, so that places are exact.
      await page.evaluate(() => {
        const {paper} = window.bench;
        const {width, height} = paper.view.viewSize;
        paper.view.matrix = new paper.Matrix(1, 0, 0, 1, Math.round(width / 2) - 480, Math.round(height / 2) - 360);
      });
    },

    /** Starts the tool of the mode, after changing its options by the actions of the state. */
    choose: (mode: string, options: Readonly<Record<string, unknown>> = {}): Promise<void> =>
      page.evaluate(
        ([next, changes]) => {
          const {actions, editor} = window.bench;
          editor().changeMode(next as never);
          for (const [action, value] of Object.entries(changes)) {
            editor().dispatch((actions as unknown as Record<string, (argument: unknown) => never>)[action](value));
          }
        },
        [mode, options] as const
      ),

    async press(place: Place): Promise<void> {
      await page.mouse.move(...(await onScreen(place)));
      await page.mouse.down();
    },

    async moveTo(place: Place, steps = 4): Promise<void> {
      await page.mouse.move(...(await onScreen(place)), {steps});
    },

    async drag(places: readonly Place[], key?: string): Promise<void> {
      await this.press(places[0]);
      if (key) for (const one of key.split('+')) await page.keyboard.down(one);
      for (const place of places.slice(1)) await this.moveTo(place);
      await page.mouse.up();
      if (key) for (const one of key.split('+')) await page.keyboard.up(one);
    },

    async click(place: Place): Promise<void> {
      await page.mouse.click(...(await onScreen(place)));
    },

    /** All at once, so that a busy machine does not make two clicks of it. */
    async doubleClick(place: Place): Promise<void> {
      await page.mouse.move(...(await onScreen(place)));
      await Promise.all([page.mouse.down(), page.mouse.up(), page.mouse.down(), page.mouse.up()]);
    },

    /** The drawn items, bottom first: kind, place and size in stage units, number of points, fill and outline. */
    drawn: (): Promise<string[]> =>
      page.evaluate(() => {
        const {items, paper} = window.bench;
        const color = (value?: paper.Color | null) => (value?.gradient ? 'gradient' : (value?.toCSS(true) ?? '-'));
        return items.getDrawnItems().map(item => {
          const {x, y, width, height} = item.bounds;
          const points = item instanceof paper.Path ? [`${item.segments.length}${item.closed ? '' : ' open'}`] : [];
          return [
            item.className,
            ...[(x - 480) / 2, (y - 360) / 2, width / 2, height / 2].map(Math.round),
            ...points,
            color(item.fillColor),
            color(item.strokeColor)
          ].join(' ');
        });
      }),

    /** Red, green, blue and alpha of the last reported bitmap at the places. */
    pixels: (...places: readonly Place[]): Promise<string[]> =>
      page.evaluate(all => {
        const {image, x, y} = window.bench.edits.at(-1)!;
        if (typeof image === 'string') throw new Error('a vector costume');
        return all.map(([right, down]) => {
          const [column, row] = [Math.round(2 * right + x), Math.round(2 * down + y)];
          const isInside = column >= 0 && row >= 0 && column < image.width && row < image.height;
          const at = 4 * (row * image.width + column);
          return isInside ? image.data.slice(at, at + 4).join(' ') : '0 0 0 0';
        });
      }, places),

    edits: (): Promise<number> => page.evaluate(() => window.bench.edits.length),
    undo: (): Promise<void> => page.evaluate(() => window.bench.editor().undo())
  };
}
