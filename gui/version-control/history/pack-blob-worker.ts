import {packBlob, type BlobToPack} from './pack-blob';

onmessage = async ({data}: MessageEvent<BlobToPack>) => {
  const blob = await packBlob(data);
  postMessage(blob, {transfer: [blob.packed.buffer]});
};
