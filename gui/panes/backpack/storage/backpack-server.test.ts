/*
 * Follows a sound on its way to a server, with `fetch` and the asset store replaced by mocks. One
 * test runs three saves in a row, and they share the mocks' call counts, so their order matters.
 */
import {afterEach, expect, it, vi} from 'vitest';
import {guiStorage} from '../../../base/page-vm';
import {addItem} from './backpack-server';

// Vitest lifts this above the imports, so `backpack-server` gets the mock as well.
vi.mock('../../../base/page-vm', () => ({guiStorage: {store: vi.fn(async () => {})}}));
afterEach(() => vi.unstubAllGlobals());

/**
 * The slash in the name has to arrive as `%2F`, or it would split the path.
 */
const place = {host: 'https://b.invalid', username: 'a/b', token: 't'};
const asset: any = {
  assetType: {name: 'Sound'},
  dataFormat: 'wav',
  data: new Uint8Array(3),
  assetId: 'id',
  clean: false
};
const payload: any = {type: 'sound', mime: 'audio/x-wav', name: 'pop', body: new Uint8Array([1, 2, 3]), thumbnail: 'p'};

it('gives a server the file of a new sound before the item', async () => {
  const answer = {id: '7', thumbnail: 'p.png', body: 'id.wav'};
  const send = vi.fn(async (_url: string, _options: RequestInit) => new Response(JSON.stringify(answer)));
  vi.stubGlobal('fetch', send);
  expect(await addItem(place, {...payload, asset})).toMatchObject({bodyUrl: 'https://b.invalid/id.wav'});
  expect(guiStorage.store).toHaveBeenCalledExactlyOnceWith(asset.assetType, 'wav', asset.data, 'id');
  const [[url, {headers, body}]] = send.mock.calls;
  expect([url, headers]).toMatchObject(['https://b.invalid/a%2Fb', {'x-token': 't'}]);
  // The bytes 1, 2, 3 are "AQID" in Base64. `toEqual` also shows that `asset` itself is not sent.
  expect(JSON.parse(body as string)).toEqual({...payload, body: 'AQID'});

  // A clean asset is not stored again, so the count stays at the 1 of the first save.
  await addItem(place, {...payload, asset: {...asset, clean: true}});
  expect(guiStorage.store).toHaveBeenCalledTimes(1);
  // Only 200 passes: even 201 is an error, with the status as its text.
  send.mockResolvedValueOnce(new Response('{}', {status: 201}));
  await expect(addItem(place, payload)).rejects.toThrow('201');
});
