import {isRecord} from '../../common/empty-record';
import {toWebUrl} from '../../platform/desktop-runtime/addresses';
import {translate} from '../locales/translate';

/** Previews have an origin of their own: a project is not to reach what this page stores for others. */
const ADDRESS = toWebUrl('zp-packager-preview://./preview.html');

/** Windows that are not ready yet ask for what they were given. */
const contents = new WeakMap<MessageEventSource, Blob>();
addEventListener('message', ({data, source}) => {
  const content = source && contents.get(source);
  if (content && isRecord(data) && data.preview === 'hello') send(source as Window, {blob: content});
});

const send = (window: Window, message: object): void => window.postMessage(message, new URL(ADDRESS).origin);

/** Shows how far a package is, and then the packaged page. */
export class PreviewWindow {
  readonly #window: Window;

  constructor() {
    const opened = window.open(`${ADDRESS}#${encodeURIComponent(translate('preview.loading'))}`, '', 'popup');
    if (!opened) throw new Error('Cannot open popup');
    this.#window = opened;
  }

  setContent(page: Blob): void {
    contents.set(this.#window, page);
    send(this.#window, {blob: page});
  }

  setProgress(progress: number, text: string): void {
    send(this.#window, {progress, text});
  }

  close(): void {
    this.#window.close();
  }
}
