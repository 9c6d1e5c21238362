import {emptyRecord} from '../../common/empty-record';
import {storeCommentText} from '../../serialization/sb3/comment-text';
import type {ProjectEntry, TargetEntry} from '../../serialization/sb3/format';
import {blankCostume} from '../../serialization/sb3/target-records';
import type {EmittedBlock, ProcedureMeta} from '../emit/emitted';
import type {FsAdapter} from '../file-system';
import {plainComment} from '../parser/records';
import type {CommentDecl, Statement, WatchDecl} from '../parser/syntax';
import {firstFree, STAGE_FOLDER} from '../source-tree';
import {takeTurns} from '../../common/turns';
import {NamedEntries} from './named-entries';
import {Problems} from './problems';

/** The statements of one script, and what its file says about it. */
export interface Stack {
  calls: readonly Statement[];
  /** Names that the script declares for itself. */
  locals: ReadonlySet<string>;
  /** In place of the opcode of the first block. */
  hatOpcode: string | null;
  /** The block of the manifest whose script this one replaces. */
  topBlockId: string | null;
  x: number | null;
  y: number | null;
  /** How the project remembers the source file. */
  fileMarkerPrefix: string | null;
  fileMarkerComment: string | null;
  /** The source file itself, for messages. */
  path: string;
}

/** The custom blocks that a target defines. Of several with one name or text, the first counts. */
export interface ProcedureRegistry {
  identToProccode: Map<string, string>;
  /** By text, the names of the parameters; they are the ids of the arguments. */
  procArgMaps: Map<string, string[]>;
  procMetaMaps: Map<string, ProcedureMeta>;
  /** Texts of those that other targets may call. */
  globals: Set<string>;
}

/** A target that is being built from its source files. */
export class TargetBuild {
  readonly variables: NamedEntries<TargetEntry['variables'][string]>;
  readonly lists: NamedEntries<TargetEntry['lists'][string]>;
  readonly broadcasts: NamedEntries<string>;
  readonly stacks: Stack[] = [];
  readonly procedures: ProcedureRegistry = {
    identToProccode: new Map(),
    procArgMaps: new Map(),
    procMetaMaps: new Map(),
    globals: new Set()
  };
  /** Names of cloud variables as scripts write them → with the sign. */
  readonly cloudAliases = new Map<string, string>();
  /** Packages, and the names by which the target's files call them. */
  readonly imports = new Set<string>();
  readonly importNamespaces = new Map<string, string>();
  /** Ids of comments that were written with "//" outside of all scripts. */
  readonly looseComments: string[] = [];
  readonly watches: Array<{watch: WatchDecl; path: string}> = [];
  /** What the sources call the target, whatever its folder is called. */
  declaredName: string | null = null;
  /** Sources that declare media replace those of the manifest. */
  hasDeclaredMedia = false;

  constructor(
    public target: TargetEntry,
    /** Its folder in the tree. */
    readonly folder: string,
    taken: Set<string>
  ) {
    // Ids may be any text.
    for (const part of ['variables', 'lists', 'broadcasts', 'blocks', 'comments'] as const) {
      Object.assign(target, {[part]: Object.assign(emptyRecord(), target[part])});
    }
    this.variables = new NamedEntries(target.variables, taken);
    this.lists = new NamedEntries(target.lists, taken);
    this.broadcasts = new NamedEntries(target.broadcasts, taken);
  }
}

export interface AssetFile {
  /** Within the tree. */
  path: string;
  data: Uint8Array;
}

/** A project that is being built. */
export class ProjectBuild {
  readonly pause = takeTurns();
  readonly problems = new Problems();
  /** By the names that the project has for them. */
  readonly assets = new Map<string, AssetFile>();
  readonly targets: TargetBuild[] = [];
  private readonly ids = new Set<string>();
  private comments = 0;

  constructor(
    readonly fs: FsAdapter,
    readonly root: string,
    public project: ProjectEntry,
    readonly hasManifest: boolean
  ) {}

  /** Known by its folder from here on. */
  addTarget(target: TargetEntry, folder: string): TargetBuild {
    const build = new TargetBuild(target, folder, this.ids);
    this.targets.push(build);
    return build;
  }

  get stage(): TargetBuild | undefined {
    return this.targets.find(({target}) => target.isStage);
  }

  keepTargets(isKept: (target: TargetBuild) => boolean): void {
    const kept = this.targets.filter(isKept);
    this.targets.splice(0, this.targets.length, ...kept);
    this.project.targets = kept.map(({target}) => target);
  }

  /** Goes on with another copy of the project, whose targets stand in the same order. */
  replaceProject(project: ProjectEntry): void {
    this.project = project;
    this.targets.forEach((build, i) => {
      build.target = project.targets[i];
    });
  }

  /** Answers the comment's id. */
  addComment({target, looseComments}: TargetBuild, comment: CommentDecl, blockId: string | null): string {
    const id = firstFree(`~c${++this.comments}`, candidate => candidate in target.comments);
    const {text, width, height, minimized, fromLineComment} = comment;
    // Without a place, the editor puts a comment beside its block.
    const isBeside = fromLineComment && blockId !== null;
    target.comments[id] = {
      blockId,
      x: isBeside ? null : comment.x,
      y: isBeside ? null : comment.y,
      width,
      height,
      minimized,
      ...storeCommentText(text)
    };
    if (fromLineComment && blockId === null) looseComments.push(id);
    return id;
  }

  /** The small comment that remembers a script's source file. */
  addMarker(target: TargetBuild, text: string, {id, x = 0, y = 0}: EmittedBlock): string {
    const marker = {...plainComment(text, 'prev'), x: x + 250, y, width: 20, height: 20, minimized: true};
    return this.addComment(target, marker, id);
  }
}

export function newProject(): ProjectEntry {
  return {targets: [], monitors: [], extensions: [], meta: {semver: '3.0.0', vm: '0.2.0', agent: 'PLINKEN'}};
}

/** `index` is its place in the project. */
export function newTarget(name: string, index: number): TargetEntry {
  const isStage = name === STAGE_FOLDER || index === 0;
  return {
    isStage,
    name,
    variables: {},
    lists: {},
    broadcasts: {},
    blocks: {},
    comments: {},
    currentCostume: 0,
    costumes: [blankCostume(isStage)],
    sounds: [],
    volume: 100,
    layerOrder: index,
    ...(isStage
      ? {tempo: 60, videoTransparency: 50, videoState: 'on', textToSpeechLanguage: null}
      : {visible: true, x: 0, y: 0, size: 100, direction: 90, draggable: false, rotationStyle: 'all around'})
  };
}
