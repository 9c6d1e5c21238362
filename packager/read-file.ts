import {readAsDataUrl} from '../common/data-url';

async function read<Content>(what: string, reading: Promise<Content>): Promise<Content> {
  try {
    return await reading;
  } catch (error) {
    throw new Error(`Cannot read as ${what}: ${error}`, {cause: error});
  }
}

export const readAsArrayBuffer = (file: Blob): Promise<ArrayBuffer> => read('array buffer', file.arrayBuffer());

export const readAsDataURL = (file: Blob): Promise<string> => read('URL', readAsDataUrl(file));

export const readAsText = (file: Blob): Promise<string> => read('text', file.text());
