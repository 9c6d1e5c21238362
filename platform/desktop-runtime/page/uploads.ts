import type {Frame} from './frame';

/**
 * The browser copies the bodies of watched requests into its messages, and stands still or ends when one is too long.
 * So large ones of the application's own pages leave in a moment without watching, and forms have to be small.
 */
export function keepUploadsUnwatched(frame: Frame): void {
  const LARGE = 4 << 20;
  const LARGEST_FORM = 10 << 20;
  const {fetch} = window;
  const {send} = XMLHttpRequest.prototype;

  function sizeOf(body: unknown): number {
    if (typeof body === 'string') return body.length;
    if (body instanceof Blob) return body.size;
    if (body instanceof FormData) return [...body.values()].reduce((sum, value) => sum + sizeOf(value), 0);
    return ArrayBuffer.isView(body) || body instanceof ArrayBuffer ? body.byteLength : 0;
  }

  function prepare(body: unknown): void {
    if (sizeOf(body) < LARGE) return;
    try {
      frame.callHeld('upload', [sizeOf(body)]);
    } catch {
      // A foreign page's policy forbids the call.
    }
  }

  // A frame's navigations are always watched, and this is the last moment at which a form can lose its contents.
  addEventListener(
    'formdata',
    ({formData}) => {
      if (sizeOf(formData) <= LARGEST_FORM) return;
      for (const name of [...formData.keys()]) formData.delete(name);
      console.error('The form is too large to be sent');
    },
    true
  );

  window.fetch = (input, init) => {
    prepare(init?.body);
    return fetch.call(window, input, init);
  };
  XMLHttpRequest.prototype.send = function (body) {
    prepare(body);
    send.call(this, body);
  };
}
