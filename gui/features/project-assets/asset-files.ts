/*
 * Reads, zips, deletes, reorders and imports the costumes and sounds behind file nodes. A node
 * knows its owner: the target, the category and the item. The VM works by index, so the index of
 * the item is looked up by identity right before a deletion or a move. An import goes by category
 * to the fitting adder.
 */
import {streamZip, type FileToZip} from '../../../storage/zip-archive';
import {importSoundFile} from '../../base/media/import-sound';
import type {VM} from '../../../vm/virtual-machine';
import {addCostumeFile} from '../../panes/costumes/add-costumes';
import type {Category, FileNode, Place} from './asset-tree';
import {mimeTypeOf, stripAssetExtension} from './file-names';

export const readFile = async (file: FileNode): Promise<Blob> =>
  new Blob([(await file.getData()) as BlobPart], {type: mimeTypeOf(file.name)});

export async function zipFiles(files: ReadonlyArray<{file: FileNode; path: string}>): Promise<Blob> {
  // A generator, so a file is read only when the zip asks for the next one. The finished pieces
  // all stay in memory until the blob is made.
  async function* read(): AsyncGenerator<FileToZip> {
    for (const {file, path} of files) yield {name: path, data: await file.getData(), compression: 'DEFLATE'};
  }
  const pieces: BlobPart[] = [];
  await streamZip(read(), piece => void pieces.push(piece as BlobPart));
  return new Blob(pieces, {type: 'application/zip'});
}

/** Where an item stands now: the tree may be older. Null when it is gone. */
function indexOf(vm: VM, {owner}: FileNode): number | null {
  // A node without an owner gives null too, so it can be neither deleted nor moved.
  const target = owner && vm.runtime.getTargetById(owner.targetId);
  if (!target) return null;
  const items: unknown[] = owner.category === 'costumes' ? target.getCostumes() : target.getSounds();
  const index = items.indexOf(owner.item);
  return index === -1 ? null : index;
}

/** Answers how many of the files had to stay. */
export function deleteAssets(vm: VM, files: readonly FileNode[]): number {
  return files.filter(file => {
    // Looked up anew for each file, since a deletion shifts what follows: of items 0 and 1, the
    // second is at 0 once the first is gone.
    const index = indexOf(vm, file);
    // What is gone already has not stayed, so it is not counted.
    if (index === null) return false;
    const {targetId, category} = file.owner!;
    return !(category === 'costumes' ? vm.deleteCostume(index, targetId) : vm.deleteSound(index, targetId));
  }).length;
}

/** Moves a file before or behind another one of the same list. Answers whether that changes anything. */
export function moveAsset(vm: VM, moved: FileNode, other: FileNode, isBehind: boolean): boolean {
  const [from, at] = [indexOf(vm, moved), indexOf(vm, other)];
  if (from === null || at === null || from === at) return false;
  const gap = isBehind ? at + 1 : at;
  // Taking the item out moves a gap behind it down by one: from 0 to behind 2 is gap 3, thus index
  // 2. From 3 to before 1 the gap stays 1.
  const to = from < gap ? gap - 1 : gap;
  const {targetId, category} = moved.owner!;
  return category === 'costumes' ? vm.reorderCostume(targetId, from, to) : vm.reorderSound(targetId, from, to);
}

const adders: Record<Category, (vm: VM, file: File, name: string, targetId: string) => Promise<void>> = {
  async sounds(vm, file, name, targetId) {
    // `name` stands after the spread to win over a name from the import.
    await vm.addSound({...(await importSoundFile(await file.arrayBuffer(), file.type, vm)), name}, targetId);
  },
  async costumes(vm, file, name, targetId) {
    await addCostumeFile(vm, {bytes: await file.arrayBuffer(), mimeType: file.type, baseName: name}, targetId);
  }
};

export const importAsset = (vm: VM, file: File, {targetId, category}: Place): Promise<void> =>
  adders[category](vm, file, stripAssetExtension(file.name), targetId);
