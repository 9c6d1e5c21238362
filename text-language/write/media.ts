import type {CostumeEntry, SoundEntry, TargetEntry} from '../../serialization/sb3/format';
import {ASSETS_FOLDER, firstFree, plainName} from '../source-tree';
import {numberText, quote} from './names';

type Asset = CostumeEntry | SoundEntry;

/** The name of the asset's file in a project file. */
export const fileKey = ({md5ext, assetId, dataFormat}: Asset): string => md5ext ?? `${assetId}.${dataFormat}`;

/** Where each costume and sound of a target lies within its folder, by the name of its file in the project. */
export function mediaPaths(
  {costumes = [], sounds = []}: TargetEntry,
  has: (key: string) => boolean
): Map<string, string> {
  const paths = new Map<string, string>();
  const taken = new Set<string>();
  for (const asset of [...costumes, ...sounds]) {
    const key = fileKey(asset);
    if (paths.has(key) || !has(key)) continue;
    const ending = (asset.dataFormat || key.slice(key.lastIndexOf('.') + 1) || 'dat').replace(/[^A-Za-z0-9]/g, '');
    const base = plainName(asset.name ?? '', 'asset');
    // Many disks see no difference between small and capital letters.
    const name = firstFree(base, candidate => taken.has(`${candidate}.${ending}`.toLowerCase()));
    taken.add(`${name}.${ending}`.toLowerCase());
    paths.set(key, `${ASSETS_FOLDER}/${name}.${ending}`);
  }
  return paths;
}

/** The declarations of all media that have a file. */
export function mediaLines(target: TargetEntry, paths: ReadonlyMap<string, string>): string[] {
  const {costumes = [], sounds = [], currentCostume} = target;
  return [
    ...costumes.flatMap((costume, i) => {
      const path = paths.get(fileKey(costume));
      return path ? costumeLine(costume, path, i > 0 && i === currentCostume) : [];
    }),
    ...sounds.flatMap(sound => {
      const path = paths.get(fileKey(sound));
      return path ? soundLine(sound, path) : [];
    })
  ];
}

function costumeLine(costume: CostumeEntry, path: string, isCurrent: boolean): string {
  const {name, dataFormat, rotationCenterX, rotationCenterY} = costume;
  // A picture that says nothing has two dots for each step of the stage.
  const bitmapResolution = costume.bitmapResolution ?? (dataFormat === 'svg' ? 1 : 2);
  const resolution = bitmapResolution === 1 ? '' : ` bitmap ${numberText(bitmapResolution)}`;
  const center = ` center ${numberText(rotationCenterX)},${numberText(rotationCenterY)}`;
  return `costume ${quote(name)} file ${quote(path)}${center}${resolution}${isCurrent ? ' current' : ''};`;
}

function soundLine({name, rate, sampleCount, format}: SoundEntry, path: string): string {
  return `sound ${quote(name)} file ${quote(path)}${[
    rate ? ` rate ${numberText(rate)}` : '',
    sampleCount ? ` samples ${numberText(sampleCount)}` : '',
    format ? ` format ${quote(format)}` : ''
  ].join('')};`;
}
