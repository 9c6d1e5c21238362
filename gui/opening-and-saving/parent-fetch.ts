import {isAllowedParentOrigin} from './allowed-parents';

const TIME_LIMIT = 60_000;

interface Pending {
  resolve(bytes: ArrayBuffer): void;
  reject(error: Error): void;
  timer: ReturnType<typeof setTimeout>;
}
interface Reply {
  type?: string;
  id?: number;
  buffer?: ArrayBuffer;
}

const pending = new Map<number, Pending>();
let lastRequest = 0;

/** Whether the editor stands in a page that fetches for it. */
export const isParentBridge = (): boolean =>
  globalThis.window !== undefined &&
  window.parent !== window &&
  new URLSearchParams(globalThis.location?.search).get('vn_bridge') === '1';

/** The origin of the page around this one, if it may see the addresses, which carry keys, and give us projects. */
function findParentOrigin(): string | null {
  const {referrer} = document;
  const origin = location.ancestorOrigins?.[0] ?? (URL.canParse(referrer) ? new URL(referrer).origin : '');
  return isAllowedParentOrigin(origin) ? origin : null;
}

/** Lets the page around this one fetch something that this page may not. */
export function fetchViaParent(url: string): Promise<ArrayBuffer> {
  const origin = findParentOrigin();
  if (!origin) return Promise.reject(new Error('The page around the editor is not trusted'));
  if (lastRequest === 0) window.addEventListener('message', receive);
  const id = ++lastRequest;
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      pending.delete(id);
      reject(new Error('Parent page fetch timed out'));
    }, TIME_LIMIT);
    pending.set(id, {resolve, reject, timer});
    window.parent.postMessage({type: 'vn:fetch', id, url}, origin);
  });
}

function receive({source, origin, data}: MessageEvent<Reply | null>): void {
  if (source !== window.parent || data?.type !== 'vn:fetch-result') return;
  const request = pending.get(data.id!);
  if (!request || !isAllowedParentOrigin(origin)) return;
  pending.delete(data.id!);
  clearTimeout(request.timer);
  if (data.buffer) request.resolve(data.buffer);
  else request.reject(new Error('Parent page could not fetch the resource'));
}
