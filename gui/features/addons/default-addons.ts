import type {AddonResources} from './running-addon';

export interface AddonModule {
  resources: AddonResources;
}

/** What is on from the start comes as one file: the editor would be held up by a small one for each of them. */
export const defaultAddons = import.meta.glob<AddonModule>('./entries/*/default-addon.{ts,tsx}', {eager: true});
