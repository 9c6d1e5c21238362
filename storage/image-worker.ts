export interface ImageJob {
  id: number;
  bytes: Uint8Array<ArrayBuffer>;
  type: string;
}
export interface ImageAnswer {
  id: number;
  /** None when the file is no picture. */
  image?: ImageBitmap;
}

/** Decodes pictures beside the page. */
onmessage = async ({data: {id, bytes, type}}: MessageEvent<ImageJob>): Promise<void> => {
  const image = await createImageBitmap(new Blob([bytes], {type})).catch(() => undefined);
  postMessage({id, image} satisfies ImageAnswer, {transfer: image ? [image] : []});
};
