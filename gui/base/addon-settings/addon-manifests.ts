import {catalogueOrder} from './catalogue-order';
import type {AddonManifest} from './manifest';

const found = import.meta.glob<AddonManifest>('../../features/addons/entries/*/manifest.ts', {
  eager: true,
  import: 'default'
});
const byId = new Map(Object.entries(found).map(([path, manifest]) => [path.split('/').at(-2)!, manifest]));

/** The addons that the editor brings, by id. Each is a folder in `entries`. */
export const addonManifests: ReadonlyMap<string, AddonManifest> = new Map(
  [...new Set([...catalogueOrder, ...byId.keys()])].flatMap(id => (byId.has(id) ? [[id, byId.get(id)!]] : []))
);
