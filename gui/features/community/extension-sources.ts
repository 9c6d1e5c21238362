import {sha256Hex} from '../../../common/sha256-hex';
import {readZipText} from '../../../storage/zip-archive';
import {apiUrl} from '../../../ui/accounts/accounts-client';
import {path} from '../../../ui/accounts/service';
import {isTrustedExtensionURL} from '../extensions/security/trusted-sources';
import type {PlatformProject} from '../../opening-and-saving/project-services';

/** Extensions that run here. */
export interface RunningExtensions {
  addresses: readonly string[];
  getSource(address: string): Promise<string>;
}

/**
 * The scripts of a project's own extensions by address: the platform keeps copies of them. Only those of extensions that
 * run here; no other address in a stranger's project is called.
 */
export async function collectCustomExtensionSources(
  sb3: Blob,
  {addresses, getSource}: RunningExtensions
): Promise<Record<string, string>> {
  const project = JSON.parse(await readZipText(sb3, 'project.json'));
  const urls: Record<string, unknown> = Object.assign(
    {},
    project.extensionURLs,
    ...(project.targets ?? []).map((target: any) => target.extensionURLs)
  );
  const own = [...new Set(Object.values(urls))].filter(
    (url): url is string => addresses.includes(url as string) && !isTrustedExtensionURL(url as string)
  );
  return Object.fromEntries(await Promise.all(own.map(async url => [url, await getSource(url)])));
}

/** Where the platform keeps its copy. The key of the project opens that, too. */
export async function extensionSourceUrl({id, projectJsonUrl}: PlatformProject, url: string): Promise<string> {
  const key = URL.canParse(projectJsonUrl ?? '') && new URL(projectJsonUrl!).searchParams.get('k');
  const query = key ? `?${new URLSearchParams({k: key})}` : '';
  return apiUrl(path`/projects/${id}/extensions/${await sha256Hex(url)}/source`) + query;
}
