/*
 * Compresses and decompresses Brotli data held whole in memory, with a size limit in each
 * direction. Both ways check their input before zlib sees it, and a failed check reaches the
 * caller as a rejected promise.
 */
import {promisify} from 'node:util';
import {brotliCompress, brotliDecompress} from 'node:zlib';

const MB = 1024 * 1024;
/** Files come from folders that others can write to: none may exhaust this process's memory. */
export const MAX_INPUT_BYTES = 64 * MB;
export const MAX_OUTPUT_BYTES = 256 * MB;

const decode = promisify(brotliDecompress) as (data: Uint8Array, options: object) => Promise<Buffer>;
const encode = promisify(brotliCompress) as (data: Uint8Array) => Promise<Buffer>;

export async function decompress(data: Uint8Array): Promise<Buffer> {
  checkInput(data, 'Brotli 输入', MAX_INPUT_BYTES);
  // With maxOutputLength zlib stops with an error once the output would pass the limit, so a small
  // input that expands enormously is not unpacked in full first.
  const result = await decode(data, {maxOutputLength: MAX_OUTPUT_BYTES});
  if (result.length > MAX_OUTPUT_BYTES) {
    throw new Error(`Brotli 解压结果 ${inMB(result.length)} 超过上限 ${inMB(MAX_OUTPUT_BYTES)}，已丢弃`);
  }
  return result;
}

export async function compress(data: Uint8Array): Promise<Buffer> {
  // Held to the larger limit, because this is the unpacked side.
  checkInput(data, '待压缩数据', MAX_OUTPUT_BYTES);
  return encode(data);
}

function checkInput(data: Uint8Array, label: string, limit: number): void {
  if (!(data instanceof Uint8Array)) throw new TypeError(`${label}必须是 Buffer`);
  if (data.length <= limit) return;
  throw new Error(`${label}体积 ${inMB(data.length)} 超过上限 ${inMB(limit)}，已拒绝处理`);
}

const inMB = (bytes: number): string => `${Math.round(bytes / MB)}MB`;
