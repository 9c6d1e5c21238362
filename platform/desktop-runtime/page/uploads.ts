import type {Frame} from './frame';

/**
 * While responses are watched, the browser copies every request's body into its messages, and ends when one is too
 * long. So large bodies leave in a moment without watching.
 */
export function keepUploadsUnwatched(frame: Frame): void {
  const LARGE = 4 << 20;
  const {fetch} = window;
  const {send} = XMLHttpRequest.prototype;

  function sizeOf(body: unknown): number {
    if (typeof body === 'string') return body.length;
    if (body instanceof Blob) return body.size;
    if (body instanceof FormData) return [...body.values()].reduce((sum, value) => sum + sizeOf(value), 0);
    return ArrayBuffer.isView(body) || body instanceof ArrayBuffer ? body.byteLength : 0;
  }

  function prepare(body: unknown): void {
    if (!frame.state.watched || sizeOf(body) < LARGE) return;
    try {
      frame.callHeld('upload', [sizeOf(body)]);
    } catch {
      // A foreign page's policy forbids the call.
    }
  }

  window.fetch = (input, init) => {
    prepare(init?.body);
    return fetch.call(window, input, init);
  };
  XMLHttpRequest.prototype.send = function (body) {
    prepare(body);
    send.call(this, body);
  };
}
