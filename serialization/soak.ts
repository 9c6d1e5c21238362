/*
 * Checks that reading and saving agree by opening an archive, saving it, opening the result and
 * saving once more. `checkSeed` does so with a generated project and `checkFile` with a given
 * file; both go through `saveTwice`, whose first result `compareWithSource` then holds against the
 * source. Whatever differs is thrown as an error, and each opening gets a new runtime, so nothing
 * carries over from one to the next.
 */
import {md5} from 'js-md5';
import {writeZip, ZipArchive, type Bytes, type FileToZip} from '../storage/zip-archive';
import {openProject} from './parse-project';
import {strictValidators} from './schemas/validators';
import {deserialize as readScratch2} from './sb2/read-project';
import {serializeCostumes, serializeSounds} from './sb3/asset-lists';
import {getSb3Compression} from './sb3/compression';
import {deserialize} from './sb3/read-project';
import {serialize} from './sb3/write-project';
import {damage, ProjectGenerator, Random} from './test-project';
import {TestRuntime} from './test-runtime';

const encode = (text: string): Bytes => new TextEncoder().encode(text);
/**
 * The sizes differ so that each picture has its own hash and with it its own file name in the
 * archive.
 */
const files = [10, 20, 30].map(size =>
  encode(`<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="0 0 ${size} ${size}"/>`)
);
const assetIds = files.map(file => md5(file));

export async function openArchive(bytes: Uint8Array, runtime = new TestRuntime()): Promise<TestRuntime> {
  const [project, archive] = await openProject(bytes);
  const {targets} =
    project.projectVersion === 2
      ? await readScratch2(project, runtime.asInterface(), false, archive)
      : await deserialize(project, runtime.asInterface(), archive);
  if (runtime.renderer) return Object.assign(runtime, {targets});
  // There is no stage to draw on, but the drawing order is to be saved.
  for (const target of targets) target.getLayerOrder = () => target.layerOrder!;
  // An empty renderer is enough to make `serialize` ask for the layer orders, which it skips when
  // there is none.
  return Object.assign(runtime, {targets, renderer: {}});
}

export interface SavedArchive {
  bytes: Bytes;
  project: any;
}

export async function saveArchive(runtime: TestRuntime): Promise<SavedArchive> {
  // Going through text drops undefined members and cuts all ties to the runtime, so what is
  // compared later is what a reader of the file would get.
  const text = JSON.stringify(serialize(runtime.asInterface()));
  const assets = [...serializeCostumes(runtime.asInterface()), ...serializeSounds(runtime.asInterface())];
  // Keyed by file name, so a picture that several costumes share goes into the archive once.
  const unique = new Map([
    ['project.json', encode(text)],
    ...assets.map(file => [file.fileName, file.fileContent] as const)
  ]);
  const bytes = await writeZip(
    [...unique].map(([name, data]): FileToZip => ({name, data, compression: getSb3Compression(name)}))
  );
  return {bytes, project: JSON.parse(text)};
}

/** The seed's project, whole or damaged, as an archive. */
export async function makeArchive(seed: number, isDamaged: boolean): Promise<Bytes> {
  // One source of chance serves the project, the damage and the broken bytes in turn. A draw more
  // or less in an earlier step changes all that follows for the same seed.
  const random = new Random(seed);
  const project = new ProjectGenerator(random, assetIds).project();
  if (isDamaged) damage(project, random);
  const bytes = await writeZip([
    {name: 'project.json', data: encode(JSON.stringify(project)), compression: 'DEFLATE'},
    ...files.map((data, i): FileToZip => ({name: `${assetIds[i]}.svg`, data, compression: 'DEFLATE'}))
  ]);
  // Besides the damage to the project, one damaged archive in five gets up to five bytes
  // overwritten, and one in twenty is cut off at a random length, possibly 0. Whole projects take
  // no draw here.
  if (isDamaged && random.chance(0.2)) for (let i = 0; i < 5; i++) bytes[random.int(bytes.length)] = random.int(256);
  return isDamaged && random.chance(0.05) ? bytes.slice(0, random.int(bytes.length)) : bytes;
}

/**
 * Opens the seed's project, saves it, opens that and saves it again. Answers false when a damaged project was refused
 * with a message; throws on everything that must not happen.
 */
export async function checkSeed(seed: number, isDamaged: boolean): Promise<boolean> {
  const archive = await makeArchive(seed, isDamaged);
  try {
    // This opening only finds out whether the project is refused. `saveTwice` opens the archive
    // again outside the `try`, so an error from there counts as a failure for damaged projects
    // too.
    await openArchive(archive);
  } catch (error) {
    // The language itself throws these two kinds, for instance when a member of null is read or a
    // recursion does not end. They mean a crash, not a refusal with a message.
    if (isDamaged && error instanceof Error && !(error instanceof TypeError) && !(error instanceof RangeError))
      return false;
    throw error;
  }
  // The loop has a round only if `Object.prototype` has gained an enumerable member, as could
  // happen when an id such as `__proto__` is used as a key carelessly.
  for (const name in {}) throw new Error(`Every object has "${name}" now`);
  const saved = await saveTwice(archive);
  if (!isDamaged) await compareWithSource(archive, saved);
  return true;
}

/** As `checkSeed`, for a file of any kind that opens. */
export async function checkFile(bytes: Uint8Array): Promise<string> {
  const saved = await saveTwice(bytes);
  const [source] = await openProject(bytes);
  // A Scratch 2 source has another format, so there only the two saves are compared with each
  // other.
  if (source.projectVersion === 3) await compareWithSource(bytes, saved);
  const {targets, monitors} = saved.project;
  // `Object.keys` counts the members of a record and the items of a list alike.
  const count = (part: string): number =>
    targets.reduce((sum: number, target: any) => sum + Object.keys(target[part]).length, 0);
  return (
    `Scratch ${source.projectVersion}, ${targets.length} targets, ${count('blocks')} blocks, ` +
    `${count('comments')} comments, ` +
    `${count('costumes')} costumes, ${count('sounds')} sounds, ${monitors.length} monitors`
  );
}

async function saveTwice(archive: Uint8Array): Promise<SavedArchive> {
  const first = await saveArchive(await openArchive(archive));
  const {sb3} = strictValidators().project;
  if (!sb3(first.project)) throw new Error(`What was saved is not valid: ${JSON.stringify(sb3.errors?.slice(0, 3))}`);
  // Starts from the bytes of the first save, so a value that was lost or changed on the way shows
  // up as a difference.
  const second = await saveArchive(await openArchive(first.bytes));
  expectSame('The second save', first.project, second.project);
  return first;
}

function expectSame(name: string, first: unknown, second: unknown): void {
  // For undefined there is no JSON text; the word in its place equals no JSON, so a missing part
  // differs from every part that exists.
  const [a, b] = [first, second].map(value => JSON.stringify(sorted(value)) ?? 'nothing');
  if (a === b) return;
  let at = 0;
  // Ends without a check of the length, because the texts are known to differ: past the end of the
  // shorter one, undefined meets a character.
  while (a[at] === b[at]) at++;
  const around = (text: string): string => text.slice(Math.max(0, at - 300), at + 150);
  throw new Error(`${name} differs:\n${around(a)}\n${around(b)}`);
}

/** Blocks with the members that other programs leave out, and loose reporters as the blocks that they are. */
const withDefaults = (blocks: Record<string, any>): unknown =>
  Object.fromEntries(
    Object.entries(blocks).map(([id, block]) => {
      // A loose reporter is an array of code, name, id and position: `[12, 'v', 'a', 5, 6]`
      // becomes a top-level `data_variable` at 5, 6. The call to itself fills in the other
      // defaults, and `it` is only a key to fetch the result by.
      if (Array.isArray(block)) {
        const [code, name, variableId, x, y] = block;
        const [opcode, field] = code === 12 ? ['data_variable', 'VARIABLE'] : ['data_listcontents', 'LIST'];
        return [
          id,
          (withDefaults({it: {opcode, fields: {[field]: [name, variableId]}, topLevel: true, x, y}}) as any).it
        ];
      }
      // Members that are not named here, such as `comment`, do not take part in the comparison.
      const {
        opcode,
        next = null,
        parent = null,
        inputs = {},
        fields = {},
        shadow = false,
        topLevel = false,
        x,
        y
      } = block;
      return [id, {opcode, next, parent, inputs, fields, shadow, topLevel, x, y}];
    })
  );

/** The order of members says nothing. */
function sorted(value: any): any {
  if (Array.isArray(value)) return value.map(sorted);
  if (typeof value !== 'object' || value === null) return value;
  // `Object.fromEntries` keeps a key `__proto__` as an ordinary member, which an assignment to a
  // plain object would not.
  return Object.fromEntries(
    Object.keys(value)
      .sort()
      .map(key => [key, sorted(value[key])])
  );
}

async function compareWithSource(bytes: Uint8Array, saved: SavedArchive): Promise<void> {
  const archive = await ZipArchive.open(bytes);
  const source = JSON.parse(new TextDecoder().decode(await archive.find('project.json')!.read()));
  expectSame('monitors', source.monitors ?? [], saved.project.monitors);
  // Rows of more than two operands come back under new ids for the blocks inside them.
  const isSplit = (target: any): boolean => Object.keys(target.blocks).some(id => id.includes(':'));
  // Targets are matched by position, which holds as long as the source has its stage first,
  // because saving moves only the stage.
  for (const [i, target] of source.targets.entries()) {
    const {blocks, comments, ...rest} = target;
    const after = saved.project.targets[i];
    // Goes by the members of the source, so what saving adds is no difference.
    for (const part of Object.keys(rest)) expectSame(`${target.name}: ${part}`, rest[part], after[part]);
    expectSame(`${target.name}: comments`, comments, after.comments);
    // A colon in an id is the sign of such a row. The ids cannot be matched then, and only the
    // number of blocks is compared.
    if (isSplit(after))
      expectSame(`${target.name}: number of blocks`, Object.keys(blocks).length, Object.keys(after.blocks).length);
    else expectSame(`${target.name}: blocks`, withDefaults(blocks), withDefaults(after.blocks));
  }
  const savedArchive = await ZipArchive.open(saved.bytes);
  for (const {md5ext} of source.targets.flatMap((target: any) => [...target.costumes, ...target.sounds])) {
    // The same name must lead to the same content in both archives.
    const [before, after] = await Promise.all(
      [archive, savedArchive].map(async zip => md5(await zip.find(md5ext)!.read()))
    );
    expectSame(md5ext, before, after);
  }
}
