/*
 * Fills a target's costumes and sounds from what a source file declares. Each declared file is
 * read from the target's folder, hashed, and stored in the build's assets under its hash and
 * ending, and the entry in the target refers to it by that name. A file that cannot be used
 * becomes a problem and the remaining ones go on.
 */
import type {CostumeEntry, SoundEntry} from '../../serialization/sb3/format';
import type {AssetRecord, ParsedSource} from '../parser/syntax';
import {endingOf, joinPath, toForwardSlashes} from '../paths';
import {contentId} from './content-id';
import {packLog as log} from './problems';
import type {ProjectBuild, TargetBuild} from './project-build';

/** Costumes and sounds that a source file declares. The first such file replaces those of the manifest. */
export async function applyAssets(
  build: ProjectBuild,
  targetBuild: TargetBuild,
  {costumes, sounds}: ParsedSource['assets'],
  sourcePath: string
): Promise<void> {
  // A file that declares no media must not touch the flag below, or the manifest's media would be
  // lost.
  if (!costumes.length && !sounds.length) return;
  const {target} = targetBuild;
  // Both lists are emptied together: a file that declares just costumes also removes the
  // manifest's sounds. Later files add to the lists.
  if (!targetBuild.hasDeclaredMedia) {
    target.costumes = [];
    target.sounds = [];
    targetBuild.hasDeclaredMedia = true;
  }
  for (const asset of costumes) {
    const file = await readAsset(build, targetBuild, 'costume', asset, sourcePath);
    if (!file) continue;
    // Counts the costumes really added, before this one goes in. If the second of three is skipped
    // and the third is current, the index is 1. With several marked as current, the last wins.
    if (asset.current) target.currentCostume = target.costumes.length;
    target.costumes.push(costumeEntry(asset, file));
  }
  for (const asset of sounds) {
    const file = await readAsset(build, targetBuild, 'sound', asset, sourcePath);
    if (file) target.sounds.push(soundEntry(asset, file));
  }
}

interface StoredFile {
  assetId: string;
  dataFormat: string;
  md5ext: string;
}

function costumeEntry(asset: AssetRecord, {assetId, dataFormat, md5ext}: StoredFile): CostumeEntry {
  return {
    name: asset.name,
    bitmapResolution: asset.bitmap ?? 1,
    dataFormat,
    assetId,
    md5ext,
    rotationCenterX: asset.centerX ?? 0,
    rotationCenterY: asset.centerY ?? 0
  };
}

function soundEntry(asset: AssetRecord, {assetId, dataFormat, md5ext}: StoredFile): SoundEntry {
  return {
    name: asset.name,
    assetId,
    dataFormat,
    format: asset.format ?? '',
    ...(asset.rate !== undefined && {rate: asset.rate}),
    ...(asset.samples !== undefined && {sampleCount: asset.samples}),
    md5ext
  };
}

/** Reads the file that an asset names. If there is none, this is a problem and the asset is left out. */
async function readAsset(
  build: ProjectBuild,
  {folder}: TargetBuild,
  kind: 'costume' | 'sound',
  {name, file, line}: AssetRecord,
  sourcePath: string
): Promise<StoredFile | null> {
  const skip = (reason: string): null => {
    const message = `${kind} "${name}": ${reason}, skipped`;
    log.warn(`[plinken] ${message}`);
    build.problems.add(sourcePath, message, {line});
    return null;
  };
  const path = toForwardSlashes(file).replace(/^\/+/, '');
  const dataFormat = endingOf(path);
  if (!dataFormat) return skip('missing or extension-less file path');
  // Refuses `..` and `.` as well as hidden files, so the path cannot climb out of the target's
  // folder by its parts.
  if (path.split('/').some(part => part.startsWith('.'))) return skip(`invalid file path ${file}`);
  const inTree = joinPath(folder, path);
  const data = await build.fs.readFile(joinPath(build.root, inTree)).catch(() => null);
  if (!data) return skip(`file not found: ${inTree}`);
  const assetId = await contentId(data, build.pause);
  const md5ext = `${assetId}.${dataFormat}`;
  // The same content declared twice takes up one entry.
  build.assets.set(md5ext, {path: inTree, data});
  return {assetId, dataFormat, md5ext};
}
