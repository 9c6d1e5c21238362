/**
 * Keeps one hidden iframe in the page and hands out its body as a place to measure. The body is
 * remembered between calls, and a new frame is made once the old one is gone.
 */
let body: HTMLElement | undefined;

const POLICY = "default-src 'none'; style-src 'unsafe-inline' data:; font-src data:; img-src data:";
const PAGE =
  '<!doctype html><html><head><meta charset="utf-8">' +
  `<meta http-equiv="Content-Security-Policy" content="${POLICY}"></head><body></body></html>`;

/** Where foreign drawings are measured: nothing runs there and nothing is fetched. */
export function getSandbox(): HTMLElement {
  // A body stays connected to its own document even after its frame leaves the page; defaultView
  // turns null then, so both are checked.
  if (body?.isConnected && body.ownerDocument.defaultView) return body;
  const frame = document.createElement('iframe');
  frame.className = 'scratch-svg-renderer-sandbox';
  frame.setAttribute('sandbox', 'allow-same-origin');
  frame.setAttribute('aria-hidden', 'true');
  frame.tabIndex = -1;
  Object.assign(frame.style, {
    position: 'absolute',
    left: '-10000px',
    top: '-10000px',
    width: '0',
    height: '0',
    opacity: '0',
    visibility: 'hidden',
    pointerEvents: 'none',
    border: 'none'
  });
  document.body.append(frame);
  // Written, not loaded: the document is there at once.
  const inner = frame.contentDocument!;
  inner.open();
  inner.write(PAGE);
  inner.close();
  return (body = inner.body);
}
