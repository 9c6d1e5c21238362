import {sha256Hex} from '../../common/sha256-hex';

onmessage = async ({data: content}: MessageEvent<ArrayBuffer>) => {
  const sha256 = await sha256Hex(content);
  postMessage({content, sha256}, {transfer: [content]});
};
