/*
 * Checks which drawings isPlainDrawing accepts without a closer look. Each content is wrapped in
 * an XML header and an svg root, so a row tests the content alone; a second test feeds in texts of
 * up to millions of characters to catch slow matching.
 */
import {expect, it} from 'vitest';
import {isPlainDrawing} from './sanitize-svg';

const svg = (content: string): string =>
  `<?xml version="1.0"?>\n<svg xmlns="http://www.w3.org/2000/svg">${content}</svg>`;

// The last row has 401 tags in the mask, its own opening tag included, and 400 references to it:
// 401 × 400 = 160,400 exceeds MAX_COPIES of 100,000.
it.each([
  [
    '<g data-x="{&quot;a&quot;:1}"><path d="M0&#xA;1" fill="url(#g)"/></g><!-- made by - hand --><!--rotationCenter:1:2-->',
    true
  ],
  ['<text>a &amp; b</text>', true],
  ['<text>pasted\u0001</text>', false],
  ['<script>x</script>', false],
  ['<rect onclick="x"/>', false],
  ['<rect\nonload="x"/>', false],
  ['<rect fill="url(https://x)"/>', false],
  ['<rect fill="&#117;rl(https://x)"/>', false],
  ['<use href="#a"/>', false],
  ['<!-- a -- b -->', false],
  ['<!-- open', false],
  ['&entity;', false],
  ['<rect a=x>', false],
  ['<![CDATA[<script>]]>', false],
  ['<rect style="behavior: \\75rl(x)"/>', false],
  ['<clipPath id="a"><rect/></clipPath><path clip-path="url(#a)"/>', true],
  ['<mask id="a"><g><rect mask="url(#b)"/></g></mask>', false],
  [`<mask id="a">${'<g/>'.repeat(400)}</mask>${'<g mask="url(#a)"/>'.repeat(400)}`, false]
])('%s is plain: %s', (content, isPlain) => expect(isPlainDrawing(svg(content))).toBe(isPlain));

it('is quick with long drawings, plain or broken', () => {
  const start = performance.now();
  const path = `<path d="${'M1 2 '.repeat(1e5)}"/>`;
  expect(isPlainDrawing(svg(`${' x'.repeat(1e6)}${path.repeat(5)}`))).toBe(true);
  expect(isPlainDrawing(svg(`<!--${'-x'.repeat(1e6)}`))).toBe(false);
  expect(isPlainDrawing(svg(`<rect ${'a="b" '.repeat(1e5)}`))).toBe(false);
  expect(performance.now() - start).toBeLessThan(10_000);
});
