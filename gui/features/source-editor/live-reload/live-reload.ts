/*
 * Keeps the shown project in step with one that a server rebuilds. The address of the page names
 * the project and the socket; each message of type 'packed' that arrives there passes through
 * receive, which lets one update run at a time, to take. That fetches the new project.json,
 * compares it with the one taken last, and either exchanges scripts in the running project or
 * opens the whole file anew. The functions inside startPlinkenLiveReload share its local variables
 * as their state.
 */
import type {Store} from 'redux';
import {errorText} from '../../../../common/error-text';
import type {ProjectEntry} from '../../../../serialization/sb3/format';
import {ZipArchive} from '../../../../storage/zip-archive';
import type {VM} from '../../../../vm/virtual-machine';
import {hasWorkToLose, keepSafe, replaceProject} from '../../../opening-and-saving/load-project';
import type {AppState} from '../../../base/reducers/app-state';
import {decide} from './changes';
import {showLiveStatus} from './overlay';
import {patchTargets} from './patch';

/** Sent by the server that rebuilds the project. */
interface Packed {
  type?: string;
  /** Of the new project.json. */
  manifestUrl?: string;
  /** Of the new project file. */
  projectUrl?: string;
}

const PREFIX = '[plinken-live]';
const LONGEST_WAIT = 10_000;

/** Where rebuilds are told of; null when the address of the page asks for nothing. */
export function findEndpoint(page: string): {project: string; endpoint: string} | null {
  const query = new URL(page).searchParams;
  const [project, live] = [query.get('project_url'), query.get('plinken_live')];
  // The project may be given relative to the page, so both the test and the URL below resolve it
  // against that.
  if (!project || !live || !URL.canParse(project, page)) return null;
  const url = new URL(project, page);
  // With 1 or true the socket is the path /live on the project's own host and port, wss for an
  // https project and ws otherwise. Another value is itself the endpoint.
  if (live !== '1' && live !== 'true') return {project: url.href, endpoint: live};
  return {project: url.href, endpoint: `${url.protocol === 'https:' ? 'wss' : 'ws'}://${url.host}/live`};
}

/** Follows a project that others rebuild, as its page's address asks. Answers what ends that. */
export function startPlinkenLiveReload(vm: VM, store: Store<AppState>): (() => void) | undefined {
  const found = findEndpoint(location.href);
  if (!found || !('WebSocket' in globalThis)) return undefined;
  const {project, endpoint} = found;
  let socket: WebSocket;
  // The constructor throws for an address it can't use; a connection that fails later is told
  // through onerror and onclose.
  try {
    socket = new WebSocket(endpoint);
  } catch (error) {
    showLiveStatus(`[plinken] live reload disconnected: ${errorText(error)}`, {isError: true});
    return undefined;
  }
  // The project.json that the next one is compared with; null until the first fetch or the first
  // update has succeeded.
  let baseline: ProjectEntry | null = null;
  let isDisposed = false;
  let isBusy = false;
  let pending: Packed | null = null;

  const reloadWhole = async (url: string, reason: string): Promise<string> => {
    // The download comes first, so that a failing one leaves the shown project alone.
    const {bytes} = await fetchProjectFile(url);
    const isShown = await replaceProject(store, async open =>
      (await open(bytes, {skipGitImport: true, cause: 'fetch'})) ? {} : null
    );
    if (!isShown) throw new Error('another project was opened meanwhile');
    return `soft reload: ${reason}`;
  };
  const take = async ({manifestUrl, projectUrl = project}: Packed): Promise<void> => {
    await whenThereAreTargets(vm);
    // A manifest spares the download of the whole file; without one, project.json is read out of
    // that file.
    const next: ProjectEntry = manifestUrl
      ? await (await fetchFresh(manifestUrl)).json()
      : (await fetchProjectFile(projectUrl)).json;
    const decision = baseline ? decide(baseline, next) : {kind: 'reload' as const, reason: 'baseline not ready'};
    let message: string;
    if (decision.kind === 'reload') {
      message = await reloadWhole(projectUrl, decision.reason);
    } else {
      // The user's own blocks may be among those that are replaced.
      const {scratchGui} = store.getState();
      if (decision.targets.length && hasWorkToLose(store.getState())) await keepSafe(vm, scratchGui.projectTitle);
      const patched = patchTargets(vm, decision.targets);
      // Scripts of earlier targets may be exchanged already when a later one is not found; loading
      // the whole project covers these too.
      message = 'message' in patched ? patched.message : await reloadWhole(projectUrl, patched.reason);
    }
    // Reached only on success. After a failure the next project is still compared with the last
    // one that was taken.
    baseline = next;
    showLiveStatus(`[plinken] ${message}`);
    console.info(PREFIX, message);
  };
  /** One after the other; of those that come meanwhile only the last. */
  const receive = async (packed: Packed): Promise<void> => {
    // If B and C arrive while A is being taken, C overwrites B, and the loop below goes on with C.
    pending = packed;
    if (isBusy) return;
    isBusy = true;
    while (pending) {
      const current: Packed = pending;
      // Emptied before the wait, or a message that arrives during it would be lost.
      pending = null;
      // Caught inside the loop, so that a failure neither ends it nor leaves isBusy set.
      await take(current).catch(error => {
        console.error(PREFIX, 'reload failed', error);
        showLiveStatus(`[plinken] reload failed: ${errorText(error)}`, {isError: true});
      });
    }
    isBusy = false;
  };

  socket.onopen = () => showLiveStatus('[plinken] live reload connected');
  socket.onclose = socket.onerror = () => {
    if (!isDisposed) showLiveStatus('[plinken] live reload disconnected', {isError: true});
  };
  socket.onmessage = ({data}) => {
    const packed = parse(data);
    if (packed.type === 'packed' && !isDisposed) void receive(packed);
  };
  whenThereAreTargets(vm)
    .then(() => fetchProjectFile(project))
    .then(({json}) => {
      // An update may have finished before this first fetch; its newer baseline must stay.
      if (!isDisposed) baseline ??= json;
    })
    .catch(error => console.warn(PREFIX, 'failed to set baseline', error));
  return () => {
    // Set before closing, so that onclose doesn't report a disconnection that was asked for.
    isDisposed = true;
    socket.close();
  };
}

/**
 * Text that is not JSON, and the JSON value null, become an empty object, which has no type and is
 * ignored.
 */
function parse(data: unknown): Packed {
  try {
    return JSON.parse(String(data)) ?? {};
  } catch {
    return {};
  }
}

async function whenThereAreTargets({runtime}: VM): Promise<void> {
  const end = Date.now() + LONGEST_WAIT;
  // Looks every 100 ms, and after ten seconds returns even if there are still no targets.
  while (!runtime.targets.length && Date.now() < end) await new Promise(resolve => setTimeout(resolve, 100));
}

async function fetchFresh(url: string): Promise<Response> {
  // A rebuilt project may keep its address, so the cache of the browser must not answer.
  const response = await fetch(url, {cache: 'no-store'});
  // fetch rejects only when there is no response; a 404 arrives as a normal one and has to be
  // turned into an error here.
  if (!response.ok) throw new Error(`fetch ${response.status} ${response.statusText}`);
  return response;
}

async function fetchProjectFile(url: string): Promise<{bytes: Uint8Array; json: ProjectEntry}> {
  const bytes = new Uint8Array(await (await fetchFresh(url)).arrayBuffer());
  const entry = (await ZipArchive.open(bytes)).get('project.json');
  if (!entry) throw new Error('Invalid sb3: missing project.json');
  return {bytes, json: JSON.parse(new TextDecoder().decode(await entry.read()))};
}
