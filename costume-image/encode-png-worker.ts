/** Takes {id, bitmap} and answers {id, bytes}, the bitmap as a PNG file, or {id, error}. */
self.onmessage = async ({data: {id, bitmap}}: MessageEvent<{id: number; bitmap: ImageBitmap}>) => {
  try {
    const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
    canvas.getContext('2d')!.drawImage(bitmap, 0, 0);
    bitmap.close();
    const bytes = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
    self.postMessage({id, bytes}, {transfer: [bytes.buffer]});
  } catch (error) {
    self.postMessage({id, error: String(error)});
  }
};
