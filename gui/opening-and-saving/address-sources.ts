/*
 * Finds out which project the page should open and fetches its data. The address of the page is
 * asked first: a platform project wins over a repository to clone, that over a plain project
 * address, and the given id comes last. On the way the current project, the asset stores, the
 * asset host and the token are set in shared state, which later loads depend on. Bytes come
 * through the surrounding page, the platform or a direct request, in that order.
 */
import {AssetType, DataFormat} from '../../storage/asset-type';
import {saferFetch} from '../../storage/safer-fetch';
import {addresses, severalAddresses} from '../../ui/desktop/brand';
import {guiLog} from '../../ui/desktop/gui-log';
import {setCurrentProject} from './current-project';
import {guiStorage} from '../base/page-vm';
import {projectServices, type PlatformProject} from './project-services';
import {defaultProjectId, type ProjectData} from '../base/reducers/project-state';

/**
 * What every source hands back. The title is set only for platform projects.
 */
export interface FetchedProject {
  data: ProjectData;
  title?: string;
  /** Why it is the default project, and not the platform's that the address names. */
  failure?: unknown;
}

/** Parts of the page's address that name a project, until another one takes its place. */
const oneShotParameters = ['clone', 'project_url', 'platform_project', 'vn_assets', 'vn_te'];
/**
 * Missing values count as no address, so callers can pass query results directly.
 */
const isWebAddress = (text: string | null | undefined): text is string => /^https?:\/\//.test(text ?? '');
/**
 * Reads the id up to the first character that is no letter, digit, underscore or hyphen:
 * "#ov-abc_1?x=2" gives "abc_1".
 */
const platformIdInHash = (): string | undefined => /^#ov-([\w-]+)/.exec(location.hash)?.[1];

/**
 * Other parameters survive: "?project_url=u&lang=de#5" becomes "?lang=de#5". The hash goes only
 * when it names a platform project.
 */
export function clearOneShotParams(): void {
  const query = new URLSearchParams(location.search);
  const isFromPlatform = location.hash.startsWith('#ov-');
  if (!isFromPlatform && !oneShotParameters.some(name => query.has(name))) return;
  for (const name of oneShotParameters) query.delete(name);
  try {
    // Replacing keeps the history entry and its state, so the Back button gets no extra step.
    history.replaceState(
      history.state,
      '',
      location.pathname + (query.size ? `?${query}` : '') + (isFromPlatform ? '' : location.hash)
    );
  } catch {
    // The address stays as it is; only a reload would read it again.
  }
}

/** The project that the page's address names, else the one with this id. */
export async function fetchProject(
  id: string,
  isEmbedded: boolean,
  confirmClone: () => Promise<boolean>
): Promise<FetchedProject> {
  const query = new URLSearchParams(location.search);
  const [clone, projectUrl, platformProject, assets] = ['clone', 'project_url', 'platform_project', 'vn_assets'].map(
    name => query.get(name)
  );
  const platformId = platformIdInHash() ?? platformProject;
  // Also clears what an earlier project left behind when the address names no platform project.
  setCurrentProject(platformId ? {id: platformId} : null);
  if (isWebAddress(assets)) guiStorage.addVantelleAssetStore(assets);
  if (platformId) {
    // An embedding page may hand over the project's address itself, which spares the lookup. An id
    // in the hash is always looked up.
    const isGiven = isEmbedded && !platformIdInHash() && projectUrl;
    try {
      return await fetchFromPlatform(
        isGiven
          ? {id: platformId, projectJsonUrl: projectUrl, assetsBase: assets ?? undefined, trustedExtensions: []}
          : await findOnPlatform(platformId)
      );
    } catch (failure) {
      // The embedding page gets the error itself; elsewhere the default project opens and carries
      // the failure along for the caller.
      if (isEmbedded) throw failure;
      // Without a connection people go on with what they have here.
      setCurrentProject(null);
      // Without this a reload would try the same project again.
      clearOneShotParams();
      return {...(await fetchById(defaultProjectId)), failure};
    }
  }
  if (clone) return cloneProject(clone, confirmClone);
  if (projectUrl) {
    return {data: await fetchBytes(/^(https?|data):/.test(projectUrl) ? projectUrl : `https://${projectUrl}`)};
  }
  return fetchById(id);
}

/**
 * The platform service is optional and loaded on demand, so its absence is reported before
 * anything is requested.
 */
async function findOnPlatform(id: string): Promise<PlatformProject> {
  if (!projectServices.platform) throw new Error('Projects of the community cannot be opened here');
  return (await (await projectServices.platform()).getProjectForEditor(id)).project;
}

async function fetchFromPlatform(project: PlatformProject): Promise<FetchedProject> {
  const assets = project.assetsCDN ?? project.assetsBase;
  if (isWebAddress(assets)) guiStorage.addVantelleAssetStore(assets);
  // Replaces the bare id set earlier with the whole record, before the bytes are there. If
  // fetching them fails, the caller's catch resets it outside an embedding.
  setCurrentProject(project);
  return {data: await fetchBytes(project.projectJsonUrl!), title: project.title};
}

/** Through the page around the editor, if there is one that helps. */
async function fetchBytes(url: string): Promise<ArrayBuffer | Uint8Array> {
  // The service may be missing or may give no page; both lead on to the ways below.
  const parent = await projectServices.parentPage?.();
  if (parent) {
    try {
      return await parent.fetchViaParent(url);
    } catch (error) {
      // Only a warning, since the other ways can still succeed.
      guiLog.warn('The page around the editor could not fetch the project:', error);
    }
  }
  if (projectServices.platform) return (await projectServices.platform()).fetchProjectBytes(url);
  const response = await saferFetch(url);
  if (!response.ok) throw new Error(`Request returned status ${response.status}`);
  return response.arrayBuffer();
}

async function cloneProject(url: string, confirmClone: () => Promise<boolean>): Promise<FetchedProject> {
  const {versionControl, textLanguage} = projectServices;
  if (!versionControl || !textLanguage) throw new Error('Repositories cannot be opened here');
  const git = await versionControl();
  // Asks only when a repository is already there. A refusal opens the default project and drops
  // the request from the address.
  if ((await git.repoExists()) && !(await confirmClone())) {
    clearOneShotParams();
    return fetchById(defaultProjectId);
  }
  const data = await (await textLanguage()).buildSb3FromPlinkenTree(await git.cloneRepo({url}));
  // The builder may answer with a Blob, while callers expect bytes.
  return {data: data instanceof Blob ? await data.arrayBuffer() : data};
}

async function fetchById(id: string): Promise<FetchedProject> {
  // Ids made of digits alone belong to Scratch, except the default project's. The choice decides
  // which host serves the assets.
  const isScratch = /^\d+$/.test(id) && id !== defaultProjectId;
  const host = isScratch ? addresses.scratchAssets : addresses.ownAssetMirror;
  guiStorage.setAssetHost(host);
  guiLog.info(`Project from ID ${id}, using asset host: ${host}`);
  // Host and token must both be set before the load below. The default project needs no token, and
  // one in the address saves a request for it.
  guiStorage.setProjectToken(id === defaultProjectId ? '' : (tokenInAddress() ?? (await fetchToken(id))));
  const asset = await guiStorage.load(AssetType.Project, id, DataFormat.JSON);
  if (!asset?.data) throw new Error('Could not find project');
  return {data: asset.data};
}

function tokenInAddress(): string | null {
  // Without a question mark, indexOf gives -1, the sum is 0 and the slice starts at the end,
  // leaving nothing. "#123?token=abc" leaves "token=abc".
  const inHash = location.hash.slice(location.hash.indexOf('?') + 1 || location.hash.length);
  // A token in the query wins over one in the hash.
  return new URLSearchParams(location.search).get('token') ?? new URLSearchParams(inHash).get('token');
}

async function fetchToken(id: string): Promise<string> {
  try {
    return (await fetchProjectMetadata(id)).project_token;
  } catch (error) {
    guiLog.error(error);
    // The message names the likely cause for the user, and the real error stays attached as its
    // cause.
    throw new Error(
      'Cannot access project token. Project is probably unshared. ' +
        `See ${addresses.documentation}/advanced/unshared-projects`,
      {cause: error}
    );
  }
}

/** Of a project on the Scratch website. */
export async function fetchProjectMetadata(id: string): Promise<{project_token: string; [fact: string]: unknown}> {
  // Thrown as it is when the list of mirrors is empty.
  let firstFailure: unknown = new Error('No address of a server is set');
  for (const [i, mirror] of severalAddresses(addresses.scratchApiMirrors).entries()) {
    try {
      const response = await fetch(`${mirror}/api/projects/${id}`);
      // The body is parsed before the status is checked, so an answer that is no JSON counts as a
      // failure of this mirror too.
      const metadata = await response.json();
      if (response.ok) return metadata;
      // Caught just below, so a bad status also moves on to the next mirror.
      throw new Error(
        response.status === 404 ? 'Project is probably unshared' : `Unexpected status code: ${response.status}`
      );
    } catch (error) {
      // When all mirrors fail, the error of the first one is reported, not that of the last
      // fallback.
      if (i === 0) firstFailure = error;
    }
  }
  throw firstFailure;
}
