import {randomUUID} from 'node:crypto';
import type {SchemeService} from '../../platform/desktop-runtime';

type Answer = Awaited<ReturnType<SchemeService['answer']>>;

/** Data addresses that are being shown. Browsers open none in a window of its own, so they are served as pages. */
const previews = new Map<string, {type: string; body: Buffer}>();

/** The page's address, and how to forget the data. */
export function addDataPreview(dataURL: string): {url: string; remove(): void} {
  const [, type, encoding, data] = /^data:([^,]*?)(;base64)?,([^]*)$/i.exec(dataURL) ?? ['', 'text/plain', '', ''];
  const bytes = decodePercents(data.split('#', 1)[0]);
  const id = randomUUID();
  const body = encoding ? Buffer.from(bytes.toString('latin1'), 'base64') : bytes;
  previews.set(id, {type: type || 'text/plain;charset=US-ASCII', body});
  return {url: `zp-preview://./${id}`, remove: () => previews.delete(id)};
}

/** Into bytes, which need not be UTF-8. What is no escape stands for itself. */
function decodePercents(text: string): Buffer {
  const decoded = Buffer.from(text)
    .toString('latin1')
    .replace(/%([0-9a-f]{2})/gi, (_, hex: string) => String.fromCharCode(Number.parseInt(hex, 16)));
  return Buffer.from(decoded, 'latin1');
}

export const dataPreviewService: SchemeService = {
  name: 'zp-preview',
  async answer(url): Promise<Answer> {
    const preview = previews.get(url.pathname.slice(1));
    if (!preview) return {status: 404, headers: {'content-type': 'text/plain'}, body: Buffer.alloc(0)};
    // As a data address would be: scripts run, in an origin that nothing else has.
    const sandbox = 'sandbox allow-scripts allow-forms allow-modals allow-popups allow-downloads allow-pointer-lock';
    const headers = {'content-type': preview.type, 'content-security-policy': sandbox};
    return {status: 200, headers, body: preview.body};
  }
};
