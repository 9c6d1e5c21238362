import {uint8ArrayToBase64} from '../../../../common/base64';
import {guiStorage} from '../../../base/page-vm';
import type {BackpackItem, BackpackPayload} from './backpack-item';
import type {BackpackPlace} from './backpack-storage';

/** Pages on the web may keep the backpack on a server. */
const addressOf = ({host, username}: BackpackPlace, id?: string): string =>
  [host, ...[username, id].flatMap(part => (part ? encodeURIComponent(part) : []))].join('/');

/** Fails with the status unless that is 200. */
async function request(url: string, options?: RequestInit): Promise<Response> {
  const response = await fetch(url, options);
  if (response.status !== 200) throw new Error(String(response.status));
  return response;
}

export const fetchBytes = async (url: string): Promise<Uint8Array<ArrayBuffer>> =>
  new Uint8Array(await (await request(url)).arrayBuffer());

const withToken = ({token}: BackpackPlace): RequestInit => ({headers: {'x-token': token ?? ''}});

/** As a server describes an item: files by their path below its address. */
type ServerItem = BackpackItem & {thumbnail: string; body: string};

export const addServerItemUrls = (item: ServerItem, host: string): BackpackItem => ({
  ...item,
  thumbnailUrl: `${host}/${item.thumbnail}`,
  bodyUrl: `${host}/${item.body}`
});

export async function listItems(place: BackpackPlace, limit: number, offset: number): Promise<BackpackItem[]> {
  offerFiles(place.host);
  const response = await request(`${addressOf(place)}?limit=${limit}&offset=${offset}`, withToken(place));
  return (await response.json()).map((item: ServerItem) => addServerItemUrls(item, place.host));
}

export async function addItem(
  place: BackpackPlace,
  {asset, body: file, ...payload}: BackpackPayload
): Promise<BackpackItem> {
  // It takes costumes and sounds whose files it has.
  if (asset && !asset.clean) await guiStorage.store(asset.assetType, asset.dataFormat, asset.data, asset.assetId);
  const headers = {...withToken(place).headers, 'content-type': 'application/json'};
  const body = JSON.stringify({...payload, body: uint8ArrayToBase64(file)});
  const response = await request(addressOf(place), {method: 'POST', headers, body});
  return addServerItemUrls(await response.json(), place.host);
}

export async function deleteItem(place: BackpackPlace, id: string): Promise<void> {
  await request(addressOf(place, id), {method: 'DELETE', ...withToken(place)});
}

let hasFiles = false;

/** Costumes and sounds of the server's items are then found by their name. */
function offerFiles(host: string): void {
  if (hasFiles) return;
  hasFiles = true;
  const {ImageVector, ImageBitmap, Sound} = guiStorage.AssetType;
  guiStorage.addWebSource(
    [ImageVector, ImageBitmap, Sound],
    ({assetId, dataFormat}) => `${host}/${assetId}.${dataFormat}`
  );
}
