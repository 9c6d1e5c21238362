/*
 * Packs one blob at a time, in a worker where there is one and otherwise on the page itself.
 */
import {packBlob, type PackedBlob} from './pack-blob';

/** Packs large files beside the page, one after the other for the sake of memory. */
export class BlobPacker {
  #worker: Worker | null = null;
  #last: Promise<unknown> = Promise.resolve();

  pack(content: Uint8Array): Promise<PackedBlob> {
    const packing = this.#last.then(() => this.#packNow(content));
    // The caller gets the failure through `packing`; here it is swallowed, else one failed blob
    // would reject all later ones.
    this.#last = packing.catch(() => {});
    return packing;
  }

  end(): void {
    this.#worker?.terminate();
  }

  async #packNow(content: Uint8Array): Promise<PackedBlob> {
    if (typeof Worker === 'undefined') return packBlob(content);
    if (!this.#worker) {
      const {default: PackWorker} = await import('./pack-blob-worker?worker&inline');
      this.#worker = new PackWorker();
    }
    const worker = this.#worker;
    return new Promise((resolve, reject) => {
      // Replacing the handlers is fine only while one message is under way.
      worker.onmessage = ({data}) => resolve(data);
      worker.onerror = reject;
      worker.postMessage(content);
    });
  }
}
