import {SvgElement} from '../../costume-image/svg-element';
import {paper} from '../graphics';

const XML = 'http://www.w3.org/XML/1998/namespace';

/** Writes one span a line, each at its own place, as every reader of SVG understands it. */
export function writeTextLines(text: paper.PointText, node: Element): void {
  const x = node.getAttribute('x') ?? '0';
  const y = Number(node.getAttribute('y') ?? 0);
  node.setAttributeNS(XML, 'xml:space', 'preserve');
  node.replaceChildren(
    ...text.content.split('\n').map((line, i) => {
      const span = SvgElement.create('tspan', {x, y: y + i * Number(text.leading)});
      span.textContent = line;
      return span;
    })
  );
}

interface Line {
  text: string;
  x: number;
  y: number;
}

/** Reads spans that stand below each other as lines of one text, and gives them their distance. */
export function readTextLines(text: paper.PointText, node: Element): void {
  const fontSize = Number(text.fontSize);
  const length = (element: Element, name: string): number | null => {
    const value = element.getAttribute(name);
    return value === null ? null : parseFloat(value) * (value.trim().endsWith('em') ? fontSize : 1) || 0;
  };
  const start = {x: length(node, 'x') ?? 0, y: length(node, 'y') ?? 0};
  const lines: Line[] = [{text: '', ...start}];
  const add = (parent: Element): void => {
    for (const child of parent.childNodes) {
      if (!(child.nodeType === Node.ELEMENT_NODE)) lines.at(-1)!.text += child.textContent ?? '';
      else {
        const span = child as Element;
        const last = lines.at(-1)!;
        const y = (length(span, 'y') ?? last.y) + (length(span, 'dy') ?? 0);
        const x = (length(span, 'x') ?? last.x) + (length(span, 'dx') ?? 0);
        if (!last.text.trim() && lines.length === 1) Object.assign(last, {text: '', x, y});
        else if (y !== last.y) lines.push({text: '', x, y});
        add(span);
      }
    }
  };
  add(node);
  const keepsSpaces = node.getAttributeNS(XML, 'space') === 'preserve' || node.getAttribute('xml:space') === 'preserve';
  text.content = lines
    .map(line => (keepsSpaces ? line.text.replaceAll('\n', ' ') : line.text.replace(/\s+/g, ' ').trim()))
    .join('\n');
  const [first, last] = [lines[0], lines.at(-1)!];
  const leading = (last.y - first.y) / (lines.length - 1);
  if (leading > 0) text.leading = leading;
  // The library has moved the text by the bare numbers of these.
  const [right, down] = ['dx', 'dy'].map(
    name => (length(node, name) ?? 0) - parseFloat(node.getAttribute(name) ?? '0')
  );
  const place = new paper.Point(first.x - start.x + right, first.y - start.y + down + riseOf(text, node));
  text.matrix.append(new paper.Matrix().translate(place));
}

/** The first letters may stand in a span of their own. */
function holderOf(node: Element): Element {
  const first = [...node.childNodes].find(child => child.textContent?.trim());
  return first?.nodeType === Node.ELEMENT_NODE ? holderOf(first as Element) : node;
}

/** How far below its place the letters stand, because that is their middle or their top. */
function riseOf({fontWeight, fontSize, fontFamily}: paper.PointText, node: Element): number {
  const {dominantBaseline, alignmentBaseline} = getComputedStyle(holderOf(node));
  if (dominantBaseline === 'auto' && /auto|^baseline/.test(alignmentBaseline)) return 0;
  const measured = SvgElement.create('text') as SVGTextElement;
  measured.textContent = 'x';
  // Browsers round to whole pixels, and the user may have chosen a font for the page.
  measured.style.setProperty('font', `${fontWeight} 1000px ${fontFamily}`, 'important');
  const root = SvgElement.create('svg');
  root.style.cssText = 'position: fixed; visibility: hidden';
  root.append(measured);
  document.body.append(root);
  const {y} = measured.getBBox();
  Object.assign(measured.style, {dominantBaseline, alignmentBaseline});
  const rise = ((measured.getBBox().y - y) * Number(fontSize)) / 1000;
  root.remove();
  return rise;
}
