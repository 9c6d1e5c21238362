import {sha256Hex} from '../../common/sha256-hex';

onmessage = ({data: content}: MessageEvent<ArrayBuffer>) => {
  sha256Hex(content)
    .then(sha256 => postMessage({content, sha256}, {transfer: [content]}))
    // Its page hears of errors, but not of rejections.
    .catch(reportError);
};
