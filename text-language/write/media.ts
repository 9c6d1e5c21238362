import type {CostumeEntry, SoundEntry, TargetEntry} from '../../serialization/sb3/format';
import {ASSETS_FOLDER, firstFree, plainName} from '../source-tree';
import {numberText, quote} from './names';

type Asset = CostumeEntry | SoundEntry;

/** The name of the asset's file in a project file. */
export const fileKey = ({md5ext, assetId, dataFormat}: Asset): string => md5ext ?? `${assetId}.${dataFormat}`;

/**
 * Where each costume and sound of a target lies within its folder, by the name of its file in the project. They keep the
 * `former` place of what has their kind and name: "猫" and "狗" are both "_", and would change places when one of them goes.
 */
export function mediaPaths(
  {costumes = [], sounds = []}: TargetEntry,
  has: (key: string) => boolean,
  former: ReadonlyMap<string, string>
): Map<string, string> {
  const paths = new Map<string, string>();
  // Many disks see no difference between small and capital letters.
  const taken = new Set<string>();
  const place = (key: string, path: string): void => {
    paths.set(key, path);
    taken.add(path.toLowerCase());
  };
  const assets = [
    ...costumes.map(asset => ({asset, kind: 'costume'})),
    ...sounds.map(asset => ({asset, kind: 'sound'}))
  ].filter(({asset}) => has(fileKey(asset)));
  for (const {asset, kind} of assets) {
    const path = former.get(`${kind} ${asset.name}`);
    const isFree = path !== undefined && !taken.has(path.toLowerCase()) && !paths.has(fileKey(asset));
    if (isFree && mayLieAt(path, endingOf(asset))) place(fileKey(asset), path);
  }
  for (const {asset} of assets) {
    if (paths.has(fileKey(asset))) continue;
    const base = `${ASSETS_FOLDER}/${plainName(asset.name ?? '', 'asset')}`;
    const ending = endingOf(asset);
    place(fileKey(asset), `${firstFree(base, name => taken.has(`${name}.${ending}`.toLowerCase()))}.${ending}`);
  }
  return paths;
}

function endingOf(asset: Asset): string {
  const key = fileKey(asset);
  return (asset.dataFormat || key.slice(key.lastIndexOf('.') + 1) || 'dat').replace(/[^A-Za-z0-9]/g, '');
}

const mayLieAt = (path: string, ending: string): boolean =>
  path.split(/[\\/]/).every(part => /^[^.]/.test(part)) && path.toLowerCase().endsWith(`.${ending.toLowerCase()}`);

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
