import {paper} from '../graphics';

const NS = 'http://www.w3.org/2000/svg';
const XML = 'http://www.w3.org/XML/1998/namespace';

/** Writes one span a line, each at its own place, as every reader of SVG understands it. */
export function writeTextLines(text: paper.PointText, node: Element): void {
  const x = node.getAttribute('x') ?? '0';
  const y = Number(node.getAttribute('y') ?? 0);
  node.setAttributeNS(XML, 'xml:space', 'preserve');
  node.replaceChildren(
    ...text.content.split('\n').map((line, i) => {
      const span = document.createElementNS(NS, 'tspan');
      span.setAttribute('x', x);
      span.setAttribute('y', String(y + i * Number(text.leading)));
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
  const rise = hangsFromTop(node) ? ascentOf(text) : 0;
  text.matrix.append(new paper.Matrix().translate(new paper.Point(first.x - start.x, first.y - start.y + rise)));
}

const hangsFromTop = (node: Element): boolean =>
  /text-before-edge|text-top|hanging/.test(node.getAttribute('dominant-baseline') ?? '');

function ascentOf(text: paper.PointText): number {
  const context = document.createElement('canvas').getContext('2d')!;
  context.font = `${text.fontWeight} ${text.fontSize}px ${text.fontFamily}`;
  return context.measureText('x').fontBoundingBoxAscent;
}
