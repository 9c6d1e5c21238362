import {isRecord} from '../../common/empty-record';
import {parse, stringify} from '../../common/json';
import {isScratch1} from '../../serialization/sb1/read-project';
import {REPOSITORY} from '../../serialization/unpackager';
import {writeZip, ZipArchive, type FileToZip} from '../../storage/zip-archive';
import {addresses, severalAddresses} from '../../ui/desktop/brand';
import {AbortError, CannotAccessProjectError, HTTPError} from '../errors';
import {request} from '../request';
import {fetchAsset} from './fetch-asset';
import {findMissingAssets, renumberAssets, type WantedAsset} from './wanted-assets';

export type ProgressKind = 'metadata' | 'project' | 'assets' | 'compress';

export interface DownloadOptions {
  /** Address of the server for files that are missing, with "$id" in place of a file's name. Without one they stay away. */
  assetHost?: string;
  signal?: AbortSignal;
  onProgress?: (kind: ProgressKind, done: number, total: number) => void;
  /** May answer with another project, which takes the place of this one. */
  processJSON?: (type: 'sb3' | 'sb2', project: any) => unknown;
  /** Of all files in the archive. */
  date?: Date;
  compress?: boolean;
}

/** A project with all its files, as an archive; of Scratch 1 the file as it is. */
export interface ProjectFile {
  title: string;
  type: 'sb3' | 'sb2' | 'sb';
  arrayBuffer: ArrayBuffer;
}

const PROJECT_JSON = 'project.json';
/** Equal projects give equal archives. */
const DEFAULT_DATE = new Date(Date.UTC(2021, 11, 31));

const defaultAssetHost = (): string =>
  addresses.scratchAssets && `${addresses.scratchAssets}/internalapi/asset/$id/get/`;

function ensureNotAborted({signal}: DownloadOptions): void {
  if (signal?.aborted) throw new AbortError('The operation was aborted.');
}

export async function downloadProjectFromBuffer(
  data: ArrayBuffer | ArrayBufferView,
  options: DownloadOptions = {}
): Promise<ProjectFile> {
  ensureNotAborted(options);
  const bytes = toBytes(data);
  if (bytes[0] === '{'.charCodeAt(0)) return downloadProjectFromJSON(new TextDecoder().decode(bytes), options);
  if (isScratch1(bytes)) return {title: '', type: 'sb', arrayBuffer: bytes.buffer};
  const archive = await ZipArchive.open(bytes).catch(error => {
    throw new Error('Cannot parse project: not a zip or sb', {cause: error});
  });
  const files = flatten(archive);
  const json = files.get(PROJECT_JSON);
  if (!json) throw new Error(`${PROJECT_JSON} is missing`);
  const project = parse(new TextDecoder().decode(await json.read()));
  ensureNotAborted(options);
  const packed = new Map<string, FileToZip>([...files].map(([name, entry]) => [name, {name, entry}]));
  if (typeOf(project) === 'sb3') {
    // Some tools write names in capital letters, or with Windows' separators. Players ask for the usual ones.
    for (const {file} of findMissingAssets(project, name => packed.has(withSmallEnding(name)))) {
      const entry = archive.findAsset(file);
      if (entry) packed.set(withSmallEnding(file), {name: withSmallEnding(file), entry});
    }
  }
  const isRenamed = packed.size > files.size;
  const {type, isChanged} = await complete(project, packed, options);
  const isFlat = archive.entries.every(({name}) => files.has(name));
  const isNew = isChanged || isRenamed || !isFlat || options.date;
  return {title: '', type, arrayBuffer: isNew ? await write(packed, options) : bytes.buffer};
}

export async function downloadProjectFromJSON(
  json: string | object,
  options: DownloadOptions = {}
): Promise<ProjectFile> {
  const files = new Map<string, FileToZip>();
  const {type} = await complete(typeof json === 'string' ? parse(json) : json, files, options);
  return {title: '', type, arrayBuffer: await write(files, options)};
}

export async function downloadProjectFromURL(url: string, options: DownloadOptions = {}): Promise<ProjectFile> {
  const onProgress = (share: number): void => options.onProgress?.('project', share, 1);
  onProgress(0);
  const {signal} = options;
  const data = await request({url, type: 'arraybuffer', progressCallback: onProgress, signal}).catch(asNoAccess);
  onProgress(1);
  const [, title = ''] = /([^/]*)\.sb[23]?$/.exec(url) ?? [];
  return {...(await downloadProjectFromBuffer(data, options)), title: decode(title)};
}

export async function downloadProjectFromID(id: string, options: DownloadOptions = {}): Promise<ProjectFile> {
  options.onProgress?.('metadata', 0, 1);
  const {title, project_token: token} = await getProjectMetadata(id, options);
  options.onProgress?.('metadata', 1, 1);
  ensureNotAborted(options);
  const query = token ? `?token=${encodeURIComponent(token)}` : '';
  const project = await downloadProjectFromURL(`${addresses.scratchProjects}/${id}${query}`, options);
  return {...project, title: title || project.title};
}

export function getProjectMetadata(
  id: string,
  {signal}: DownloadOptions = {}
): Promise<{title?: string; project_token?: string}> {
  const url = severalAddresses(addresses.scratchApiMirrors).map(mirror => `${mirror}/api/projects/${id}`);
  return request({url, type: 'json', signal}).catch(error => asNoAccess(error, `${id} is unshared or does not exist`));
}

function asNoAccess(error: Error, message = error.message): never {
  throw error instanceof HTTPError && error.status === 404 ? new CannotAccessProjectError(message) : error;
}

/** Exactly the bytes of a view, which may show a part of a larger buffer. */
function toBytes(data: ArrayBuffer | ArrayBufferView): Uint8Array<ArrayBuffer> {
  if (data instanceof ArrayBuffer) return new Uint8Array(data);
  return new Uint8Array(data.buffer, data.byteOffset, data.byteLength).slice();
}

/** A name with a damaged escape is shown as it stands. */
function decode(name: string): string {
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}

const withSmallEnding = (file: string): string => file.replace(/\.[^.]*$/, ending => ending.toLowerCase());

/** Some tools pack a project's files into a folder. */
function flatten({entries}: ZipArchive): Map<string, ZipArchive['entries'][number]> {
  const own = entries.filter(({name}) => !`/${name}`.includes(`/${REPOSITORY}`));
  const files = new Map(own.filter(({name}) => !name.includes('/')).map(entry => [entry.name, entry]));
  for (const entry of own.filter(({name}) => name.includes('/'))) {
    const name = entry.name.slice(entry.name.lastIndexOf('/') + 1);
    if (files.has(name)) throw new Error(`Path conflict ${entry.name}`);
    files.set(name, entry);
  }
  return files;
}

function typeOf(project: unknown): 'sb3' | 'sb2' {
  if (isRecord(project) && Object.hasOwn(project, 'targets')) return 'sb3';
  if (isRecord(project) && Object.hasOwn(project, 'objName')) return 'sb2';
  throw new Error('Unknown project type: null');
}

/** Adds what the project lacks, and the project itself when it is new. */
async function complete(
  project: any,
  files: Map<string, FileToZip>,
  options: DownloadOptions
): Promise<{type: 'sb3' | 'sb2'; isChanged: boolean}> {
  const type = typeOf(project);
  const {assetHost = defaultAssetHost()} = options;
  const findMissing = type === 'sb3' ? findMissingAssets : renumberAssets;
  const fetched = assetHost
    ? await fetchAll(
        findMissing(project, name => files.has(name)),
        assetHost,
        options
      )
    : [];
  const other = await options.processJSON?.(type, project);
  ensureNotAborted(options);
  const isRenumbered = type === 'sb2' && fetched.length > 0;
  const isChanged = Boolean(other) || isRenumbered || !files.has(PROJECT_JSON);
  if (isChanged) add(files, PROJECT_JSON, new TextEncoder().encode(stringify(other || project)));
  for (const {file, data} of fetched) add(files, file, data);
  return {type, isChanged: isChanged || fetched.length > 0};
}

function add(files: Map<string, FileToZip>, name: string, data: Uint8Array): void {
  files.set(name, {name, data, compression: 'DEFLATE'});
}

async function fetchAll(
  wanted: readonly WantedAsset[],
  host: string,
  {signal, onProgress}: DownloadOptions
): Promise<{file: string; data: Uint8Array}[]> {
  let arrived = 0;
  let report: ReturnType<typeof setTimeout> | undefined;
  const tell = (): void => {
    report = undefined;
    if (!signal?.aborted) onProgress?.('assets', arrived, wanted.length);
  };
  // Hundreds may come in one go.
  const tellSoon = (): void => {
    report ??= setTimeout(tell);
  };
  if (wanted.length) tellSoon();
  const files = await Promise.all(
    wanted.map(async ({file, asset}) => {
      const data = new Uint8Array(
        await fetchAsset(
          host.replace('$id', () => encodeURIComponent(asset)),
          signal
        )
      );
      arrived++;
      tellSoon();
      return {file, data};
    })
  ).finally(() => clearTimeout(report));
  if (wanted.length) tell();
  return files;
}

async function write(files: Map<string, FileToZip>, options: DownloadOptions): Promise<ArrayBuffer> {
  ensureNotAborted(options);
  const archive = await writeZip(packing([...files.values()], options), options.date ?? DEFAULT_DATE);
  ensureNotAborted(options);
  return archive.buffer;
}

const sizeOf = (file: FileToZip): number => ('entry' in file ? file.entry.size : file.data.length);

async function* packing(files: FileToZip[], options: DownloadOptions): AsyncGenerator<FileToZip> {
  const total = files.reduce((sum, file) => sum + sizeOf(file), 0) || 1;
  let done = 0;
  for (const file of files) {
    ensureNotAborted(options);
    if (options.compress !== false) yield file;
    else yield {name: file.name, data: 'entry' in file ? await file.entry.read() : file.data, compression: 'STORE'};
    // Asked for the next file, the last one is written.
    done += sizeOf(file);
    options.onProgress?.('compress', done / total, 1);
  }
}
