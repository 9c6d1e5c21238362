import {writeZip, ZipArchive} from '../../../../storage/zip-archive';
import type {VM} from '../../../../vm/virtual-machine';
import {isFileName} from '../protocol/payload-checks';

/** The project's costumes, sounds and other assets, by the names of their files. */
export const filesOf = (vm: VM): Record<string, Uint8Array> =>
  Object.fromEntries(
    vm.assets.flatMap(({assetId, dataFormat, data}) => {
      const name = `${assetId}.${dataFormat}`;
      return data && isFileName(name) ? [[name, data]] : [];
    })
  );

/** The project as a file, without those that somebody has already. */
export function packWithout(vm: VM, present: readonly string[] = []): Promise<Uint8Array> {
  const options = {wholeBlocks: true};
  // This packs only what has changed since it was last packed.
  if (!present.length) return vm.saveProjectSb3('uint8array', options);
  const left = new Set(present);
  const files = Object.entries(vm.saveProjectSb3DontZip(options)).filter(([name]) => !left.has(name));
  return writeZip(files.map(([name, data]) => ({name, data, compression: 'DEFLATE'})));
}

/** The whole project again, from that and from the files that were there. */
export async function putBack(project: Uint8Array, present: Record<string, Uint8Array>): Promise<Uint8Array> {
  const {entries} = await ZipArchive.open(project);
  // After a new connection the host sends all of it unasked.
  const others = new Map(Object.entries(present));
  for (const {name} of entries) others.delete(name);
  return writeZip([
    ...entries.map(entry => ({name: entry.name, entry})),
    ...Array.from(others, ([name, data]) => ({name, data, compression: 'STORE' as const}))
  ]);
}
