/*
 * Reads one source file and spreads what it says over the shared build and the target it belongs
 * to. The text is checked, parsed and then applied in steps, from media and extensions through
 * variables and properties to imports and scripts. Scripts become stacks on the target, not yet
 * blocks, and their custom blocks are registered along the way. The steps write into the objects
 * passed in, so a file applied later can add to or overwrite what an earlier one left.
 */
import {uint8ArrayToBase64} from '../../common/base64';
import {CLOUD_SIGN} from '../../common/cloud-sign';
import {checkSyntax, PlinkenSyntaxError} from '../parser/bracket-check';
import {ParseError} from '../parser/parse-error';
import {parseSource} from '../parser/parse-source';
import type {ParsedSource, SpriteProps, VarDecl} from '../parser/syntax';
import {isAbsolutePath, joinPath, relativePath} from '../paths';
import {readFileHeader, type SourceFile} from '../source-files';
import {stdlibPackages} from '../stdlib/packages';
import {tagCommentText, tagIdPrefix} from '../write/file-tags';
import {applyAssets} from './declared-assets';
import {packLog as log} from './problems';
import {registerProcedure} from './procedures';
import type {ProjectBuild, TargetBuild} from './project-build';
import {localNames} from './visit-syntax';

/** What a source file says, applied to its target. Null if the file could not be read at all. */
export async function applySource(
  build: ProjectBuild,
  targetBuild: TargetBuild,
  file: SourceFile,
  verbose: boolean
): Promise<ParsedSource | null> {
  const path = relativePath(build.root, file.fPath);
  const parsed = parseFile(build, file, path, verbose);
  if (!parsed) return null;
  await applyAssets(build, targetBuild, parsed.assets, path);
  await applyExtensions(build, parsed.uses);
  for (const declaration of parsed.varDecls) declareVariable(build, targetBuild, declaration);
  // Runs after the assets, so a `currentCostume` among the properties wins over a costume that the
  // same file marks as current.
  if (parsed.spriteProps) applyProperties(targetBuild, parsed.spriteProps);
  targetBuild.watches.push(...parsed.watches.map(watch => ({watch, path})));
  for (const comment of parsed.comments) build.addComment(targetBuild, comment, comment.forId);
  if (parsed.platform) {
    const {name, url} = parsed.platform;
    build.project.meta.platform = {name, url} as never;
  }
  addStacks(targetBuild, file, parsed, path);
  for (const id of parsed.imports) if (stdlibPackages.has(id)) targetBuild.imports.add(id);
  for (const [alias, id] of parsed.importNamespaces) {
    if (stdlibPackages.has(id)) targetBuild.importNamespaces.set(alias, id);
  }
  return parsed;
}

/** What cannot be read becomes problems of the build. */
function parseFile({problems}: ProjectBuild, file: SourceFile, path: string, verbose: boolean): ParsedSource | null {
  try {
    checkSyntax(file.text, file.fPath);
    const parsed = parseSource(file.text);
    // These errors cost just the statement: the rest of the file is still applied. An exception,
    // handled below, gives up the whole file.
    for (const {line, col, message, hint} of parsed.errors) {
      log.warn(`[plinken] ${path}:${line}:${col}: skipped unparsable statement: ${message}`);
      if (hint) log.warn(`[plinken]   hint: ${hint}`);
      problems.add(path, message, {line, column: col, hint});
    }
    return parsed;
  } catch (error) {
    if (error instanceof PlinkenSyntaxError) {
      // Columns are shifted by one here, 0 becoming 1, while those of a `ParseError` or a skipped
      // statement are passed on as they are.
      for (const {reason, line, col} of error.all) problems.add(path, reason, {line, column: col + 1});
    } else if (error instanceof ParseError) {
      problems.add(path, error.message, {line: error.place?.line, column: error.place?.col, hint: error.hint});
    } else {
      // Anything else is not a fault of the text, so it goes on to the caller instead of being
      // recorded as a problem.
      throw error;
    }
    if (verbose) log.warn(`Skip unparsable file: ${file.fPath}: ${error.message}`);
    return null;
  }
}

async function applyExtensions(build: ProjectBuild, uses: ParsedSource['uses']): Promise<void> {
  const {project} = build;
  for (const {id, url} of uses) {
    if (!project.extensions.includes(id)) project.extensions.push(id);
    if (url) project.extensionURLs = {...project.extensionURLs, [id]: await extensionUrl(build, url)};
  }
}

/** Scripts of the tree itself travel inside the project. */
async function extensionUrl({fs, root}: ProjectBuild, place: string): Promise<string> {
  // One letter before the colon is enough, so `https:` and `data:` are kept as written, and so is
  // a drive letter such as `C:`.
  if (/^[A-Za-z][A-Za-z0-9+.-]*:/.test(place) || isAbsolutePath(place)) return place;
  const path = joinPath(root, place);
  // Files outside of the tree are not the project's to carry.
  if (relativePath(root, path).startsWith('..')) return place;
  const data = await fs.readFile(path).catch(() => null);
  return data ? `data:application/javascript;base64,${uint8ArrayToBase64(data)}` : place;
}

function declareVariable(build: ProjectBuild, own: TargetBuild, {name, value, isList, cloud, id}: VarDecl): void {
  if (!name && id === null) return;
  if (isList) {
    own.lists.set(name, [name, value as any[]], id);
  } else if (!cloud) {
    own.variables.set(name, [name, value], id);
  } else {
    // The sign is added unless the name has it already. The variable goes to the stage, or to the
    // target itself if there is no stage, and the alias lets the target's scripts keep using the
    // name as written.
    const stored = name.startsWith(CLOUD_SIGN) ? name : CLOUD_SIGN + name;
    (build.stage ?? own).variables.set(stored, [stored, value, true], id);
    own.cloudAliases.set(name, stored);
  }
}

const TARGET_FIELDS: Partial<Record<keyof SpriteProps, string>> = {
  x: 'x',
  y: 'y',
  size: 'size',
  direction: 'direction',
  visible: 'visible',
  draggable: 'draggable',
  rotationStyle: 'rotationStyle',
  volume: 'volume',
  tempo: 'tempo',
  currentCostume: 'currentCostume',
  videoState: 'videoState',
  layer: 'layerOrder',
  transparency: 'videoTransparency',
  tts: 'textToSpeechLanguage'
};

function applyProperties(targetBuild: TargetBuild, props: SpriteProps): void {
  const {target} = targetBuild;
  for (const [key, value] of Object.entries(props)) {
    const field = TARGET_FIELDS[key as keyof SpriteProps];
    // Keys without an entry in the table are passed over; `name` is one of them and goes to
    // `declaredName` below.
    if (field) target[field] = value;
  }
  if (props.name !== undefined) targetBuild.declaredName = props.name;
}

function addStacks(targetBuild: TargetBuild, file: SourceFile, {scripts}: ParsedSource, path: string): void {
  const header = readFileHeader(file.text);
  const folderHat = file.hatDir === 'nohat' ? null : file.hatDir;
  const markers = {
    fileMarkerPrefix: tagIdPrefix(file.sourceRel),
    fileMarkerComment: tagCommentText(file.sourceRel)
  };
  // A file without scripts has a place in the layout, too.
  const all = scripts.length ? scripts : [{kind: 'implicit' as const, calls: [], x: null, y: null}];
  all.forEach(({kind, calls, x, y}, i) => {
    const isFirst = i === 0;
    // The header speaks for the first script alone. Its hat beats that of the folder, and both
    // apply just to an implicit script. A script's own x or y beats the header's, each coordinate
    // for itself, and what neither gives stays null until a place is found during compiling.
    targetBuild.stacks.push({
      calls,
      locals: localNames(calls),
      hatOpcode: isFirst && kind === 'implicit' ? (header?.hatOpcode ?? folderHat) : null,
      topBlockId: (isFirst && header?.topBlockId) || null,
      x: x ?? (isFirst ? (header?.x ?? null) : null),
      y: y ?? (isFirst ? (header?.y ?? null) : null),
      ...markers,
      path
    });
    registerProcedure(targetBuild.procedures, calls);
  });
}
