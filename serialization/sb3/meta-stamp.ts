import {isRecord} from '../../common/empty-record';
import type {NamedPoint} from '../../common/named-point';
import type {RuntimeInterface} from '../../project/runtime-interface';
import type {ProjectMeta} from './format';

export interface MetaAuthor {
  username: string;
  id: string | number | null;
}

/** What this needs of the virtual machine. */
interface Serializer {
  runtime: Pick<RuntimeInterface, 'platform'>;
  points: {
    writeProject: NamedPoint<(targetId?: string | null, options?: any) => string>;
    readProject: NamedPoint<(project: any, archive: any) => any>;
  };
}

/** Keys of the last file's meta record that every save writes anew, or that older versions wrote. */
const RENEWED = new Set(['semver', 'vm', 'origin', 'agent', 'platform', 'createdAt', 'savedAt']);

let author: MetaAuthor | null = null;
let lastMeta: Partial<ProjectMeta> | null = null;
let created: string | null = null;

/** Who is signed in, for the next saves. */
export function setMetaAuthor(user?: {username?: string; id?: string | number | null} | null): void {
  author = user?.username ? {username: user.username, id: user.id ?? null} : null;
}

/** The meta record of the project as it was last loaded or saved. */
export function getLastProjectMeta(): Partial<ProjectMeta> | null {
  return lastMeta;
}
export const getCurrentProjectMeta = getLastProjectMeta;

function makeStamp(vm: Serializer): Partial<ProjectMeta> {
  const now = new Date().toISOString();
  created ??= now;
  return {
    ...Object.fromEntries(Object.entries(lastMeta ?? {}).filter(([key]) => !RENEWED.has(key))),
    created,
    edited: now,
    agent: globalThis.navigator?.userAgent ?? '',
    ...(author && {author: {...author}}),
    platform: {...vm.runtime.platform}
  };
}

/** Makes every saved project say when it was made and saved, by whom and with what. */
export function installProjectMetaStamping(vm: Serializer, options: {nativeMeta?: boolean} = {}): void {
  const {nativeMeta = Boolean((vm.constructor as {SUPPORTS_SERIALIZE_META?: boolean}).SUPPORTS_SERIALIZE_META)} =
    options;
  vm.points.writeProject.instead((toJSON, targetId, saveOptions) => {
    if (targetId) return toJSON(targetId, saveOptions);
    const stamp = makeStamp(vm);
    if (nativeMeta) {
      lastMeta = {...lastMeta, ...stamp};
      return toJSON(targetId, {...saveOptions, meta: stamp});
    }
    const text = toJSON(targetId, saveOptions);
    try {
      const project = JSON.parse(text);
      lastMeta = project.meta = {...project.meta, ...stamp};
      return JSON.stringify(project);
    } catch {
      return text;
    }
  });

  vm.points.readProject.before(project => {
    lastMeta = project.meta = mendMeta(project.meta);
    created = lastMeta.created ?? lastMeta.createdAt ?? null;
  });
}

const TEXTS = ['semver', 'vm', 'agent', 'origin', 'created', 'createdAt', 'edited', 'savedAt'];

/** Other programs write here what they like, and windows show it. What is no text where one belongs is left out. */
function mendMeta(stored: unknown): Partial<ProjectMeta> {
  const meta: Partial<ProjectMeta> = isRecord(stored) ? {...stored} : {};
  const {author: writer, platform} = meta as Record<string, unknown>;
  dropOdd(meta, TEXTS);
  delete meta.author;
  delete meta.platform;
  if (isRecord(writer)) meta.author = texts(writer, 'username', 'id');
  if (isRecord(platform))
    meta.platform = texts(platform, 'name', 'url', 'version') as unknown as ProjectMeta['platform'];
  return meta;
}

function texts(record: Record<string, unknown>, ...names: string[]): Record<string, unknown> {
  const mended = {...record};
  dropOdd(mended, names);
  return mended;
}

function dropOdd(record: Record<string, unknown>, names: readonly string[]): void {
  for (const name of names) if (!['string', 'number'].includes(typeof record[name])) delete record[name];
}
