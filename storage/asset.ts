import {md5} from 'js-md5';
import {uint8ArrayToBase64} from '../common/base64';
import type {AssetRecord} from '../project/records';
import type {AssetType} from './asset-type';

export type AssetData = Uint8Array | string;

/** Assets that share their bytes share the encoded text, and it goes when the bytes go. */
const encoded = new WeakMap<Uint8Array, string>();

/** One loaded or created file of a project. */
export class Asset implements AssetRecord {
  assetId: string;
  dataFormat: string;
  data!: Uint8Array;
  /** False while the data is new, so that no server has it yet. */
  clean = true;
  dependencies: unknown[] = [];

  constructor(
    readonly assetType: AssetType,
    assetId?: string | null,
    dataFormat?: string | null,
    data?: AssetData | null,
    generateId = false
  ) {
    this.assetId = assetId ?? '';
    this.dataFormat = dataFormat || assetType.runtimeFormat;
    this.setData(data, this.dataFormat, generateId);
  }

  setData(data: AssetData | null | undefined, dataFormat?: string | null, generateId = false): void {
    if (data && !dataFormat) throw new Error('Data provided without specifying its format');
    if (dataFormat) this.dataFormat = dataFormat;
    this.data = data as Uint8Array;
    if (generateId && data) this.assetId = contentId(data);
    this.clean = !generateId;
  }

  decodeText(): string {
    return typeof this.data === 'string' ? this.data : new TextDecoder().decode(this.data);
  }

  encodeTextData(text: string, dataFormat: string, generateId: boolean): void {
    this.setData(new TextEncoder().encode(text), dataFormat, generateId);
  }

  encodeDataURI(contentType: string = this.assetType.contentType): string {
    const bytes = typeof this.data === 'string' ? new TextEncoder().encode(this.data) : this.data;
    let base64 = encoded.get(bytes);
    if (base64 === undefined) {
      base64 = uint8ArrayToBase64(bytes);
      encoded.set(bytes, base64);
    }
    return `data:${contentType};base64,${base64}`;
  }
}

/** The id of immutable data: the MD5 of its bytes. */
export function contentId(data: AssetData): string {
  return md5(data);
}
