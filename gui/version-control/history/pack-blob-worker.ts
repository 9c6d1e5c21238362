import {packBlob} from './pack-blob';

onmessage = async ({data}: MessageEvent<Uint8Array>) => {
  const blob = await packBlob(data);
  postMessage(blob, {transfer: [blob.packed.buffer]});
};
