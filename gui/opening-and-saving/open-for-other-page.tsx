/*
 * Wraps the editor in a component that listens for projects posted by other windows. A request of
 * the right type from an allowed origin, with usable data, joins a chain of promises, so a second
 * one waits until the first has been loaded and answered. Loading fetches the bytes if the data is
 * a URL, then hands them to replaceProject; success or failure becomes a response message.
 */
import {useEffect} from 'react';
import {useStore} from 'react-redux';
import type {Store} from 'redux';
import {guiLog} from '../../ui/desktop/gui-log';
import {isAllowedParentOrigin} from './allowed-parents';
import {replaceProject} from './load-project';
import type {AppState} from '../base/reducers/app-state';
import type {EditorWrapper} from '../base/editor-props';

/** Another window posts this to have its project shown. */
interface LoadRequest {
  type: 'LOAD_SB3';
  data?: unknown;
  title?: string;
}
interface LoadResponse {
  type: 'LOAD_SB3_RESPONSE';
  status: 'success' | 'error';
  message: string;
  title?: string;
  timestamp: number;
}
interface Sender {
  source: MessageEventSource | null;
  origin: string;
}

/** Loads projects that other windows send, one after another, and answers each sender. */
export const ExternalProjectLoaderHOC: EditorWrapper = Inner =>
  function ExternalProjectLoader(props) {
    const store = useStore<AppState>();
    useEffect(() => {
      let last: Promise<unknown> = Promise.resolve();
      const receive = ({data: request, origin, source}: MessageEvent<LoadRequest | null>): void => {
        if (request?.type !== 'LOAD_SB3' || !isAllowedParentOrigin(origin)) return;
        const {data, title} = request;
        if (typeof data !== 'string' && !(data instanceof ArrayBuffer) && !(data instanceof Uint8Array)) {
          guiLog.error(
            data === undefined
              ? 'SB3 postMessage missing data field'
              : 'SB3 postMessage data must be a URL string, ArrayBuffer, or Uint8Array'
          );
          return;
        }
        guiLog.info('Received SB3 load request via postMessage');
        // The chain must not end up rejected, or later requests would be skipped: load turns its
        // errors into answers, and respond catches what postMessage throws.
        last = last.then(() => load(store, data, title)).then(message => respond({source, origin}, message));
      };
      window.addEventListener('message', receive);
      return () => window.removeEventListener('message', receive);
    }, [store]);
    return <Inner {...props} />;
  };

type Answer = Pick<LoadResponse, 'status' | 'message' | 'title'>;

async function load(store: Store<AppState>, data: string | ArrayBuffer | Uint8Array, title?: string): Promise<Answer> {
  let failure = 'Failed to load SB3 from URL';
  try {
    const bytes = typeof data === 'string' ? await fetchBytes(data) : data;
    // The bytes are here, so from now on an error is blamed on the project and not on the URL.
    failure = 'Failed to load SB3 project';
    const isShown = await replaceProject(store, async open => ((await open(bytes)) ? {title} : null), {
      safetyTitle: 'Before external load'
    });
    // Thrown inside the try, so the sender reads "Failed to load SB3 project: Another project was
    // opened meanwhile".
    if (!isShown) throw new Error('Another project was opened meanwhile');
    return {status: 'success', message: 'SB3 project loaded successfully', title};
  } catch (error) {
    guiLog.error('Error loading SB3 data:', error);
    return {status: 'error', message: `${failure}: ${(error as Error).message}`};
  }
}

async function fetchBytes(url: string): Promise<ArrayBuffer> {
  const response = await fetch(url);
  if (!response.ok) throw new Error(`Failed to fetch: ${response.status}`);
  return response.arrayBuffer();
}

/** Also to the page that opened this one, and to the one around it. */
function respond({source, origin}: Sender, answer: Answer): void {
  const response: LoadResponse = {type: 'LOAD_SB3_RESPONSE', ...answer, timestamp: Date.now()};
  // An opaque origin arrives as the string "null", which postMessage does not take as a target.
  const target = origin === 'null' ? '*' : origin;
  // The sender is often also the opener or the parent; the set sees to it that such a window gets
  // one answer, not two.
  const receivers = new Set([source, window.opener, parent === window ? null : parent]);
  for (const receiver of receivers) {
    try {
      receiver?.postMessage(response, {targetOrigin: target});
    } catch (error) {
      guiLog.warn('Failed to send response to the window that asked for a project:', error);
    }
  }
}
