import {parse} from '../common/json';
import {vmLog as log} from '../common/logger';
import {nextPaint} from '../common/turns';
import {recoverArchive} from '../storage/recover-zip';
import {ZipArchive, type ZipEntry} from '../storage/zip-archive';
import {arrayFormToProject} from './array-form/reader';
import {mendMembers} from './mend-members';
import {fixJSON} from './repair-json';
import {isScratch1, readScratch1} from './sb1/read-project';
import {readingValidators, type ValidationErrors} from './schemas/validators';
import {unpackText} from './unpack-text';
import {isSite, projectInFile, unpackSite} from './unpackager';

export type ProjectInput = ArrayBuffer | ArrayBufferView | string | object;
export type ProgressCallback = (stage: 'unzipping' | 'parsing' | 'checking', loaded: number, total: number) => void;
/** The project object, whose `projectVersion` is 3 or 2, and the archive when it came in one. */
export type ParsedProject = [project: any, archive: ZipArchive | null];

/** Characters from which a project's text takes so long to read that people watch the progress. */
const LONG = 2 ** 22;

/** The input is JSON, but no project that a repair could make sense of. */
export class ValidationFailure extends Error {
  // The built class has another name, and reports show it.
  override readonly name = 'Error';
  readonly validationError = 'Could not parse as a valid SB2 or SB3 project.';

  constructor(
    readonly sb3Errors: ValidationErrors,
    readonly sb2Errors: ValidationErrors
  ) {
    super();
    const [first] = sb3Errors ?? [];
    // The window that shows the message looks for the word.
    const detail = first ? ` ${first.instancePath || 'The project'} ${first.message}.` : '';
    this.message = `validationError: ${this.validationError}${detail}`;
  }
}

/** Finds, reads, validates and if need be repairs the project in a file. The callback is called once, never at once. */
export function parseProject(
  input: ProjectInput,
  isSprite: boolean,
  callback: (error: unknown, result?: ParsedProject) => void,
  onProgress?: ProgressCallback
): void {
  openProject(input, isSprite, onProgress).then(
    result => callback(null, result),
    error => callback(error)
  );
}

/** With `mayRecover`, what is left of a damaged archive is opened. Its `isRecovered` tells. */
export async function openProject(
  input: ProjectInput,
  isSprite = false,
  onProgress: ProgressCallback = () => {},
  mayRecover = false
): Promise<ParsedProject> {
  try {
    return await read(await unpack(input, isSprite, onProgress), isSprite, onProgress);
  } catch (error) {
    if (!mayRecover || !isBytes(input) || !String(error).includes('Corrupted zip')) throw error;
    try {
      const archive = recoverArchive(viewOf(input));
      return await read([await readProjectText(archive, isSprite, onProgress), archive], isSprite, onProgress);
    } catch (further) {
      log.warn('Nothing of the damaged file could be opened:', further);
      throw error;
    }
  }
}

async function read(
  [text, archive]: [text: string, archive: ZipArchive | null],
  isSprite: boolean,
  onProgress: ProgressCallback
): Promise<ParsedProject> {
  const json = fromArrayForm(text);
  // The reports can only be seen if the page gets to paint before the next step holds it up.
  const show = json.length > LONG ? nextPaint : (): Promise<void> => new Promise(resolve => setTimeout(resolve));
  onProgress('parsing', 0, json.length);
  await show();
  const project = parseText(json);
  onProgress('checking', 0, json.length);
  await show();
  return [validate(project, isSprite), archive];
}

function parseText(text: string): any {
  try {
    return parse(text);
  } catch (error) {
    throw new Error(`The file is not a Scratch project, or it is damaged: ${(error as Error).message}`, {cause: error});
  }
}

const viewOf = (input: ArrayBuffer | ArrayBufferView): Uint8Array =>
  input instanceof ArrayBuffer
    ? new Uint8Array(input)
    : new Uint8Array(input.buffer, input.byteOffset, input.byteLength);

const isBytes = (input: ProjectInput): input is ArrayBuffer | ArrayBufferView =>
  input instanceof ArrayBuffer || ArrayBuffer.isView(input);

async function unpack(
  input: ProjectInput,
  isSprite: boolean,
  onProgress: ProgressCallback,
  isOfSite = false
): Promise<[text: string, archive: ZipArchive | null]> {
  if (!isBytes(input)) return [unpackText(input), null];
  const bytes = viewOf(input);
  if (isScratch1(bytes)) {
    const {project, archive} = readScratch1(bytes);
    return [JSON.stringify(project), archive];
  }
  if (bytes[0] !== 0x50 || bytes[1] !== 0x4b) {
    const inner = isSprite ? bytes : await projectInFile(bytes);
    return inner[0] === bytes[0] ? [new TextDecoder().decode(bytes), null] : unpack(inner, isSprite, onProgress);
  }
  try {
    const archive = await ZipArchive.open(bytes);
    if (!isSprite && !isOfSite && !findProject(archive, isSprite) && isSite(archive)) {
      return await unpack((await unpackSite(archive)).data, isSprite, onProgress, true);
    }
    return [await readProjectText(archive, isSprite, onProgress), archive];
  } catch (error) {
    throw new Error(`Failed to unzip and extract project.json, with error: ${String(error)}`, {cause: error});
  }
}

const findProject = (archive: ZipArchive, isSprite: boolean): ZipEntry | undefined =>
  (isSprite ? ['sprite.json'] : ['scsf.json', 'project.json']).map(name => archive.find(name)).find(Boolean);

async function readProjectText(archive: ZipArchive, isSprite: boolean, onProgress: ProgressCallback): Promise<string> {
  const entry = findProject(archive, isSprite);
  if (!entry) throw new Error('missing project or sprite json');
  if (typeof DecompressionStream === 'undefined' || entry.compression !== 'DEFLATE') {
    log.warn('Unzipping the project the slow way; the native path was unavailable.');
  }
  let reported = -1;
  const bytes = await entry.read(unpacked => {
    const percent = Math.floor((100 * unpacked) / entry.size);
    if (percent !== reported) onProgress('unzipping', unpacked, entry.size);
    reported = percent;
  });
  return new TextDecoder().decode(bytes);
}

/** Projects in the array form become ordinary ones; anything else, and what only looks like one, stays as it is. */
function fromArrayForm(text: string): string {
  // oxlint-disable-next-line no-control-regex
  if (!/^[\u0000- ]*\[/.test(text)) return text;
  try {
    const array: unknown = JSON.parse(text);
    return Array.isArray(array) ? JSON.stringify({...arrayFormToProject(array), projectVersion: 3}) : text;
  } catch {
    return text;
  }
}

/** Answers the project, repaired if need be. */
export function validate(project: any, isSprite: boolean): any {
  const validators = readingValidators()[isSprite ? 'sprite' : 'project'];
  const isValid = (json: any): boolean => {
    const version = validators.sb3(json) ? 3 : validators.sb2(json) ? 2 : null;
    if (version) json.projectVersion = version;
    return version !== null;
  };
  if (isValid(project)) return project;
  const failure = new ValidationFailure(validators.sb3.errors, validators.sb2.errors);
  try {
    mendMembers(project);
    if (isValid(project)) return project;
    const repaired = fixJSON(project, {platform: 'zepharion'});
    if (isValid(repaired)) return repaired;
  } catch (error) {
    log.warn('The project could not be repaired:', error);
  }
  throw failure;
}
