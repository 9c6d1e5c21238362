/** Reads files, large ones beside the page's thread: they would hold it up for long while the page starts. */
export async function readBeside(files: File[]): Promise<ArrayBuffer[]> {
  /** A worker's whole program. */
  function read(): void {
    onmessage = ({data}: MessageEvent<File[]>) => {
      Promise.all(data.map(file => file.arrayBuffer())).then(
        buffers => postMessage(buffers, {transfer: buffers}),
        () => postMessage(null)
      );
    };
  }

  /** Less is read before a worker has started. */
  const LARGE = 8 << 20;
  let buffers: ArrayBuffer[] | null = null;
  if (files.reduce((sum, {size}) => sum + size, 0) > LARGE) {
    const url = URL.createObjectURL(new Blob([`(${read})()`], {type: 'text/javascript'}));
    const worker = new Worker(url);
    buffers = await new Promise(resolve => {
      worker.onmessage = ({data}) => resolve(data);
      // The page's policy forbids it.
      worker.onerror = () => resolve(null);
      worker.postMessage(files);
    });
    worker.terminate();
    URL.revokeObjectURL(url);
  }
  return buffers ?? Promise.all(files.map(file => file.arrayBuffer()));
}
