import {SANDBOX_FRAME} from '../../platform/desktop-runtime/sandbox-frame';
import type {Channel} from './dispatch/shared-dispatch';

/**
 * The frame that holds the worker has an origin of its own: nothing of the page is within the worker's reach. The
 * worker inherits its policy, so that only the page makes requests for it. Scripts and fonts are none of the policy's:
 * by the frame's name the application knows that it has to ask before they are loaded.
 */
const FRAME = `<!doctype html><meta http-equiv="Content-Security-Policy" content="connect-src data: blob:"><script>
addEventListener('message', ({data, ports}) => {
  const source = URL.createObjectURL(new Blob([data.source], {type: 'text/javascript'}));
  new Worker(source, {name: data.name}).postMessage(null, ports);
}, {once: true});
</script>`;

export interface SandboxedWorker {
  channel: Channel;
  terminate(): void;
}

/** Starts a worker that runs the script for sandboxed extensions. `name` tells it from the others. */
export async function createExtensionWorker(name: string): Promise<SandboxedWorker> {
  const {default: source} = await import('./worker/extension-worker.ts?bundled');
  const frame = document.createElement('iframe');
  frame.name = SANDBOX_FRAME;
  frame.setAttribute('sandbox', 'allow-scripts');
  frame.setAttribute('aria-hidden', 'true');
  frame.style.display = 'none';
  frame.srcdoc = FRAME;
  const loaded = new Promise(resolve => frame.addEventListener('load', resolve, {once: true}));
  document.body.append(frame);
  await loaded;
  const {port1, port2} = new MessageChannel();
  frame.contentWindow!.postMessage({source, name}, '*', [port2]);
  return {
    channel: port1 as unknown as Channel,
    terminate() {
      port1.close();
      frame.remove();
    }
  };
}
