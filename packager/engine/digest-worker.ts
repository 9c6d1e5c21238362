import {sha256Hex} from '../../common/sha256-hex';

async function digest(given: Blob | ArrayBuffer): Promise<void> {
  const content = given instanceof Blob ? await given.arrayBuffer() : given;
  postMessage({content, sha256: await sha256Hex(content)}, {transfer: [content]});
}

// Its page hears of errors, but not of rejections.
onmessage = ({data}: MessageEvent<Blob | ArrayBuffer>) => void digest(data).catch(reportError);
