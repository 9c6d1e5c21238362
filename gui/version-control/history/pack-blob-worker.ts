import {packBlob, type BlobToPack} from './pack-blob';

async function pack(data: BlobToPack): Promise<void> {
  const blob = await packBlob(data);
  postMessage(blob, {transfer: [blob.packed.buffer]});
}

// Its page hears of errors, but not of rejections.
onmessage = ({data}: MessageEvent<BlobToPack>) => void pack(data).catch(reportError);
