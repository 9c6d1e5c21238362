import type {Frame} from './frame';

/** The window shows the document's title, so the application's part of it stands there; the page reads only its own. */
export function keepTitle(frame: Frame): void {
  const property = Object.getOwnPropertyDescriptor(Document.prototype, 'title');
  if (!property?.get || !property.set) return;
  const read = property.get.bind(document);
  const write = property.set.bind(document);
  let own = '';
  let shown: string | undefined;

  function show(): void {
    if (!frame.state.title || !document.head) return;
    const {title, titleFromPage} = frame.state;
    // Before they have anything to show, pages bear the application's own name.
    const text = titleFromPage && own && own !== title ? `${own} - ${title}` : title;
    if (read() !== text) write(text);
    shown = read();
  }

  /** Not every title comes through the property: the parser and page frameworks write the element. */
  function follow(): void {
    if (read() !== shown) own = read();
    show();
  }

  Object.defineProperty(document, 'title', {
    configurable: true,
    get: () => own,
    set(title: unknown) {
      own = String(title).trim();
      show();
    }
  });
  frame.onState(follow);

  function watch(): void {
    follow();
    new MutationObserver(() => {
      if (read() !== shown) follow();
    }).observe(document.head, {childList: true, subtree: true, characterData: true});
  }
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', watch, {once: true});
  else if (document.head) watch();
}
