import {sha256Hex} from '../../../common/sha256-hex';
import {readZipText} from '../../../storage/zip-archive';
import {apiUrl} from '../../../ui/accounts/accounts-client';
import {path} from '../../../ui/accounts/service';
import {isTrustedExtensionURL} from '../extensions/security/trusted-sources';
import type {PlatformProject} from '../../opening-and-saving/project-services';

/**
 * The scripts of a project's own extensions by address: the platform keeps copies of them. Only those that are `loaded`
 * here are read once more; no other address in a stranger's project is called.
 */
export async function collectCustomExtensionSources(
  sb3: Blob,
  loaded: readonly string[]
): Promise<Record<string, string>> {
  const project = JSON.parse(await readZipText(sb3, 'project.json'));
  const urls: Record<string, unknown> = Object.assign(
    {},
    project.extensionURLs,
    ...(project.targets ?? []).map((target: any) => target.extensionURLs)
  );
  const own = [...new Set(Object.values(urls))].filter(
    (url): url is string => loaded.includes(url as string) && !isTrustedExtensionURL(url as string)
  );
  return Object.fromEntries(await Promise.all(own.map(async url => [url, await fetchSource(url)])));
}

async function fetchSource(url: string): Promise<string> {
  const response = await fetch(url, {credentials: 'omit', signal: AbortSignal.timeout(30_000)});
  if (!response.ok) throw new Error(`Could not read custom extension source (${response.status}): ${url}`);
  return response.text();
}

/** Where the platform keeps its copy. The key of the project opens that, too. */
export async function extensionSourceUrl({id, projectJsonUrl}: PlatformProject, url: string): Promise<string> {
  const key = URL.canParse(projectJsonUrl ?? '') && new URL(projectJsonUrl!).searchParams.get('k');
  const query = key ? `?${new URLSearchParams({k: key})}` : '';
  return apiUrl(path`/projects/${id}/extensions/${await sha256Hex(url)}/source`) + query;
}
