/*
 * Estimates how large a project is from what the VM holds in memory, without serializing it. One
 * pass over the targets counts the contents and collects two kinds of items: assets, merged by
 * content, and variables, measured by text length. Custom assets and fonts follow, and the totals,
 * limit flags, category shares and largest items are then derived from those two collections.
 */
import type {AssetRecord} from '../../../project/records';
import type {VM} from '../../../vm/virtual-machine';

const MB = 2 ** 20;

/** Of the accounts service, in bytes. */
export const LIMITS = {
  /** The compressed project data of the last upload. */
  storedJson: 20 * MB,
  assets: 50 * MB,
  /** The largest one. */
  asset: 10 * MB,
  /** The project data before it is compressed. */
  expandedJson: 1024 * MB
};

export type Category = 'Costumes' | 'Sounds' | 'Variables and lists' | 'Custom assets' | 'Fonts';
export interface SizeItem {
  name: string;
  category: Category;
  label: string;
  size: number;
}

/** How large the project is, and what makes it so. */
export interface SizeReport {
  /**
   * Adds bytes of assets to characters of variables, as if a character took one byte. Blocks are
   * not measured.
   */
  localEstimate: number;
  localAssetSize: number;
  variableDataSize: number;
  largestAsset: number;
  overAssetLimit: boolean;
  overAssetsLimit: boolean;
  /**
   * Judged by variableDataSize alone, the only part of the project data that is measured here.
   */
  overExpandedLimit: boolean;
  contents: {sprites: number; costumes: number; sounds: number; blocks: number; extensions: string[]};
  /** Largest first; `percent` is the share of `localEstimate`. */
  categories: Array<{name: Category; size: number; percent: number}>;
  largest: SizeItem[];
}

const MOST_LISTED = 12;
/** Longer lists are measured by this many of their items. */
const SAMPLES = 1000;

export function buildSizeReport({runtime, extensionManager}: VM, stageName = 'Stage'): SizeReport {
  // Clones are left out, as they would count their sprite's costumes, blocks and variables again.
  const targets = runtime.targets.filter(target => target.isOriginal);
  const assets = new Map<string, SizeItem>();
  const variables: SizeItem[] = [];
  /** What has the same content counts once, where it comes first. */
  const addAsset = (category: Category, label: string, asset?: AssetRecord | null): void => {
    if (!asset) return;
    // Id and format together are the key for merging. A sound used in two sprites is one item,
    // labelled with the first sprite.
    const name = `${asset.assetId}.${asset.dataFormat}`;
    if (!assets.has(name)) assets.set(name, {name, category, label, size: asset.data?.byteLength ?? 0});
  };

  const extensions = [...extensionManager._loadedExtensions.keys()];
  const contents = {sprites: 0, costumes: 0, sounds: 0, blocks: 0, extensions};
  for (const target of targets) {
    const owner = target.isStage ? stageName : target.getName();
    const [costumes, sounds] = [target.getCostumes(), target.getSounds()];
    if (!target.isStage) contents.sprites++;
    contents.costumes += costumes.length;
    contents.sounds += sounds.length;
    for (const block of Object.values(target.blocks._blocks)) if (!block.shadow) contents.blocks++;
    for (const {name, asset} of costumes) addAsset('Costumes', `${owner}: ${name}`, asset);
    for (const {name, asset} of sounds) addAsset('Sounds', `${owner}: ${name}`, asset);
    for (const {id, name, value} of Object.values(target.variables)) {
      // The target's id in the name keeps variables apart that have the same id in two sprites.
      variables.push({
        name: `variable:${target.id}:${id}`,
        category: 'Variables and lists',
        label: `${owner}: ${name}`,
        size: name.length + lengthOf(value)
      });
    }
  }
  for (const {name, asset} of runtime.assetManager.assets) addAsset('Custom assets', name, asset);
  // Entries without an asset, such as system fonts, are skipped by addAsset. An asset already met
  // as a costume stays in that category.
  for (const {family, asset} of runtime.fontManager.fonts) addAsset('Fonts', family, asset);

  // A new array, so that the sort for largest, which works in place, leaves the sources alone.
  const items = [...assets.values(), ...variables];
  const localAssetSize = sum([...assets.values()]);
  const variableDataSize = sum(variables);
  const largestAsset = [...assets.values()].reduce((largest, {size}) => Math.max(largest, size), 0);
  return {
    localEstimate: localAssetSize + variableDataSize,
    localAssetSize,
    variableDataSize,
    largestAsset,
    contents,
    overAssetLimit: largestAsset > LIMITS.asset,
    overAssetsLimit: localAssetSize > LIMITS.assets,
    overExpandedLimit: variableDataSize > LIMITS.expandedJson,
    categories: shares(items, localAssetSize + variableDataSize),
    largest: items.sort((a, b) => b.size - a.size).slice(0, MOST_LISTED)
  };
}

const sum = (items: readonly SizeItem[]): number => items.reduce((total, {size}) => total + size, 0);

function shares(items: readonly SizeItem[], total: number): SizeReport['categories'] {
  const sizes = new Map<Category, number>();
  for (const {category, size} of items) sizes.set(category, (sizes.get(category) ?? 0) + size);
  // A share below 1 is raised to 1, so the percentages can add up to more than 100. With a total
  // of 0 they are 0, which avoids dividing by zero.
  return [...sizes]
    .map(([name, size]) => ({name, size, percent: total > 0 ? Math.max(1, (size / total) * 100) : 0}))
    .sort((a, b) => b.size - a.size);
}

/** In characters of its text. */
function lengthOf(value: unknown): number {
  if (!Array.isArray(value)) return String(value ?? '').length;
  const count = Math.min(value.length, SAMPLES);
  // Without this the last line would give NaN for an empty list.
  if (count === 0) return 0;
  let length = 0;
  // Spreads the samples evenly over the list: with 2500 items, i = 1 reads item 2 and i = 999
  // reads item 2497. Up to 1000 items, each one is read.
  for (let i = 0; i < count; i++) length += String(value[Math.floor((i * value.length) / count)]).length;
  return Math.round((length * value.length) / count);
}
