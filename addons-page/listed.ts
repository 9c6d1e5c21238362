/*
 * Turns the addon manifests into the lists that the page shows, once, when the module loads.
 * Hidden ids drop out first, then `unsupported` splits the rest in two. The tests in `groups`
 * exclude each other, so a listed addon lands in exactly one group.
 */
import {addonManifests} from '../gui/base/addon-settings/addon-manifests';
import type {AddonManifest} from '../gui/base/addon-settings/manifest';

/** An addon or a plugin, as the page lists it. */
export interface Listed {
  id: string;
  manifest: AddonManifest;
}

/** The editor's own settings offer the same looks. */
const hidden = new Set([
  'remove-curved-stage-border',
  'hide-delete-button',
  'remove-extension-button',
  'zp-remove-backpack',
  'tab-styles',
  'window-theme'
]);
const offered: Listed[] = Array.from(addonManifests, ([id, manifest]) => ({id, manifest})).filter(
  ({id}) => !hidden.has(id)
);
/**
 * Tags and groups build on this list alone, so a tag that only unsupported addons carry is not
 * offered.
 */
export const listed = offered.filter(({manifest}) => !manifest.unsupported);
export const unsupported = offered.filter(({manifest}) => manifest.unsupported);
export const allTags = [...new Set(listed.flatMap(({manifest}) => manifest.tags))].sort();

/**
 * One chosen tag is enough for a match, and an empty choice lets everything through.
 */
export const hasTag = ({manifest}: Listed, chosen: ReadonlySet<string>): boolean =>
  !chosen.size || manifest.tags.some(tag => chosen.has(tag));

const isNew = ({manifest}: Listed): boolean => manifest.tags.includes('new');
/**
 * New wins over dangerous: an addon tagged both `new` and `danger` stands in the first group.
 */
const isDangerous = (addon: Listed): boolean =>
  !isNew(addon) && (addon.manifest.tags.includes('danger') || addon.manifest.noCompiler === true);

/** In the order in which they are shown. */
export const groups = [
  {message: {id: 'addonsPage.groupNew', defaultMessage: 'New ({number})'}, has: isNew},
  {
    message: {id: 'addonsPage.groupOthers', defaultMessage: 'Others ({number})'},
    has: (addon: Listed) => !isNew(addon) && !isDangerous(addon)
  },
  {
    message: {id: 'addonsPage.groupDanger', defaultMessage: 'Dangerous ({number})'},
    has: isDangerous,
    startsClosed: true
  }
];
