/*
 * Packs blobs in one worker, made for the first of them, or in the page where there are no
 * workers. Calls line up on a promise chain, and end() belongs after the last result.
 */
import {packBlob, type BlobToPack, type PackedBlob} from './pack-blob';

/** Packs large files beside the page, one after the other for the sake of memory. */
export class BlobPacker {
  #worker: Worker | null = null;
  #last: Promise<unknown> = Promise.resolve();

  pack(blob: BlobToPack): Promise<PackedBlob> {
    const packing = this.#last.then(() => this.#packNow(blob));
    // A failure reaches its own caller through packing; the queue swallows it and goes on.
    this.#last = packing.catch(() => {});
    return packing;
  }

  end(): void {
    this.#worker?.terminate();
  }

  async #packNow(blob: BlobToPack): Promise<PackedBlob> {
    if (typeof Worker === 'undefined') return packBlob(blob);
    if (!this.#worker) {
      const {default: PackWorker} = await import('./pack-blob-worker?worker&inline');
      this.#worker = new PackWorker();
    }
    const worker = this.#worker;
    return new Promise((resolve, reject) => {
      worker.onmessage = ({data}) => resolve(data);
      worker.onerror = reject;
      worker.postMessage(blob);
    });
  }
}
