/*
 * Works out from a command-line argument or link where a project comes from, and later reads its
 * name and bytes. parseOpenedFile settles the kind and the path without touching disk or network;
 * read() then picks the reader for that kind. What the path holds differs by kind, so it makes
 * sense only together with the type. For a file on the disk, the reading goes through the SeenFile
 * that saving consults later.
 */
import {readFile} from 'node:fs/promises';
import {basename, join, resolve, sep} from 'node:path';
import {fileURLToPath} from 'node:url';
import type {OpenedFileType} from '../../common/desktop-bridge';
import {toWebUrl, type FileBytes} from '../../platform/desktop-runtime';
import {addresses} from '../addresses';
import {SeenFile} from '../files/seen-file';
import {decompress} from '../schemes/brotli';
import {privilegedFetch} from '../schemes/privileged-fetch';
import {applicationFolder} from '../schemes/scheme-table';

export const DEFAULT_SAMPLE_DIRECTORY = 'dist-extensions';
const OWN_SAMPLE_DIRECTORY = 'dist-ovelt-extensions';

export interface OpenedContent {
  name: string;
  data: Uint8Array | FileBytes;
}

/** Where a project comes from. */
export class OpenedFile {
  /** What the window knows of a file on the disk. */
  readonly seen = new SeenFile();

  constructor(
    readonly type: OpenedFileType,
    /** A file's path, an address, a project's number, or a sample's name below the samples folder. */
    readonly path: string,
    /** Folder of the gallery copy that holds the sample. */
    readonly sampleDirectory = DEFAULT_SAMPLE_DIRECTORY
  ) {}

  read(): Promise<OpenedContent> {
    return readers[this.type](this);
  }
}

const readers: Record<OpenedFileType, (file: OpenedFile) => Promise<OpenedContent>> = {
  file: async ({path, seen}) => ({name: basename(path), data: await seen.read(path)}),
  url: async ({path}) => ({name: decoded(basename(path)), data: await privilegedFetch(path)}),
  async scratch({path}) {
    // The project's facts come first because the token among them belongs in the address of its
    // data.
    const facts = await privilegedFetch.json(`${addresses.scratchApi}/projects/${path}`);
    const {title, project_token: token} = facts as {title: string; project_token: string};
    return {name: title, data: await privilegedFetch(`${addresses.scratchProjects}/${path}?token=${token}`)};
  },
  async sample({path, sampleDirectory}) {
    const folder = join(applicationFolder, sampleDirectory, 'samples');
    const file = join(folder, path);
    // The join resolves "..", so a path like ../../other.sb3 shows here as one outside the folder.
    // The added separator also refuses a neighbour whose name merely begins with "samples".
    if (!file.startsWith(folder + sep)) throw new Error('Unsafe join');
    return {name: path, data: await decompress(await readFile(`${file}.br`))};
  }
};

/** What a command-line argument or a link means. A relative path counts from the working directory. */
export function parseOpenedFile(text: string, workingDirectory?: string | null, sites = addresses): OpenedFile {
  // A Windows path such as C:\maze.sb3 parses as an address with the protocol "c:". It matches
  // neither branch and is resolved as a path at the end.
  const url = URL.canParse(text) ? new URL(text) : null;
  if (url?.protocol === 'http:' || url?.protocol === 'https:') return parseWebAddress(text, sites);
  if (url?.protocol === 'file:') {
    try {
      return new OpenedFile('file', fileURLToPath(url));
    } catch {
      // Not a path on this system: read as one below.
    }
  }
  if (workingDirectory == null && resolve(text) !== text) throw new Error('A relative path needs a working directory');
  return new OpenedFile('file', resolve(workingDirectory ?? '', text));
}

function parseWebAddress(text: string, sites: typeof addresses): OpenedFile {
  const host = sites.scratchWebsite.replace(/^https?:/, '');
  const project = host && /^\/projects\/(\d+)/.exec(after(text.replace(/^https?:/, ''), host))?.[1];
  if (project) return new OpenedFile('scratch', project);
  const galleries = [
    [sites.zepharionGallery, DEFAULT_SAMPLE_DIRECTORY],
    [sites.oveltGallery, OWN_SAMPLE_DIRECTORY],
    [toWebUrl('zp-extensions://.'), DEFAULT_SAMPLE_DIRECTORY],
    [toWebUrl('ov-extensions://.'), OWN_SAMPLE_DIRECTORY]
  ];
  for (const [origin, folder] of galleries) {
    const sample = origin && /^\/samples\/(.+\.sb3)$/.exec(after(text, origin))?.[1];
    // Decoding comes before the reader's folder check, so an encoded ../ is plain by then.
    if (sample) return new OpenedFile('sample', decoded(sample), folder);
  }
  return new OpenedFile('url', text);
}

/**
 * Gives empty text when the start differs, on which both address patterns fail.
 */
const after = (text: string, start: string): string => (text.startsWith(start) ? text.slice(start.length) : '');

function decoded(name: string): string {
  try {
    return decodeURIComponent(name);
  } catch {
    // A stray percent sign, as in 100%.sb3, makes the decoding throw; the name then stays as
    // written.
    return name;
  }
}
