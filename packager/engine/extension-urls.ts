import {createLogger} from '../../common/logger';
import type {PackagerOptions} from '../options';
import {isWebAddress} from '../request';
import type {PackagerAdapter} from './adapter';

const log = createLogger('packager');

/** What the player loads: plain addresses first, then the scripts that are copied into the page. */
export async function generateExtensionURLs(
  {extensions, bakeExtensions}: PackagerOptions,
  adapter: PackagerAdapter,
  onProgress: (progress: number) => void
): Promise<string[]> {
  const online = bakeExtensions ? extensions.filter(isWebAddress) : [];
  const urls = extensions.filter(url => !online.includes(url));
  for (const [i, url] of online.entries()) {
    onProgress(i / online.length);
    try {
      urls.push(embed(await adapter.fetchExtensionScript(url)));
    } catch (error) {
      log.warn('Could not bake extension', url, error);
      urls.push(url);
    }
  }
  if (online.length) onProgress(1);
  return urls;
}

/** The script's last line may be a comment, which would swallow what follows it. */
const embed = (script: string): string =>
  `data:text/javascript;,${encodeURIComponent(`(function(Scratch) { ${script}\n })(Scratch);`)}`;
