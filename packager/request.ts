import {joinBytes} from '../common/join-bytes';
import {AbortError, HTTPError, UnknownNetworkError} from './errors';
import {withoutSecrets} from './without-secrets';

interface Answers {
  arraybuffer: ArrayBuffer;
  json: any;
  text: string;
}

interface Request<Type extends keyof Answers> {
  /** Several are tried one after the other, until one answers. */
  url: string | readonly string[];
  type: Type;
  /** Gets the share that has arrived, as far as the length is known. */
  progressCallback?: (share: number) => void;
  signal?: AbortSignal;
}

export const isWebAddress = (text: string): boolean =>
  URL.canParse(text) && ['http:', 'https:'].includes(new URL(text).protocol);

export async function request<Type extends keyof Answers>({
  url,
  type,
  progressCallback,
  signal
}: Request<Type>): Promise<Answers[Type]> {
  const [first, ...others] = typeof url === 'string' ? [url] : url;
  try {
    const bytes = await download(first, progressCallback, signal);
    if (type === 'arraybuffer') return bytes as Answers[Type];
    const text = new TextDecoder().decode(bytes);
    return type === 'json' ? JSON.parse(text) : text;
  } catch (error) {
    // What one mirror does not have, the others lack as well.
    if (!others.length || signal?.aborted || (error instanceof HTTPError && error.status === 404)) throw error;
    return request({url: others, type, progressCallback, signal});
  }
}

async function download(url: string, onProgress?: (share: number) => void, signal?: AbortSignal): Promise<ArrayBuffer> {
  try {
    const answer = await fetch(url, {signal});
    if (!answer.ok) {
      throw new HTTPError(`Unexpected status ${answer.status} while fetching ${withoutSecrets(url)}`, answer.status);
    }
    return await (onProgress ? readWithProgress(answer, onProgress) : answer.arrayBuffer());
  } catch (error) {
    if (signal?.aborted) throw new AbortError();
    throw error instanceof HTTPError ? error : new UnknownNetworkError(withoutSecrets(url), {cause: error});
  }
}

async function readWithProgress(answer: Response, onProgress: (share: number) => void): Promise<ArrayBuffer> {
  // The length is that of the packed form, the pieces come unpacked.
  const length = answer.headers.has('content-encoding') ? 0 : Number(answer.headers.get('content-length'));
  if (!answer.body || !length) return answer.arrayBuffer();
  const pieces: Uint8Array[] = [];
  let arrived = 0;
  const reader = answer.body.getReader();
  for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
    pieces.push(piece.value);
    arrived += piece.value.length;
    onProgress(Math.min(1, arrived / length));
  }
  return joinBytes(pieces).buffer;
}
