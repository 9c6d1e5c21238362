import {md5} from 'js-md5';
import {base64ToUint8Array, uint8ArrayToBase64} from '../../../../common/base64';
import {pageText} from '../../../../ui/locales/page-text';
import {answer} from '../../../../storage/restore-points-db';
import {guiStorage} from '../../../base/page-vm';
import {getBackpackTransaction, transact, type BackpackRecord} from './backpack-db';
import {centreOf, extensionOf, type BackpackItem, type BackpackItemType, type BackpackPayload} from './backpack-item';
import {notifyBackpackChanged, subscribeBackpackChanges} from './change-channel';
import * as server from './backpack-server';
import soundPicture from './sound.png?inline';

/** In place of a server's address: the database that all windows of this application share. */
export const LOCAL_HOST = '_local_';

/** Where the backpack is. A server wants to know whose it is. */
export interface BackpackPlace {
  host: string;
  username?: string | null;
  token?: string | null;
}

const LOCAL_FILE = 'backpack:';

/**
 * What lists show of the records that were read. Each record comes with its file, and all of them together may be
 * larger than the memory, so that none is read again before it changes.
 */
const known = new Map<number, BackpackItem>();

function toBackpackItem(record: BackpackRecord): BackpackItem {
  const {id, type, mime, name, bodyMD5, thumbnailData} = record;
  const extension = extensionOf({type, mime});
  return {
    id: String(id),
    type: type as BackpackItemType,
    mime,
    name,
    ...centreOf(record),
    ...(extension && {body: `${bodyMD5}.${extension}`}),
    ...((type === 'script' || type === 'sprite') && {bodyUrl: LOCAL_FILE + id}),
    thumbnailUrl: type === 'sound' ? soundPicture : `data:;base64,${uint8ArrayToBase64(new Uint8Array(thumbnailData))}`
  };
}

let isFollowing = false;

/** From the first use of the backpack on. */
function follow(): void {
  if (isFollowing) return;
  isFollowing = true;
  subscribeBackpackChanges(forgetBackpackItems);
  // Whoever adds a costume or sound by its name gets the file from here.
  guiStorage.addHelper({
    async load(type, assetId, dataFormat) {
      const item = [...known.values()].find(({body}) => body === `${assetId}.${dataFormat}`);
      return item ? guiStorage.createAsset(type, dataFormat, await readLocalFile(item.id), assetId) : null;
    }
  });
}

/** The next list reads them again. */
export function forgetBackpackItems(id?: number): void {
  if (id === undefined) known.clear();
  else known.delete(id);
}

/** The latest first. */
export async function getBackpackContents({
  limit,
  offset,
  ...place
}: BackpackPlace & {limit: number; offset: number}): Promise<BackpackItem[]> {
  if (place.host !== LOCAL_HOST) return server.listItems(place, limit, offset);
  follow();
  return transact('readonly', async store => {
    const keys = ((await answer(store.getAllKeys())) as number[]).reverse().slice(offset, offset + limit);
    const items: BackpackItem[] = [];
    // One after the other, so that no more than one file is in memory.
    for (const key of keys) {
      if (!known.has(key)) known.set(key, toBackpackItem(await answer(store.get(key))));
      items.push(known.get(key)!);
    }
    return items;
  });
}

export async function saveBackpackObject({
  host,
  username,
  token,
  ...payload
}: BackpackPlace & BackpackPayload): Promise<BackpackItem> {
  if (host !== LOCAL_HOST) return server.addItem({host, username, token}, payload);
  follow();
  const {type, mime, name, body, thumbnail} = payload;
  // Of bytes that lie in a larger buffer, the database would keep all of that.
  const bodyData = body.slice();
  const thumbnailData = base64ToUint8Array(thumbnail);
  const record: Omit<BackpackRecord, 'id'> = {
    type,
    mime,
    name,
    bodyData,
    bodyMD5: md5(bodyData),
    thumbnailData,
    ...centreOf(payload)
  };
  const id = (await transact('readwrite', store => answer(store.add(record)))) as number;
  const item = toBackpackItem({...record, id});
  known.set(id, item);
  notifyBackpackChanged(id);
  return item;
}

/** Renames an item. */
export async function updateBackpackObject({
  host,
  id,
  name
}: BackpackPlace & {id: string; name: string}): Promise<BackpackItem> {
  if (host !== LOCAL_HOST) throw new Error('updateBackpackObject not supported');
  const key = Number(id);
  const record = await transact('readwrite', async store => {
    const present = await answer<BackpackRecord | undefined>(store.get(key));
    if (!present) return null;
    const renamed = {...present, name};
    await answer(store.put(renamed));
    return renamed;
  });
  if (!record) throw itemGone();
  const item = toBackpackItem(record);
  known.set(key, item);
  notifyBackpackChanged(key);
  return item;
}

export async function deleteBackpackObject({id, ...place}: BackpackPlace & {id: string}): Promise<void> {
  if (place.host !== LOCAL_HOST) return server.deleteItem(place, id);
  const key = Number(id);
  await transact('readwrite', store => answer(store.delete(key)));
  known.delete(key);
  notifyBackpackChanged(key);
}

const itemGone = (): Error =>
  new Error(pageText({id: 'vn.backpack.itemGone', defaultMessage: 'This item is no longer in the backpack'}));

async function readLocalFile(id: string): Promise<Uint8Array<ArrayBuffer>> {
  const store = (await getBackpackTransaction('readonly')).objectStore('backpack');
  const record = await answer<BackpackRecord | undefined>(store.get(Number(id)));
  if (!record) throw itemGone();
  return new Uint8Array(record.bodyData);
}

/** The file of a sprite. */
export const fetchBackpackBytes = async (url: string): Promise<Uint8Array<ArrayBuffer>> =>
  url.startsWith(LOCAL_FILE) ? readLocalFile(url.slice(LOCAL_FILE.length)) : server.fetchBytes(url);

/** The blocks of a script. */
export const fetchBackpackJson = async (url: string): Promise<any> =>
  JSON.parse(new TextDecoder().decode(await fetchBackpackBytes(url)));
