import {createLogger} from '../../common/logger';
import type {PackagerOptions} from '../options';
import {isWebAddress} from '../request';
import type {PackagerAdapter} from './adapter';
import type {Packager} from './packager';

const log = createLogger('packager');

/**
 * What the player loads: plain addresses first, then the scripts that are copied into the page. `missing`: addresses whose
 * scripts should have been copied, and could not.
 */
export async function generateExtensionURLs(
  {extensions, bakeExtensions}: PackagerOptions,
  adapter: PackagerAdapter,
  mayFetch: Packager['mayFetchExtension'],
  onProgress: (progress: number) => void
): Promise<{urls: string[]; missing: string[]}> {
  const online = bakeExtensions ? extensions.filter(isWebAddress) : [];
  const urls = extensions.filter(url => !online.includes(url));
  const missing: string[] = [];
  for (const [i, url] of online.entries()) {
    onProgress(i / online.length);
    try {
      if (!mayFetch(url)) throw new Error('The user does not know the address');
      urls.push(embed(await adapter.fetchExtensionScript(url, next => mayFetch(next, true))));
    } catch (error) {
      log.warn('Could not bake extension', url, error);
      urls.push(url);
      missing.push(url);
    }
  }
  if (online.length) onProgress(1);
  return {urls, missing};
}

/** The script's last line may be a comment, which would swallow what follows it. */
const embed = (script: string): string =>
  `data:text/javascript;,${encodeURIComponent(`(function(Scratch) { ${script}\n })(Scratch);`)}`;
