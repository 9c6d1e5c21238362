/*
 * Runs fetchLargeAsset against a fake adapter and checks its three ways to fail: a download with
 * the wrong digest, a download that rejects, and a stored copy with the wrong digest. The digests
 * are really computed, so it is the content that decides.
 */
import {expect, it, vi} from 'vitest';
import {sha256Hex} from '../../../common/sha256-hex';
import type {PackagerAdapter} from '../adapter';
import {fetchLargeAsset, type LargeAsset} from './large-assets';

const bytes = (text: string): ArrayBuffer => new TextEncoder().encode(text).buffer;
/**
 * Takes both forms, because the cache gives a Blob and the download an ArrayBuffer.
 */
const digest: PackagerAdapter['digest'] = async given => {
  const content = given instanceof Blob ? await given.arrayBuffer() : given;
  return {content, sha256: await sha256Hex(content)};
};
const runtime: LargeAsset = {
  name: 'electron-linux64',
  title: 'Electron (Linux, 64-bit)',
  setting: 'electronLinux64',
  source: {src: 'https://runtimes.example/', sha256: await sha256Hex(bytes('program'))}
};

it.each<[string, Partial<PackagerAdapter>, string]>([
  ['cut off', {downloadAsset: async () => bytes('prog')}, 'Electron (Linux, 64-bit) has arrived damaged or changed'],
  [
    'out of reach',
    {downloadAsset: () => Promise.reject(new Error('getaddrinfo ENOTFOUND'))},
    'Electron (Linux, 64-bit) could not be downloaded: getaddrinfo ENOTFOUND'
  ],
  [
    'damaged since it was stored',
    {getCachedAsset: async () => new Blob(['evil'])},
    'The stored copy of Electron (Linux, 64-bit) was damaged and has been removed'
  ]
])('a runtime that is %s fails by its name, and is not kept', async (_, given, message) => {
  // The case's own methods come last and so replace these defaults, which stand for an empty
  // cache.
  const adapter = {getCachedAsset: async () => null, cacheAsset: vi.fn(), forgetAsset: vi.fn(), digest, ...given};
  const fetching = fetchLargeAsset(runtime, {
    adapter: adapter as unknown as PackagerAdapter,
    signal: new AbortController().signal,
    onProgress: () => {}
  });
  await expect(fetching).rejects.toThrow(message);
  expect(adapter.cacheAsset).not.toHaveBeenCalled();
  // Only the case that brings its own getCachedAsset has a stored copy to remove.
  expect(adapter.forgetAsset).toHaveBeenCalledTimes(given.getCachedAsset ? 1 : 0);
});
