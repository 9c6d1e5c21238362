/*
 * Sends the project's JSON and its assets to the server over two separate routes. Failures are
 * thrown as the bare status or code, not as an Error.
 */
import {guiStorage} from '../base/page-vm';
import type {VM} from '../../vm/virtual-machine';
import type {SaveToServer} from '../base/editor-props';

export const saveProjectToServer: SaveToServer = async (projectId, json, {originalId, isCopy, isRemix, title}) => {
  // Only null and undefined are left out: `isCopy: false` still becomes `is_copy=false`.
  const options = Object.entries({original_id: originalId, is_copy: isCopy, is_remix: isRemix, title}).filter(
    (entry): entry is [string, string] => entry[1] !== undefined && entry[1] !== null
  );
  const query = options.length ? `?${new URLSearchParams(options)}` : '';
  const response = await fetch(`${guiStorage.projectHost}/${projectId ?? ''}${query}`, {
    method: projectId === null ? 'POST' : 'PUT',
    headers: {'Content-Type': 'application/json'},
    credentials: 'include',
    body: json
  });
  if (response.status !== 200) throw response.status;
  const answer = await response.json();
  // A project that had no id yet takes the one that the server answers with.
  return {...answer, id: projectId ?? answer['content-name']};
};

/** Uploads the files that the server does not have yet. */
export async function storeAssets(vm: VM): Promise<void> {
  // The first failure rejects the whole, but uploads already under way go on and still mark their
  // assets, so another call sends only the rest.
  await Promise.all(
    vm.assets
      .filter(asset => !asset.clean)
      .map(async asset => {
        const answer = await guiStorage.store(asset.assetType, asset.dataFormat, asset.data, asset.assetId);
        const {status, code} = typeof answer === 'string' ? {status: answer, code: answer} : answer;
        if (status !== 'ok') throw code;
        asset.clean = true;
      })
  );
}
