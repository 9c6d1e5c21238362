/*
 * Finds the project inside a packaged page or zipped site and returns its bytes with their kind.
 * Input that opens as a zip is treated as a site, whose entries are filtered into a new archive.
 * Other input is decoded as text and offered to a list of page formats in order, which either
 * decode an embedded file or rebuild a zip from separate assets. Embedded files are mostly passed
 * through a check of their project.json to learn their kind. When nothing fits, the page is
 * searched for signs that explain why.
 */
import {base64ToUint8Array} from '../common/base64';
import {writeZip, ZipArchive, type FileToZip, type ZipEntry} from '../storage/zip-archive';
import {getSb3Compression} from './sb3/compression';

export interface UnpackedProject {
  type: 'sb3' | 'sb2' | 'sb';
  data: Uint8Array;
}
type Bytes = Uint8Array<ArrayBuffer>;

const log = (...values: unknown[]): void => console.log('[Unpackager]', ...values);
const utf8 = new TextDecoder();
/** Where a project keeps its versions: not for those who get only the project. */
export const REPOSITORY = '.ovelt-git/';

/** Gets the project file out of a packaged project: a page, or a zipped site. Rejects with a message for the user. */
export async function unpackage(file: Blob | Uint8Array | ArrayBuffer): Promise<UnpackedProject> {
  log('unpackage started');
  let bytes: Bytes;
  try {
    // Given a Uint8Array this makes a copy, and given an ArrayBuffer it makes a view on the same
    // memory. The cast serves the type checker only.
    bytes = new Uint8Array(file instanceof Blob ? await file.arrayBuffer() : (file as ArrayBuffer));
  } catch (error) {
    throw new Error('Could not read blob as text', {cause: error});
  }
  const archive = await openZip(bytes);
  if (archive) {
    log('Input is a zip file');
    return unpackSite(archive);
  }
  log('Input is not a zip, trying text parsing');
  const page = utf8.decode(bytes);
  // A format answers null to pass the page on. Once one recognises its pattern, a failure in
  // decoding rejects the whole call and later formats are not tried.
  for (const read of pageFormats) {
    const result = await read(page);
    if (result) return result;
  }
  throw new Error(explainMissingProject(page));
}

/** What is to be read of a file that the user opens: a packaged page holds a whole project file. */
export async function projectInFile(bytes: Uint8Array | ArrayBuffer): Promise<Uint8Array> {
  const file = new Uint8Array(bytes as ArrayBuffer);
  // Looking at the first 1000 bytes is enough to see whether the text starts with '<' after white
  // space. A zip starts with 'PK' and is returned as it is.
  return /^\s*</.test(utf8.decode(file.subarray(0, 1000))) ? (await unpackage(file)).data : file;
}

/** Tells what kind of project the bytes are. What is no archive is passed on for others to recognise. */
export async function unpackageBinaryBlob(bytes: Uint8Array): Promise<UnpackedProject> {
  log('unpackageBinaryBlob started');
  const archive = await openZip(bytes);
  if (archive) {
    log('Found zip structure, searching for project.json');
    const entry = findAnywhere(archive, 'project.json');
    if (entry) {
      const project = JSON.parse(utf8.decode(await entry.read()));
      // The order matters when both keys are present: "targets" wins and the project counts as
      // sb3.
      const type = 'targets' in project ? 'sb3' : 'objName' in project ? 'sb2' : null;
      if (!type) throw new Error('Can not determine project.json type');
      log('Identified project type:', type);
      return {type, data: bytes};
    }
    log('No project.json found in zip');
  }
  // Reached by bytes that are no zip and also by a zip without a project.json, so this type is a
  // fallback and not a finding.
  log('Returning as raw sb format');
  return {type: 'sb', data: bytes};
}

/**
 * The two bytes are 'PK', with which a zip begins. Null covers empty input, another beginning and
 * an archive that fails to open, so callers go on with their other reading instead of failing
 * here.
 */
async function openZip(bytes: Uint8Array): Promise<ZipArchive | null> {
  if (bytes[0] !== 0x50 || bytes[1] !== 0x4b) return null;
  try {
    return await ZipArchive.open(bytes);
  } catch {
    return null;
  }
}

/**
 * An entry at the top level wins over nested ones, among which the first in archive order is
 * taken. The slash keeps 'myproject.json' from passing for 'project.json'.
 */
function findAnywhere(archive: ZipArchive, fileName: string): ZipEntry | undefined {
  return archive.get(fileName) ?? archive.entries.find(({name}) => name.endsWith(`/${fileName}`));
}

/** A zipped site, or an application around one, has the project deeper than project files have it. */
export const isSite = (archive: ZipArchive): boolean =>
  Boolean(findAnywhere(archive, 'index.html')) &&
  ['project.json', 'project.zip'].some(name => findAnywhere(archive, name));

/**
 * A loose project.json is preferred, and its folder decides which entries belong to the project.
 * Without one, a nested binary is handed on whole and its kind is read from its own content.
 */
export async function unpackSite(archive: ZipArchive): Promise<UnpackedProject> {
  const project = findAnywhere(archive, 'project.json');
  if (!project) {
    const binary = findAnywhere(archive, 'project.zip') ?? findAnywhere(archive, 'project');
    if (!binary) throw new Error('Input was a zip but we could not find a project.');
    log('Found project binary in zip');
    return unpackageBinaryBlob(await binary.read());
  }
  log('Found project.json in zip');
  // For 'assets/project.json' this is 'assets/'. At the top level it is the empty string, which
  // lets the whole archive through the test below.
  const folder = project.name.slice(0, -'project.json'.length);
  const text = utf8.decode(await project.read());
  const counts = {sb3: 0, sb2: 0};
  const kept: FileToZip[] = [];
  for (const entry of archive.entries) {
    if (!entry.name.startsWith(folder)) continue;
    const name = entry.name.slice(folder.length);
    const isSb3 = /^[0-9a-f]{32}\.\w+$/i.test(name);
    const isSb2 = /^\d+\.\w+$/.test(name);
    if (isSb3) counts.sb3++;
    else if (isSb2) counts.sb2++;
    // The name is searched for with its JSON quotes, so 'a.md' is not found inside "data.md". This
    // keeps files that the project mentions though their names fit neither asset pattern.
    if (isSb3 || isSb2 || name === 'project.json' || name.startsWith(REPOSITORY) || text.includes(JSON.stringify(name)))
      kept.push({name, entry});
  }
  // One sb3-style name is enough to make it sb3, and so is having no assets at all.
  const type = counts.sb2 > 0 && counts.sb3 === 0 ? 'sb2' : 'sb3';
  log('Detected assets - sb3:', counts.sb3, ', sb2:', counts.sb2, ', type:', type);
  // Entries are written under their names without the folder, which puts project.json at the top
  // level of the new archive.
  return {type, data: await writeZip(kept)};
}

type PageFormat = (page: string) => Promise<UnpackedProject> | null;

/** The ways in which packagers have put projects into pages; the first that fits counts. */
const pageFormats: readonly PageFormat[] = [
  page => {
    // The chunks are decoded as one text with the sum of their sizes. Chunks of 40 and 90 bytes
    // give 50 and 115 characters, so 165 characters for 130 bytes. This works as long as each
    // chunk but the last holds a multiple of four bytes.
    const chunks = [...page.matchAll(/<script data="([^"]+)">decodeChunk\((\d+)\)<\/script>/g)];
    if (!chunks.length) return null;
    log('Found base85 encoded data with decodeChunk pattern');
    const length = chunks.reduce((sum, [, , size]) => sum + Number(size), 0);
    return unpackageBinaryBlob(decodeGroups(chunks.map(([, text]) => text).join(''), length, MAIN_ALPHABET));
  },
  page => {
    // The length stands at the start of the first element only, so the texts must be joined in
    // page order before decoding.
    const parts = [...page.matchAll(/<script type="p4-project">([^<]*)<\/script>/g)];
    if (!parts.length) return null;
    log('Found base85 encoded data with p4-project script');
    return unpackageBinaryBlob(decodeBase85(parts.map(([, text]) => text).join('')));
  },
  page => {
    const match =
      /const result = base85decode\("(.+)"\);/.exec(page) ??
      /<script id="p4-encoded-project-data" type="p4-encoded-project-data">([^<]+)<\/script>/.exec(page);
    if (!match) return null;
    log('Found base85 encoded data with base85decode function');
    return unpackageBinaryBlob(decodeBase85(match[1]));
  },
  page => {
    // The set of characters contains no quotes, so a match cannot run past the end of the string
    // literal.
    const uri = '([a-zA-Z0-9+/=\\-:;,]+)';
    const match =
      new RegExp(`const getProjectData = \\(\\) => fetch\\("${uri}"\\)`).exec(page) ??
      new RegExp(`var project = '${uri}';`).exec(page) ??
      new RegExp(`window\\.__PACKAGER__ = \\{\\n {4}projectData: "${uri}"`).exec(page);
    if (!match) return null;
    log('Found data URI encoded project');
    return unpackageBinaryBlob(decodeDataUri(match[1]));
  },
  page => {
    const options = /<script>\nconst GENERATED = \d+\nconst initOptions = (\{[^]+\})\ninit\(initOptions\)\n<\/script>/;
    const match = options.exec(page);
    if (!match) return null;
    log('Found htmlifier initOptions pattern');
    const {assets} = JSON.parse(match[1]) as {assets: Record<string, string>};
    if (assets.file) {
      log('Found compressed project data in htmlifier assets');
      return Promise.resolve({type: 'sb', data: decodeDataUri(assets.file)});
    }
    log('Rebuilding project zip from htmlifier assets');
    // The other keys are already file names and stay as they are.
    return rebuild(Object.entries(assets).map(([key, uri]) => [key === 'project' ? 'project.json' : key, uri]));
  },
  page => {
    // The assets are matched up to the first '}', so this fits a flat object whose names and
    // values contain no such brace.
    const match = /var TYPE = 'json',\nPROJECT_JSON = "([^"]*)",\nASSETS = (\{[^}]*\}),/.exec(page);
    if (!match) return null;
    log('Found alternative htmlifier format');
    return rebuild([['project.json', match[1]], ...Object.entries<string>(JSON.parse(match[2]))]);
  }
];

/**
 * The type is not looked up in the project, as both callers supply separate files that are written
 * in the sb3 layout. The compression is chosen for each file by its name.
 */
async function rebuild(files: ReadonlyArray<readonly [name: string, uri: string]>): Promise<UnpackedProject> {
  const data = await writeZip(
    files.map(([name, uri]) => ({name, data: decodeDataUri(uri), compression: getSb3Compression(name)}))
  );
  return {type: 'sb3', data};
}

/**
 * Elements that belong to a running player. The tags are left open at the end so that further
 * attributes do not prevent a match.
 */
const PLAYER_MARKS = [
  '<style class="scratch-render-styles"',
  '<div class="sc-layers"',
  '<canvas class="sc-canvas"',
  '<div class="scratch-render-overlays"',
  '<div class="sc-monitor-overlay"'
];

/**
 * The missing script is tested first, so a page that shows both signs is reported as an incomplete
 * zip.
 */
function explainMissingProject(page: string): string {
  if (page.includes('<script src="script.js"></script>')) {
    log('Error: Only HTML file provided, not complete zip');
    return 'It looks like the project was packaged as a zip, but only the HTML file was provided.';
  }
  if (PLAYER_MARKS.some(mark => page.includes(mark))) {
    log('Error: HTML saved after project loaded');
    return (
      'It looks like you saved the HTML after the project loads. This does not work as the project data is ' +
      'removed from the HTML as the project loads to save memory.'
    );
  }
  log('Error: Could not find project in input');
  return 'Input was not a zip and we could not find project.';
}

/**
 * Everything after the first comma is data: 'data:text/plain;base64,QUI=' gives the bytes 65 and
 * 66. Without the ';base64' ending, the data is percent-decoded and turned into UTF-8. If there is
 * no comma, body is the whole text, but the check throws before it is used.
 */
function decodeDataUri(uri: string): Bytes {
  const at = uri.indexOf(',');
  const body = uri.slice(at + 1);
  if (!uri.startsWith('data:') || at < 0) throw new Error('The page holds a damaged data URI.');
  return uri.slice(0, at).endsWith(';base64')
    ? base64ToUint8Array(body)
    : new TextEncoder().encode(decodeURIComponent(body));
}

// Base85: five characters for four bytes, the lowest digit first

/** Digits by character code. Some characters are replaced by ones that need no escaping in a page. */
function alphabet(firstCode: number, replacements: Record<string, string>): Uint8Array {
  // The highest code in use is 42 + 84 = 126, so 128 places suffice. Characters within the table
  // that belong to no digit read as 0.
  const digits = new Uint8Array(128);
  for (let digit = 0; digit < 85; digit++) digits[firstCode + digit] = digit;
  for (const [written, meant] of Object.entries(replacements)) {
    // For '(' in the main alphabet this stores 60 - 42 = 18, the digit that '<' would have had.
    digits[written.charCodeAt(0)] = meant.charCodeAt(0) - firstCode;
  }
  return digits;
}
const MAIN_ALPHABET = alphabet(42, {'(': '<', ')': '>'});
const OLDER_ALPHABET = alphabet(41, {'~': '\\'});

/** Text that begins with its number of bytes and a comma. The way in which the number is written tells the alphabet. */
export function decodeBase85(text: string): Bytes {
  // The split must be at the first comma, because a comma is also a digit in both alphabets and
  // may occur in the body.
  const at = text.indexOf(',');
  const [prefix, body] = [text.slice(0, at), text.slice(at + 1)];
  // Lengths in plain digits occur with both alphabets. The older one writes '~' in place of the
  // backslash, so a backslash in the text points to the main one.
  if (/^\d+$/.test(prefix))
    return decodeGroups(body, Number(prefix), text.includes('\\') ? MAIN_ALPHABET : OLDER_ALPHABET);
  // Letters stand for the digits of the length, 'a' for 0: 'bca' is read as '120'. Other
  // characters lead to a number that the length check has to judge.
  const length = Array.from(prefix, letter => String.fromCharCode(letter.charCodeAt(0) - 49)).join('');
  return decodeGroups(body, Number(length), MAIN_ALPHABET);
}

/**
 * The length is tested in the positive and then negated, so that NaN from an unreadable prefix is
 * refused too.
 */
function decodeGroups(text: string, length: number, digits: Uint8Array): Bytes {
  // The declared number may be anything; the text cannot hold more than it has.
  if (!(length >= 0 && length <= text.length)) {
    throw new RangeError('The project in the page is damaged: its length is wrong.');
  }
  // Groups are written four bytes at a time, so the buffer is rounded up: 5 bytes need a buffer of
  // 8 and come from 10 characters.
  const view = new DataView(new ArrayBuffer(Math.ceil(length / 4) * 4));
  // An incomplete group at the end is ignored. Text with more full groups than the length calls
  // for runs past the buffer, and setUint32 throws a RangeError.
  for (let i = 0, at = 0; i + 4 < text.length; i += 5, at += 4) {
    const digit = (offset: number): number => digits[text.charCodeAt(i + offset)];
    // The factors are the powers of 85 from 0 to 4. Multiplying avoids the signed 32-bit result
    // that bit operators would give. '+****' in the main alphabet is 1 and is stored as 1, 0, 0,
    // 0, since true selects little-endian order.
    view.setUint32(at, digit(0) + digit(1) * 85 + digit(2) * 7225 + digit(3) * 614125 + digit(4) * 52200625, true);
  }
  // A view that hides up to three bytes of padding. Its underlying buffer can be longer, so use
  // the view and not its buffer.
  return new Uint8Array(view.buffer, 0, length);
}
