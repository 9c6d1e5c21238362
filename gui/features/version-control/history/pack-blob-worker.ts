import {packBlob} from './pack-blob';

async function pack(data: Uint8Array): Promise<void> {
  const blob = await packBlob(data);
  postMessage(blob, {transfer: [blob.packed.buffer]});
}

// Its page hears of errors, but not of rejections.
onmessage = ({data}: MessageEvent<Uint8Array>) => void pack(data).catch(reportError);
