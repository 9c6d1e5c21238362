import {base64ToUint8Array} from '../../common/base64';
import {CLOUD_SIGN} from '../../common/cloud-sign';
import type {BlockEntry, ProjectEntry, TargetEntry} from '../../serialization/sb3/format';
import {
  EXTENSIONS_FOLDER,
  firstFree,
  folderNames,
  IMPORT_LIST,
  MAIN_FILE,
  mayHaveFolder,
  plainName,
  SOURCE_ENDING
} from '../source-tree';
import {LIBRARY_FILE_PREFIX, stdlibPackageInfo, stdlibPackages} from '../stdlib/packages';
import {collectComments, commentLine} from './comments';
import type {TargetContext} from './context';
import {declarations} from './declarations';
import {tagPathFromBlockId} from './file-tags';
import {findNames} from './known-names';
import {BlockLinks} from './links';
import {findLocals} from './locals';
import {mediaLines, mediaPaths} from './media';
import {quote} from './names';
import {buildProcedureTable, proceduresOf} from './procedures';
import {describeRest} from './rest';
import {scriptToText} from './script-text';
import {surveyProject} from './survey';
import {describeMonitors} from './watches';
import {packLog as log} from '../pack/problems';
import type {ProjectRest} from '../project-rest';
import type {TreeUpdate} from './tree-update';

/** What one target is as text. */
export interface TargetText {
  target: TargetEntry;
  folder: string;
  /** By their paths within the folder. */
  sources: Map<string, string>;
  /** Names of files in the project → their paths within the folder. */
  media: ReadonlyMap<string, string>;
}
export interface ProjectText {
  rest: ProjectRest;
  /** Scripts of extensions that the project itself holds, by their paths. */
  extensions: ReadonlyMap<string, string>;
  /** Target by target, since a large project takes longer than a page may stand still. */
  targets: Iterable<TargetText>;
}

/** How the former project called what is still there. */
type FormerNames = Pick<TreeUpdate, 'spriteFolders' | 'mediaFiles' | 'signatures'>;
/** The folders of sprites that have another name now, by that name, and of those that are gone. */
interface OtherSprites {
  renamed: ReadonlyMap<string, string>;
  deleted?: ReadonlyMap<string, string>;
}

/** The project as text. `has` tells which media have a file. */
export function projectToText(
  project: ProjectEntry,
  has: (key: string) => boolean,
  former: FormerNames,
  {renamed, deleted = new Map()}: OtherSprites
): ProjectText {
  const {targets} = project;
  targets.forEach(removeRubbish);
  const kept = [...renamed].filter(([name, folder]) => mayHaveFolder(name, folder));
  const folders = folderNames(targets, new Map([...deleted, ...former.spriteFolders, ...kept]));
  const formerFolders = new Map(
    targets.map((target, i) => [target, (!target.isStage && renamed.get(target.name)) || folders[i]])
  );
  const survey = surveyProject(project);
  const watches = describeMonitors(project);
  const procedures = buildProcedureTable(targets, target => former.signatures(formerFolders.get(target)!));
  const {places, scripts} = placeExtensions(project);
  const stage = targets.find(target => target.isStage);
  const watched = new Set((project.monitors ?? []).map(({id}) => id));

  function* write(): Iterable<TargetText> {
    for (const [i, target] of targets.entries()) {
      const links = new BlockLinks(target.blocks);
      const comments = collectComments(target, links);
      const ownProcedures = proceduresOf(target, procedures);
      const locals = findLocals(target, links, watched, ownProcedures);
      const fileOf = (id: string): string | null => comments.files.get(id) ?? tagPathFromBlockId(id);
      const packages = new Set(Object.keys(target.blocks).flatMap(id => packageOf(fileOf(id)) ?? []));
      const context: TargetContext = {
        blocks: target.blocks,
        procedures: ownProcedures,
        ...findNames(target, stage),
        taken: takenNames(target, packages),
        packages,
        comments: comments.ofBlocks,
        slots: survey.slots,
        written: new Set()
      };
      reportMended(target, links);
      const files = new SourceFiles();
      for (const id of scriptsOf(target, links, context.written)) {
        const path = fileOf(id);
        // Those of packages, too: what nobody has written counts as lost.
        const text = scriptToText(id, context, locals);
        if (!packageOf(path)) files.add(path, text);
      }
      const media = mediaPaths(target, has, former.mediaFiles(formerFolders.get(target)!));
      files.setStart([
        [...packages].map(id => `import ${quote(id)};`),
        declarations(project, target, places, new Set([...locals.values()].flatMap(own => [...own.keys()])), [
          ...watches.lines.get(target)!,
          ...comments.free.map(commentLine)
        ]),
        mediaLines(target, media)
      ]);
      yield {target, folder: folders[i], sources: files.texts(target), media};
    }
  }
  return {rest: describeRest(project, folders, survey, watches.others, has), extensions: scripts, targets: write()};
}

/** Entries of damaged files that are no blocks and no variables. */
function removeRubbish(target: TargetEntry): void {
  target.blocks ??= {};
  for (const id of Object.keys(target.blocks)) {
    const block = target.blocks[id];
    if (!Array.isArray(block) && typeof block?.opcode !== 'string') delete target.blocks[id];
  }
  for (const entries of [target.variables, target.lists]) {
    for (const id of Object.keys(entries ?? {})) if (!Array.isArray(entries[id])) delete entries[id];
  }
}

/** Damage that nobody ever saw in the editor, and that the text does not keep. */
function reportMended({name, blocks}: TargetEntry, links: BlockLinks): void {
  if (links.uncovered) {
    log.info(`[convert] ${name}: normalized ${links.uncovered} empty obscured input(s) to their visible shadow`);
  }
  const isFloating = (id: string): boolean => Boolean((blocks[id] as BlockEntry)?.shadow) && !links.isHeld(id);
  const floating = Object.keys(blocks).filter(isFloating).length;
  if (!floating) return;
  log.info(
    `[convert] ${name}: dropped ${floating} floating shadow block(s) left behind by editor corruption; ` +
      'they were never visible and are not emitted'
  );
}

/** The package of the standard library that a source file stands for. */
function packageOf(path: string | null): string | null {
  const id = path?.startsWith(LIBRARY_FILE_PREFIX) ? path.slice(LIBRARY_FILE_PREFIX.length) : '';
  return stdlibPackages.has(id) ? id : null;
}

/** The first block of every script, and then of all that a damaged project has lost the way to. */
function* scriptsOf({blocks}: TargetEntry, links: BlockLinks, written: ReadonlySet<string>): Iterable<string> {
  const isScript = (id: string): boolean => {
    const block = blocks[id];
    return Array.isArray(block) ? block.length > 3 : typeof block?.opcode === 'string' && !block.shadow;
  };
  const ids = Object.keys(blocks).filter(isScript);
  for (const id of ids) if (!links.isHeld(id)) yield id;
  for (const id of ids) if (!written.has(id) && !links.isCovered(id) && !Array.isArray(blocks[id])) yield id;
}

/** The reader knows cloud variables by their names without the sign, and packages by theirs. */
function takenNames({variables, isStage}: TargetEntry, packages: ReadonlySet<string>): Set<string> {
  const names = new Set(Array.from(packages, id => stdlibPackageInfo.get(id)!.namespace));
  for (const [name, , isCloud] of Object.values(variables ?? {})) {
    if (isStage && isCloud && name.startsWith(CLOUD_SIGN)) names.add(name.slice(CLOUD_SIGN.length));
  }
  return names;
}

/** Where each extension comes from. Those that the project holds itself get a file of their own. */
function placeExtensions({extensions = [], extensionURLs = {}}: ProjectEntry): {
  places: Map<string, string | null>;
  scripts: Map<string, string>;
} {
  const places = new Map<string, string | null>();
  const scripts = new Map<string, string>();
  for (const id of new Set([...extensions, ...Object.keys(extensionURLs)])) {
    const url = Object.hasOwn(extensionURLs, id) ? extensionURLs[id] : null;
    const script = url?.startsWith('data:') ? readDataUrl(url) : null;
    if (script === null) {
      places.set(id, url);
      continue;
    }
    const name = firstFree(plainName(id, 'extension'), candidate =>
      scripts.has(`${EXTENSIONS_FOLDER}/${candidate}.js`)
    );
    const path = `${EXTENSIONS_FOLDER}/${name}.js`;
    scripts.set(path, script);
    places.set(id, path);
  }
  return {places, scripts};
}

/** The text of a "data:" address; null when it is none, and the address itself must do. */
function readDataUrl(url: string): string | null {
  const [, encoding, data] = /^data:[^,]*?(;base64)?,(.*)$/s.exec(url) ?? [];
  if (data === undefined) return null;
  try {
    const plain = decodeURIComponent(data);
    if (!encoding) return plain;
    return new TextDecoder('utf-8', {fatal: true, ignoreBOM: true}).decode(base64ToUint8Array(plain));
  } catch {
    return null;
  }
}

/** The sources of one target, in the order in which they are first needed. */
class SourceFiles {
  private readonly scripts = new Map<string, string[]>();
  /** Wanted paths → the names that they got. */
  private readonly names = new Map<string, string>();
  private start: string[] = [];

  add(path: string | null, script: string): void {
    const name = path === null ? MAIN_FILE : this.nameOf(path);
    const scripts = this.scripts.get(name);
    if (scripts) scripts.push(script);
    else this.scripts.set(name, [script]);
  }

  private nameOf(path: string): string {
    let name = this.names.get(path);
    if (name !== undefined) return name;
    const taken = new Set([IMPORT_LIST, ...this.names.values()].map(other => other.toLowerCase()));
    const isTaken = (candidate: string): boolean => taken.has(candidate.toLowerCase());
    name = `${path}${SOURCE_ENDING}`;
    for (let i = 1; isTaken(name) && name !== MAIN_FILE; i++) name = `${path}_${i}${SOURCE_ENDING}`;
    this.names.set(path, name);
    return name;
  }

  /** What stands in the main file before the scripts, in groups. */
  setStart(groups: string[][]): void {
    this.start = groups.filter(lines => lines.length).map(lines => lines.join('\n'));
    if (this.start.length && !this.scripts.has(MAIN_FILE)) this.scripts.set(MAIN_FILE, []);
  }

  texts(target: TargetEntry): Map<string, string> {
    const header = headerOf(target);
    return new Map(
      Array.from(this.scripts, ([name, scripts]) => {
        const sections = name === MAIN_FILE ? [...this.start, ...scripts] : scripts;
        return [name, `${header}\n${sections.join('\n\n')}\n`];
      })
    );
  }
}

/** Names can hold anything, but must neither end the header nor begin a line of it. */
function headerOf({name, id}: TargetEntry): string {
  const clean = (value: unknown): string =>
    String(value ?? '')
      .replace(/[\r\n]/g, ' ')
      .replaceAll('*', '\\*')
      .replaceAll('*/', '*\\/');
  return `/**\n * target: ${clean(name)}\n * targetId: ${clean(id)}\n */\n`;
}
