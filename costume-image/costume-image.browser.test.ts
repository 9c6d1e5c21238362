/*
 * Checks in a real browser how drawings are sanitised, loaded, flattened, drawn and prepared for
 * other programs, and how bitmaps are brought to costume size. One page is opened before the first
 * test and shared by them all, so fonts and frames that one test leaves there are still present in
 * the next. Texts travel into the page as arguments, the work happens there through
 * `window.bench`, and only plain values come back for the expectations, which run outside the
 * page.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, describe, expect, it} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../testing/browser';

let bench: BrowserBench;
let page: Page;
beforeAll(async () => {
  bench = await startBrowserBench();
  page = await bench.open('costume-image/test-page.ts');
});
afterAll(() => bench.close());

/**
 * Only the types are imported, which leaves nothing at run time: the module itself runs in the
 * page, and this merely lets the callbacks below be checked against it.
 */
type Module = typeof import('./test-page');
declare const window: Window & typeof globalThis & {bench: Module};
/**
 * Passing an empty string for the attributes gives a drawing with neither size nor view box, which
 * some tests below need.
 */
const svg = (content: string, attributes = 'viewBox="0 0 100 50"'): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" ${attributes}>${content}</svg>`;

describe('sanitising', () => {
  // The callback is sent to the page as source, so it sees nothing of this file's variables and
  // must get the text as its argument. A refusal arrives here as a rejected promise.
  const clean = (text: string): Promise<string> =>
    page.evaluate(t => window.bench.sanitizeSvg.sanitizeSvgText(t), text);

  it('removes what runs or reaches outside, and keeps the drawing', async () => {
    // Harmful and harmless forms stand side by side, such as a `use` of `#a` and one of another
    // host, so that dropping every `use` or `image` would fail the test as well.
    const dirty = svg(`<script>alert(1)</script>
      <rect id="a" width="5" height="5" onclick="alert(1)" style="fill:url(https://x.invalid/a)"/>
      <use href="#a"/><use href="https://x.invalid/#a"/>
      <image href="https://x.invalid/i.png"/><image href="data:image/png;base64,AA=="/>
      <a href="javascript:alert(1)"><circle r="4"/></a><foreignObject><iframe src="https://x.invalid"/></foreignObject>
      <style>@import url(https://x.invalid/s.css); .b { fill: red; background: url("https://x.invalid/b") }</style>`);
    const result = await clean(`${dirty}<!--rotationCenter:1:2-->`);
    // Every outside reference names the same host, whether in an attribute, a style sheet, an
    // import or a frame, so one search for `x.invalid` covers them all.
    for (const part of ['script', 'alert', 'x.invalid', 'onclick', 'foreignObject', '@import'])
      expect(result).not.toContain(part);
    // `fill: red` comes from the very rule whose background reaches outside, so the rule must
    // outlive that declaration. The rotation centre stands behind the closing tag and has to
    // survive too.
    for (const part of ['<rect', 'href="#a"', 'data:image/png', '<circle', 'fill: red', '<!--rotationCenter:1:2-->'])
      expect(result).toContain(part);
  });

  it('keeps style sheets and shapes in whatever form they were written', async () => {
    const result = await clean(`<s:svg xmlns:s="http://www.w3.org/2000/svg">
      <s:style><![CDATA[g > .c { fill: #00c }]]></s:style><s:g><s:rect class="c"/></s:g></s:svg>`);
    // The prefix `s:` is gone from every element, and the CDATA section has become ordinary text,
    // in which `>` is written as `&gt;`.
    expect(result).toMatch(/^<svg[^]*<style>g &gt; .c \{ fill: #00c \}<\/style>[^]*<g><rect class="c"\/>/);
  });

  it('refuses at once what unfolds into millions of shapes', async () => {
    const levels = [1, 2, 3, 4, 5, 6, 7, 8, 9];
    const nested = (each: (level: number) => string): string => levels.map(each).join('');
    // Each level uses the one below ten times, so nine levels unfold into 10^9 copies of `a0` from
    // only 90 `use` elements. Groups are drawn where they stand, so nothing has to refer to `a9`.
    const use = nested(n => `<g id="a${n}">${`<use href="#a${n - 1}"/>`.repeat(10)}</g>`);
    const mask = nested(
      n => `<mask id="a${n}">${`<rect width="9" height="9" mask="url(#a${n - 1})"/>`.repeat(10)}</mask>`
    );
    const styled = nested(n => `<pattern id="a${n}">${`<rect class="b${n}"/>`.repeat(10)}</pattern>`);
    // Here the chain runs through style rules: a rectangle of class `b9` is filled with pattern
    // `a8`, and so on down. It shows only to a count that applies the style sheet.
    const rules = levels.map(n => `.b${n} { fill: url("#a${n - 1}") }`).join('');
    const large = (how: string): string => `<rect width="480" height="360" ${how}/>`;
    // The same nesting inside an embedded picture, where the outer drawing has a single `image`
    // element.
    const inner = `data:image/svg+xml;base64,${btoa(svg(`${use}<rect id="a0"/>`))}`;
    // The first four grow by nesting. The last three have few shapes but costly filters: fifty
    // blurred rectangles of 480 by 360, or one rectangle with 50 × 10 = 500 octaves of turbulence.
    const bombs = [
      `<rect id="a0"/>${use}`,
      `${mask}<rect mask="url(#a9)"/>`,
      `<style>${rules}</style>${styled}<rect fill="url(#a9)"/>`,
      `<image href="${inner}"/>`,
      `<filter id="f"><feGaussianBlur stdDeviation="30"/></filter>${large('filter="url(#f)"').repeat(50)}`,
      large('style="filter: blur(30px)"').repeat(50),
      `<filter id="f">${'<feTurbulence numOctaves="10"/>'.repeat(50)}</filter>${large('filter="url(#f)"')}`
    ];
    const start = performance.now();
    // If a bomb were let through, its cleaned text would lack the message, so both a wrong success
    // and a different error fail here.
    for (const bomb of bombs) expect(await clean(svg(bomb)).catch(String)).toContain('too many shapes');
    // In milliseconds, for all seven bombs together: the refusal has to come from counting, not
    // from unfolding the shapes first.
    expect(performance.now() - start).toBeLessThan(10_000);
    // A crowd of the same figure is an ordinary drawing, and so is one that names itself.
    const crowd = svg(
      `<g id="a">${'<path d="M0 0"/>'.repeat(20)}</g>${'<use href="#a"/>'.repeat(2000)}<g id="b"><use href="#b"/></g>`
    );
    // 2,000 uses of 20 paths are 40,000 shapes and must still pass. Group `b` uses itself, so a
    // count that followed references without noticing circles would not end.
    expect(await clean(crowd)).toContain('<use');
    const shadow = '<filter id="f"><feDropShadow stdDeviation="2"/></filter>';
    // 200 shadows on 20 by 20 units cover 80,000 square units, less than half of a single 480 by
    // 360 rectangle. Filters must therefore be weighed by area, not merely counted.
    const icons = `${shadow}${'<rect width="20" height="20" filter="url(#f)"/>'.repeat(200)}`;
    expect(await clean(svg(icons, 'viewBox="0 0 480 360"'))).toContain('feDropShadow');
  });

  it('reads texts without an end in no time', async () => {
    const start = performance.now();
    // Openings that are never closed, and very long runs of spaces. A search that ran to the end
    // of the text from each of 200,000 places would need time that grows with the square of the
    // length.
    const texts = [
      `<svg xmlns="http://www.w3.org/2000/svg">${'<![CDATA['.repeat(200_000)}`,
      '<svg a '.repeat(50_000),
      svg(`<rect fill="url(${' '.repeat(200_000)}#a)"/><image/>`),
      svg(`<rect fill="url(${' '.repeat(200_000)}"/><use/>`)
    ];
    // Whether a text is cleaned or refused does not matter here, only that an answer comes soon.
    for (const text of texts) await clean(text).catch(() => {});
    expect(performance.now() - start).toBeLessThan(15_000);
  });

  it('leaves plain drawings alone, and refuses what is none', async () => {
    const plain = svg('<path d="M0 0&#xA;L5 5" fill="url(#g)"/>');
    // The same text to the character, with the escaped line break and a fill that names a gradient
    // which isn't there.
    expect(await clean(plain)).toBe(plain);
    // What word processors and drawing programs leave behind.
    for (const odd of [svg('<text>a\u000bb</text>'), svg('<g sketch:type="MSPage"/>')]) {
      const result = await clean(odd);
      // `DOMParser` does not throw on broken XML but answers with a document that contains
      // `parsererror`. A vertical tab and an undeclared prefix would both cause one if they were
      // left in.
      const isRead = await page.evaluate(
        text => !new DOMParser().parseFromString(text, 'image/svg+xml').querySelector('parsererror'),
        result
      );
      expect(isRead, result).toBe(true);
    }
    expect(await clean('<html><body>x</body></html>').catch(String)).toContain('Document does not appear to be SVG.');
  });
});

describe('loading', () => {
  // Loading and serialising happen in one call because the loaded drawing is an object of the page
  // and could not come back as it is.
  const load = (text: string, fromScratch2 = false): Promise<string> =>
    page.evaluate(
      ([t, old]) => window.bench.serializeSvgToString(window.bench.loadSvgString(t as string, old as boolean)),
      [text, fromScratch2]
    );

  it('mends missing namespaces and view boxes', async () => {
    // The prefixes `xlink` and `i` are undeclared and XML does not know `&nbsp;`, yet the drawing
    // must load. Its view box comes from the width and height.
    expect(await load('\n<svg width="20px" height="10"><use xlink:href="#a"/><i:x/>&nbsp;</svg>')).toMatch(
      /viewBox="0 0 20 10"/
    );
    // A width of 100% says nothing in pixels, so the view box is measured from what is drawn: the
    // rectangle at 5, 6.
    expect(await load(svg('<rect x="5" y="6" width="20" height="10"/>', 'width="100%"'))).toMatch(
      /viewBox="5 6 20 10"/
    );
  });

  it('gives other programs the size that a drawing has', async () => {
    const fix = (attributes: string): Promise<string> =>
      page.evaluate(
        text => new TextDecoder().decode(window.bench.fixForVanilla(new TextEncoder().encode(text))),
        svg('<rect x="5" y="6" width="20" height="10"/>', attributes)
      );
    // An inch has 96 pixels and a point 4/3 of one: 5 × 96 = 480 and 72 × 4/3 = 96.
    expect(await fix('width="5in" height="72pt"')).toMatch(/width="480" height="96" viewBox="0 0 480 96"/);
    expect(await fix('')).toMatch(/viewBox="5 6 20 10" width="20" height="10"/);
  });

  it('brings drawings of Scratch 2 up to date', async () => {
    const result = await load(
      svg(
        '<g transform="scale(2)"><path d="M5,5h10" stroke="red" stroke-width="3"/>' +
          '<path d="M5,5h10" style="stroke: red; stroke-width: 4px"/></g><text x="90" y="80" font-family="Gloria">a\nb</text>',
        ''
      ),
      true
    );
    // The group's scale of 2 goes into the shapes: 5,5 with a line of 10 becomes 10,10 to 30,10,
    // and the strokes of 3 and 4 become 6 and 8, whether given as attribute or as style.
    expect(result).toContain('d="M 10 10 L 30 10 "');
    expect(result).toContain('stroke-width="6"');
    expect(result).toContain('stroke-width="8"');
    expect(result).not.toContain('x="90"');
    // The old font name is replaced, and the line break in the text becomes a second `tspan`,
    // 1.2em lower.
    expect(result).toMatch(/font-family="Handwriting".*<tspan[^>]*>a<\/tspan><tspan[^>]*dy="1.2em"[^>]*>b<\/tspan>/);
  });

  it('measures in a frame in which nothing runs', async () => {
    // Nothing is loaded in this test: it looks at what the earlier ones left in the page. Several
    // drawings were loaded by then, yet one frame is expected. Its sandbox lacks `allow-scripts`,
    // so no script runs in it, while the page can still reach its content.
    const frames = await page.evaluate(() =>
      [...document.querySelectorAll('iframe')].map(f => [f.className, f.getAttribute('sandbox')])
    );
    expect(frames).toEqual([['scratch-svg-renderer-sandbox', 'allow-same-origin']]);
  });
});

it('flattens transforms of groups, gradients included', async () => {
  const result = await page.evaluate(
    text => {
      const root = new DOMParser().parseFromString(text, 'image/svg+xml').documentElement;
      window.bench.applySvgTransforms(root, window, {x: 0, y: 0, width: 10, height: 20});
      const paths = [...root.querySelectorAll('path')].map(path =>
        Object.fromEntries([...path.attributes].map(a => [a.name, a.value]))
      );
      const gradients = [...root.querySelectorAll('linearGradient')].map(g => [
        g.id,
        ...['x1', 'y1', 'x2', 'y2'].map(n => g.getAttribute(n))
      ]);
      return {
        paths,
        gradients,
        group: root.querySelector('g')!.attributes.length,
        rect: root.querySelector('rect')!.getAttribute('transform')
      };
    },
    svg(`<defs><linearGradient id="g"><stop stop-color="red"/></linearGradient></defs>
    <g transform="translate(10 0) scale(2)" fill="url(#g)" stroke-width="3">
      <path d="M0 0h10v20z"/><path d="M0 0" stroke-width="0"/><rect/></g>`)
  );
  // Each point is doubled and moved right by 10, so the corner 10,20 lands on 30,40. The fill now
  // names a copy of the gradient with the matrix in its id, since the original may serve other
  // shapes with other transforms.
  expect(result.paths[0]).toEqual({d: 'M 10 0 L 30 0 L 30 40 Z ', 'stroke-width': '6', fill: 'url(#g-2,0,0,2,10,0)'});
  // A path with no stroke width keeps its points and takes the matrix as an attribute, as the
  // rectangle does.
  expect(result.paths[1]).toMatchObject({d: 'M0 0', transform: 'matrix(2,0,0,2,10,0)', 'stroke-width': '0'});
  expect(result).toMatchObject({
    gradients: [
      ['g', null, null, null, null],
      ['g-2,0,0,2,10,0', '10', '0', '30', '0']
    ],
    group: 0,
    rect: 'matrix(2,0,0,2,10,0)'
  });
});

it('draws with the fonts that the drawing names', async () => {
  const result = await page.evaluate(
    async text => {
      await window.bench.loadFonts();
      const renderer = new window.bench.SVGRenderer();
      // Drawing before the callback must throw. A promise keeps its first answer, so the later
      // `loaded` changes nothing; if `draw` did not throw, that word would be the result and fail
      // the test.
      const early = new Promise(resolve => {
        renderer.loadSVG(text, false, () => resolve('loaded'));
        try {
          renderer.draw();
        } catch (error) {
          resolve(String(error));
        }
      });
      const first = await early;
      await new Promise<void>(resolve => {
        renderer.loadSVG(text, false, resolve);
      });
      renderer.draw(2);
      const pixels = renderer.canvas.getContext('2d')!.getImageData(0, 0, 200, 100).data;
      // Only fonts that the drawing names may be put in, from its attributes, styles and style
      // sheets. `Other` is never named, and the generic `serif` must not be taken for the font
      // `Serif`, hence the two false answers below.
      const inlined = window.bench.inlineSvgFonts(text, {
        '"My Font", serif': '@font-face { mine }',
        '"Other", serif': '@font-face { other }'
      });
      return {
        first,
        size: [renderer.canvas.width, renderer.canvas.height],
        isDrawn: pixels.some(value => value > 0),
        fonts: [
          'font-family: "Marker"',
          '{ mine }',
          '"Sans Serif"',
          '{ other }',
          'font-family: "Serif"',
          '"Curly";src',
          '"Pixel";src',
          '"Bits and Bytes";src'
        ].map(part => inlined.includes(part))
      };
    },
    svg(`<text y="40" font-size="40" font-family="Marker">Hi</text>
    <style>.a { font-family: serif, "Curly"; } .b { font: italic 700 1.5em/1.2 "Pixel", serif }</style>
    <text style="font: 30px Bits and Bytes" x="5">z</text>
    <text font-family="&quot;My Font&quot;, serif">x</text><text style="font-family: 'Sans Serif'">y</text>`)
  );
  expect(result).toEqual({
    first: 'Error: SVG image has not finished loading',
    size: [200, 100],
    isDrawn: true,
    fonts: [true, true, true, false, false, true, true, true]
  });
});

it('knows fourteen families, and tells the page once', async () => {
  expect(
    await page.evaluate(async () => {
      const {getFonts, loadFonts} = window.bench;
      // The fonts may have been loaded by an earlier test already, and calling again must not add
      // a second style element.
      await loadFonts();
      return [
        getFonts().size,
        document.querySelectorAll('#scratch-font-styles').length,
        [...document.fonts].filter(f => f.status === 'loaded').length
      ];
    })
  ).toEqual([14, 1, 14]);
});

it('brings imported pictures to the size of costumes', async () => {
  const sizes = await page.evaluate(async () => {
    const adapter = new window.bench.BitmapAdapter();
    const result: Array<number | boolean> = [];
    for (const [width, height] of [
      [100, 50],
      [800, 100],
      [1920, 1080]
    ]) {
      const canvas = document.createElement('canvas');
      [canvas.width, canvas.height] = [width, height];
      const uri = canvas.toDataURL();
      const bytes = await adapter.importBitmap(uri, 'image/png');
      const image = await createImageBitmap(new Blob([bytes as BlobPart]));
      result.push(image.width, image.height);
    }
    return result;
  });
  // On a stage of 480 by 360 a costume has at most 960 by 720 pixels. 100 by 50 is doubled, 800 by
  // 100 fits only undoubled and stays, and 1920 by 1080 is halved to 960 by 540.
  expect(sizes).toEqual([200, 100, 800, 100, 960, 540]);
});

it.each(['image/png', 'image/jpeg'])('leaves exported costumes as large as they were (%s)', async kind => {
  const sizes = await page.evaluate(async type => {
    const {BitmapAdapter, markDoubleDensity} = window.bench;
    const adapter = new BitmapAdapter();
    // A canvas without a size is 300 by 150 pixels, small enough to be doubled unless the file is
    // marked.
    const canvas = document.createElement('canvas');
    const costume = adapter.convertDataURIToBinary(canvas.toDataURL(type));
    const exported = markDoubleDensity(costume);
    const files = [costume, exported, markDoubleDensity(exported)];
    return Promise.all(
      files.map(async file => {
        // Some projects have them all as PNG files.
        const image = await createImageBitmap(new Blob([(await adapter.importBitmap(file, 'image/png')) as BlobPart]));
        return image.width;
      })
    );
  }, kind);
  // Only the unmarked file is doubled. Marking a file twice has to work like marking it once.
  expect(sizes).toEqual([600, 300, 300]);
});

it('gives files for other programs a plain size', async () => {
  const fix = (text: string): Promise<string> =>
    page.evaluate(t => new TextDecoder().decode(window.bench.fixForVanilla(new TextEncoder().encode(t))), text);
  expect(await fix(svg('', 'width="100%" viewBox="0 0 30 20"'))).toMatch(/width="30".*height="20"/);
  const fine = svg('', 'width="30" height="20" viewBox="0 0 30 20"');
  // A file that already has a plain size comes back unchanged.
  expect(await fix(fine)).toBe(fine);
  // As office programs write it.
  const paper = await fix(
    svg('<path d="M500 500h1000v9z"/>', 'width="120mm" height="90mm" viewBox="500 0 12000 9000"')
  );
  // 120mm are 120 × 96 / 25.4 = 453.54 pixels, and 90mm are 340.16. The view box now starts at 0
  // and has the same size.
  expect(paper).toMatch(/width="453.54" height="340.16" viewBox="0 0 453.54 340.16"/);
  // The group makes up for the new view box: points first move left by 500, then shrink by 453.54
  // / 12000, about 0.0378.
  expect(paper).toMatch(/<g transform="scale\(0.0377\d+\) translate\(-500 0\)"><path/);
});
