/*
 * Turns projects into text and back and throws where something changes. checkText writes a project
 * as a tree in memory, builds a project from that tree and writes this one as a second tree. It
 * then compares both projects as describe sees them, and both trees by their texts. describe
 * reduces a project to plain values, where nesting and order replace the ids of blocks and sizes
 * replace media, so that their JSON can be compared line by line. The other checks differ in where
 * their project comes from.
 */
import {emptyRecord} from '../common/empty-record';
import type {
  BlockEntries,
  BlockEntry,
  CommentEntry,
  InputArray,
  ProjectEntry,
  TargetEntry
} from '../serialization/sb3/format';
import {makeArchive, openArchive, saveArchive} from '../serialization/soak';
import {ZipArchive} from '../storage/zip-archive';
import {MemoryFiles} from './memory-files';
import {buildProjectFiles} from './pack/build-sb3';
import type {PackProblem} from './pack/problems';
import {ScriptGenerator} from './test-scripts';
import {BlockLinks} from './write/links';
import {fileKey} from './write/media';
import {readTextList} from './write/procedures';
import {activeOf} from './write/block-shapes';
import {isUntouched} from './write/watches';
import {writeProjectToPlinkenTree, type ProjectFiles} from './write/write-tree';

/** Sends a project through its text and throws when it comes back as another one, or as another text. */
export async function checkText(files: ProjectFiles): Promise<string> {
  const first = new MemoryFiles();
  await writeProjectToPlinkenTree({files, fs: first, dir: '/p'});
  const problems: PackProblem[] = [];
  const built = await buildProjectFiles({fs: first, dir: '/p', onProblems: found => problems.push(...found)});
  // One problem ends the check, since differences in a project built from faulty text would say
  // little.
  if (problems.length) throw new Error(`The text has errors: ${JSON.stringify(problems.slice(0, 5), null, 1)}`);
  const second = new MemoryFiles();
  await writeProjectToPlinkenTree({files: built, fs: second, dir: '/p'});
  // Media are bytes and drop out here. Sorting puts the paths in one order, because expectSame
  // also sees the order of members.
  const textsOf = ({files}: MemoryFiles): Record<string, string> =>
    Object.fromEntries([...files].filter((entry): entry is [string, string] => typeof entry[1] === 'string').sort());
  const texts = textsOf(first);
  expectSame('The project', describe(files), describe(built));
  expectSame('The second text', texts, textsOf(second));
  const lines = Object.values(texts).reduce((sum, text) => sum + text.split('\n').length, 0);
  return `${lines} lines of text in ${Object.keys(texts).length} files`;
}

/** What the text makes of a project. */
export async function throughText(project: ProjectEntry): Promise<ProjectEntry> {
  const fs = new MemoryFiles();
  const files = {'project.json': new TextEncoder().encode(JSON.stringify(project))};
  await writeProjectToPlinkenTree({files, fs, dir: '/p'});
  return parse((await buildProjectFiles({fs, dir: '/p'}))['project.json']);
}

/** As loose files, in the form in which the editor saves it. */
async function looseFiles(archive: Uint8Array): Promise<ProjectFiles> {
  const {bytes} = await saveArchive(await openArchive(archive));
  const {entries} = await ZipArchive.open(bytes);
  return Object.fromEntries(await Promise.all(entries.map(async entry => [entry.name, await entry.read()])));
}

export const checkTextOfFile = async (bytes: Uint8Array): Promise<string> => checkText(await looseFiles(bytes));

/**
 * The random project of this seed. What the text makes of a damaged one is another project, which then stays the same.
 */
export async function checkTextOfSeed(seed: number, isDamaged = false): Promise<string> {
  const files = await looseFiles(await makeArchive(seed, isDamaged));
  if (!isDamaged) return checkText(files);
  // This first pass is compared with nothing; checkText then starts from its result, which has to
  // stay as it is.
  const fs = new MemoryFiles();
  await writeProjectToPlinkenTree({files, fs, dir: '/p'});
  return checkText(await buildProjectFiles({fs, dir: '/p'}));
}

/** A project with all blocks of the editor, as this seed fills them. */
export const checkScriptsOfSeed = (seed: number): Promise<string> =>
  checkText({'project.json': new TextEncoder().encode(JSON.stringify(new ScriptGenerator(seed).project()))});

/**
 * Compares indented JSON, so the order of members counts while undefined members vanish. The error
 * shows what surrounds the first difference: at line index 20, indices 8 to 27 of both.
 */
function expectSame(name: string, first: unknown, second: unknown): void {
  const [a, b] = [first, second].map(value => JSON.stringify(value, null, 1).split('\n'));
  const at = a.findIndex((line, i) => line !== b[i]);
  // An index of -1 means that each line of the first has its equal in the second; the lengths tell
  // whether the second goes on.
  if (at < 0 && a.length === b.length) return;
  const around = (lines: string[]): string => lines.slice(Math.max(0, at - 12), at + 8).join('\n');
  throw new Error(`${name} differs:\n${around(a)}\n---- and then\n${around(b)}`);
}

const parse = (bytes: Uint8Array): ProjectEntry => JSON.parse(new TextDecoder().decode(bytes));

/** A project without ids of blocks, messages and comments, and without what lies hidden under reporters. */
export function describe(files: ProjectFiles): unknown {
  const {
    targets,
    monitors,
    extensions,
    extensionURLs = {},
    meta,
    customFonts = [],
    customAssets = [],
    ...rest
  } = parse(files['project.json']);
  // The size in bytes stands for the file instead of its name. Without such a file the name itself
  // remains; an empty file gives 0, which ?? keeps.
  const withFile = (record: any): unknown => ({...record, md5ext: files[record.md5ext]?.length ?? record.md5ext});
  // Messages count by name, each once. Monitors are put in order of their ids, without their
  // values. Extensions keep their order, with those known just from extensionURLs added behind:
  // ['a'] and the keys a and b give ['a', 'b'].
  return sorted({
    ...rest,
    customFonts: customFonts.map(withFile),
    customAssets: customAssets.map(withFile),
    targets: targets.map(target => describeTarget(target, files)),
    messages: [...new Set(targets.flatMap(({broadcasts}) => Object.values(broadcasts)))].sort(),
    monitors: monitors
      .filter(monitor => !isUntouched(monitor))
      .map(monitor => without(monitor, 'value'))
      .sort((a, b) => (a.id! < b.id! ? -1 : 1)),
    extensions: [...new Set([...extensions, ...Object.keys(extensionURLs)])],
    extensionURLs,
    meta: {...without(meta, 'agent', 'edited'), platform: meta.platform?.name}
  });
}

function describeTarget(
  {blocks, comments, broadcasts, costumes, sounds, frames = {}, ...rest}: TargetEntry,
  files: ProjectFiles
): unknown {
  const links = new BlockLinks(blocks);
  const ofStatements = new Map<string, CommentEntry>();
  const free: unknown[] = [];
  for (const comment of Object.values(comments)) {
    const {blockId, ...content} = comment;
    const owner = blockId && links.statementOf(blockId);
    // The first comment found on a statement travels with it. A further one for the same statement
    // is listed as free, at 0, 0 where it has no position.
    if (owner && !ofStatements.has(owner)) ofStatements.set(owner, content as CommentEntry);
    else free.push({...content, x: content.x ?? 0, y: content.y ?? 0});
  }
  const describer = new BlockDescriber(blocks, ofStatements);
  // Whatever a damaged project has lost the way to becomes a script of its own.
  const isTop = (id: string): boolean => !links.isHeld(id) && !(blocks[id] as BlockEntry).shadow;
  const media = (asset: TargetEntry['costumes'][number]): unknown => ({
    format: '',
    ...without(asset, 'md5ext', 'assetId'),
    file: files[fileKey(asset)]?.length ?? fileKey(asset)
  });
  return {
    ...rest,
    costumes: costumes.map(media),
    sounds: (sounds as any[]).map(media),
    comments: free,
    frames: Object.values(frames).map(frame => without(frame, 'blocks')),
    scripts: Object.keys(blocks)
      .filter(isTop)
      .map(id => describer.script(id))
  };
}

/**
 * Describes scripts as nested values: arrays take the place of next, nesting that of parent. The
 * id of a block serves to look up its comment and is then dropped.
 */
class BlockDescriber {
  constructor(
    private readonly blocks: BlockEntries,
    private readonly comments: ReadonlyMap<string, CommentEntry>
  ) {}

  script(id: string): unknown {
    const block = this.blocks[id];
    if (!Array.isArray(block)) return {x: block.x ?? 0, y: block.y ?? 0, blocks: this.chain(id)};
    // A variable or list lying by itself is saved as an array. It is described as the block it
    // stands for, so both forms compare equal: [12, 'score', 'v1', 5, 6] becomes data_variable at
    // 5, 6 with VARIABLE ['score', 'v1'].
    const [code, name, variableId, x, y] = block;
    const [opcode, field] = code === 12 ? ['data_variable', 'VARIABLE'] : ['data_listcontents', 'LIST'];
    return {x, y, blocks: [this.block({opcode, fields: {[field]: [name, variableId]}}, id)]};
  }

  private chain(first: string): unknown[] {
    const chain: unknown[] = [];
    for (let id: string | null | undefined = first; id;) {
      const block = this.blocks[id] as BlockEntry;
      chain.push(this.block(block, id));
      id = block.next;
    }
    return chain;
  }

  private block(block: BlockEntry, id: string): unknown {
    const {opcode, fields = {}, mutation} = block;
    // Inputs of custom blocks are named by the position of their argument, so that its id does not
    // count: the id at index 1 becomes 'argument 1'.
    const ids = opcode.startsWith('procedures_') ? readTextList(mutation?.argumentids) : [];
    const inputs: Record<string, unknown> = emptyRecord();
    for (const [name, input] of Object.entries(block.inputs ?? {})) {
      const held = this.input(input, name);
      if (held !== null) inputs[ids.includes(name) ? `argument ${ids.indexOf(name)}` : name] = held;
    }
    // A message is compared by name alone, so BROADCAST_OPTION ['go', 'm1'] becomes ['go']. Other
    // fields keep their id, with null for a missing one.
    return {
      opcode,
      inputs,
      fields: Object.fromEntries(
        Object.entries(fields).map(([name, [value, variable]]) => [
          name,
          name === 'BROADCAST_OPTION' ? [value] : [value, variable ?? null]
        ])
      ),
      ...(mutation && {mutation: describeMutation(opcode, mutation)}),
      ...(this.comments.has(id) && {comment: this.comments.get(id)})
    };
  }

  private input(input: InputArray, name: string): unknown {
    const active = activeOf(input);
    if (typeof active === 'string') {
      const block = this.blocks[active] as BlockEntry | undefined;
      if (!block) return null;
      const [field] = Object.entries(block.fields ?? {});
      // Some programs write variables as whole blocks.
      if (block.opcode === 'data_variable') return [12, ...field[1]];
      if (block.opcode === 'data_listcontents') return [13, ...field[1]];
      return name.startsWith('SUBSTACK') ? this.chain(active) : this.block(block, active);
    }
    if (!active) return null;
    const [code, value, id] = active;
    // Values compare as text, so 10 equals '10'. Ids remain for codes above 11: [12, 'score',
    // 'v1'] stays whole, just as a data_variable block yields it above.
    return [code, String(value), ...(code > 11 ? [id] : [])];
  }
}

function describeMutation(opcode: string, mutation: NonNullable<BlockEntry['mutation']>): unknown {
  if (opcode === 'procedures_call') {
    // Of a call just the signature and the kind of its return value count; warp and the ids of
    // arguments are left out.
    const {proccode, return: kind} = mutation;
    return {proccode, kind};
  }
  return without(mutation, 'argumentids');
}

const without = <T extends object>(record: T, ...keys: Array<keyof T>): Partial<T> =>
  Object.fromEntries(Object.entries(record).filter(([key]) => !keys.includes(key as keyof T))) as Partial<T>;

/** The order of members says nothing. */
function sorted(value: unknown): unknown {
  // Arrays keep their order, since that of blocks, costumes and targets matters.
  if (Array.isArray(value)) return value.map(sorted);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value)
      .sort(([a], [b]) => (a < b ? -1 : 1))
      .map(([key, member]) => [key, sorted(member)])
  );
}
