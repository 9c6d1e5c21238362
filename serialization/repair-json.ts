/*
 * Mends a damaged Scratch 3 project or sprite by walking through it and writing into the same
 * object. `fixJSON` picks the rules of a platform and hands the root to `Repair`, which checks
 * each target's assets, blocks, comments, variables and lists, and for a whole project then
 * settles the stage and the monitors. Small damage is logged and fixed, while a structure that
 * can't be interpreted throws through `demand` and ends the repair. The order matters, because
 * later steps rely on shapes that earlier ones have established.
 */
import {coreCategories} from '../common/core-categories';
import {number} from './mend-members';
import {COMMENT_TEXT_LENGTH, readCommentText, storeCommentText} from './sb3/comment-text';
import {toColor} from './sb3/primitives';
import {blankCostume, makeDistinct} from './sb3/target-records';

/** Damaged projects, in which anything may be anything. */
type Json = any;

/**
 * Without a platform the rules of `scratch` apply, and without a callback the log lines are
 * dropped. The callback also gets plain notes, such as which target is being checked.
 */
export interface RepairOptions {
  platform?: string;
  logCallback?: (line: string) => void;
}
interface Platform {
  /**
   * Where this is false, `sporkBlocks` adds the shadows and mutations that were left out.
   */
  nativelyUnderstandsSpork: boolean;
  /**
   * Where this is true, the values of variables are left as they are, lists included. Otherwise
   * `[1, 2]` becomes the text '1,2'.
   */
  allowsNonScalarVariables: boolean;
}

export const platforms: Record<string, Platform> = {
  scratch: {nativelyUnderstandsSpork: false, allowsNonScalarVariables: false},
  zepharion: {nativelyUnderstandsSpork: false, allowsNonScalarVariables: true}
};

/** Extensions that older projects use without naming them, and another name of the operators. */
const UNNAMED_PREFIXES = [
  'operators',
  'pen',
  'wedo2',
  'music',
  'microbit',
  'text2speech',
  'translate',
  'videoSensing',
  'ev3',
  'makeymakey',
  'boost',
  'gdxfor'
];
/**
 * An asset whose format is not listed is kept and given a listed one: costumes get `svg` or `png`,
 * sounds get `mp3`.
 */
const COSTUME_FORMATS = ['png', 'svg', 'jpeg', 'jpg', 'bmp', 'gif'];
const SOUND_FORMATS = ['wav', 'wave', 'mp3', 'ogg'];
const ROTATION_STYLES = ['all around', "don't rotate", 'left-right'];
const VIDEO_STATES = ['on', 'off', 'on-flipped'];

/**
 * Arrays pass too, so the places that need a list ask `Array.isArray` themselves.
 */
const isObject = (value: Json): boolean => typeof value === 'object' && value !== null;
/**
 * Null is not a scalar, so in a list it ends up as the text 'null'.
 */
const isScalar = (value: Json): boolean => ['number', 'string', 'boolean'].includes(typeof value);

/**
 * The assertion in the return type lets TypeScript narrow what was tested in the code after the
 * call.
 */
function demand(condition: boolean, message: string): asserts condition {
  if (!condition) throw new Error(message);
}

/**
 * Mends a damaged Scratch 3 project or sprite in place: what is malformed is fixed or removed, what is missing is
 * added. Throws where it cannot tell what to do.
 */
export function fixJSON(input: unknown, options: RepairOptions = {}): Json {
  // The caller's own object is changed, and if the repair throws halfway, what was mended by then
  // stays changed. Text is parsed into a new object first.
  const name = options.platform ?? 'scratch';
  // Asking for an own property keeps inherited names such as `toString` from counting as
  // platforms.
  demand(Object.hasOwn(platforms, name), `Unknown platform: ${name}`);
  const project = typeof input === 'string' ? JSON.parse(input) : input;
  // Text passes here whatever it parses to, and `project` then checks the root. The number 5 fails
  // with this message, the text '5' with the one about the root.
  demand(typeof input === 'string' || isObject(input), 'Unable to tell how to interpret input as JSON');
  new Repair(platforms[name], options.logCallback ?? (() => {})).project(project);
  return project;
}

class Repair {
  constructor(
    private readonly platform: Platform,
    private readonly log: (line: string) => void
  ) {}

  project(root: Json): void {
    const {log} = this;
    demand(isObject(root), 'Root JSON is not an object');
    demand(!('objName' in root), 'Scratch 2 (sb2) projects not supported');
    // A top-level `name` is what tells a sprite from a project. A sprite is mended as a single
    // target, and the steps for stage and monitors don't apply to it.
    if ('name' in root) {
      log('project is a sprite');
      this.target(root);
      return;
    }
    const {targets} = root;
    demand(Array.isArray(targets), 'targets is not an array');
    demand(targets.length > 0, 'targets is empty');
    targets.forEach((target: Json, i: number) => {
      log(`checking target ${i}`);
      demand(isObject(target), 'target is not an object');
      this.target(target);
    });
    // Comes after the targets were checked, when each is known to be an object, so `isStage` can
    // be read from it. From here on index 0 is the stage.
    this.placeStage(targets);
    const stage = targets[0];
    if (stage.name !== 'Stage') {
      log(`stage had wrong name: ${stage.name}`);
      stage.name = 'Stage';
    }
    // A stage without a video state is left without one; only a value outside the list is
    // replaced.
    if (Object.hasOwn(stage, 'videoState') && !VIDEO_STATES.includes(stage.videoState)) {
      log(`stage had invalid videoState: ${stage.videoState}`);
      stage.videoState = 'off';
    }
    root.monitors = this.knownMonitors(root);
  }

  /** Exactly one stage, in front. */
  private placeStage(targets: Json[]): void {
    const index = targets.findIndex(target => target.isStage);
    if (index < 0) {
      this.log('stage is missing; adding an empty one');
      targets.unshift(emptyStage());
    } else if (index > 0) {
      this.log(`stage was at wrong index: ${index}`);
      // Takes the stage out and puts it in front while the sprites keep their order: A, B, Stage
      // becomes Stage, A, B.
      targets.unshift(...targets.splice(index, 1));
    }
    // Runs from the end so that a removal doesn't shift the targets still to be looked at, and
    // stops before index 0 to spare the stage that stays.
    for (let i = targets.length - 1; i > 0; i--) {
      if (!targets[i].isStage) continue;
      this.log(`removing extra stage at index ${i}`);
      targets.splice(i, 1);
    }
  }

  /**
   * Writes empty lists into the root where `extensions` or `monitors` are missing or null, and
   * answers the monitors to keep.
   */
  private knownMonitors(root: Json): Json[] {
    // Both are younger than the format, and many a project does without.
    const {extensions, monitors} = Object.assign(root, {
      extensions: root.extensions ?? [],
      monitors: root.monitors ?? []
    });
    demand(Array.isArray(extensions), 'extensions is not an array');
    extensions.forEach((id: Json, i: number) => demand(typeof id === 'string', `extension ${i} is not a string`));
    demand(Array.isArray(monitors), 'monitors is not an array');
    const known = new Set([...coreCategories, ...UNNAMED_PREFIXES, ...extensions]);
    return monitors.filter((monitor: Json, i: number) => {
      demand(typeof monitor?.opcode === 'string', `monitor ${i} opcode is not a string`);
      // The part before the first underscore names the extension: `foo_bar` belongs to `foo`. An
      // opcode without an underscore is compared whole.
      const prefix = monitor.opcode.split('_')[0];
      if (!known.has(prefix)) this.log(`removed monitor ${i} from unknown extension ${prefix}`);
      return known.has(prefix);
    });
  }

  /**
   * Stage and sprite share the checks down to the lists; then the stage only gets its layer put
   * right, while a sprite also needs a rotation style and a place.
   */
  private target(target: Json): void {
    const {log} = this;
    // Only reached for a format that isn't listed. The ending of `md5ext` decides: 'a.svg' makes
    // the costume a vector, and anything else, or no `md5ext`, makes it a bitmap.
    this.assets(target, 'costume', COSTUME_FORMATS, costume => {
      const isVector = typeof costume.md5ext === 'string' && costume.md5ext.endsWith('.svg');
      return isVector ? ['svg', 'is vector, had'] : ['png', 'is bitmap, had'];
    });
    // Has to follow the check of the costumes, which may have removed the last one. A target must
    // not end up without any.
    if (!target.costumes.length) {
      log('costumes was empty, adding empty costume');
      target.costumes.push(blankCostume(false));
    }
    this.assets(target, 'sound', SOUND_FORMATS, () => ['mp3', 'had']);
    // Follows the asset checks, which have turned every name into text. Equal names are told apart
    // here: two costumes called 'c' become 'c' and 'c2'.
    makeDistinct(target.costumes);
    makeDistinct(target.sounds);

    const {blocks, variables, lists} = target;
    demand(isObject(blocks), 'blocks is not an object');
    // The keys are collected before the loop, so deleting a block on the way doesn't disturb it.
    for (const id of Object.keys(blocks)) if (!this.block(id, blocks[id])) delete blocks[id];
    // Needs the blocks already checked, as it reads their `fields` without asking whether they
    // exist.
    if (!this.platform.nativelyUnderstandsSpork) this.sporkBlocks(blocks);
    // Comments may be missing altogether, unlike blocks, variables and lists, whose absence
    // throws.
    for (const [id, comment] of Object.entries(target.comments || {})) this.comment(id, comment);
    demand(isObject(variables), 'variables is not an object');
    for (const [id, variable] of Object.entries(variables)) this.variable(id, variable);
    demand(isObject(lists), 'lists is not an object');
    for (const [id, list] of Object.entries(lists)) this.list(id, list);

    if (target.isStage) {
      if (target.layerOrder !== 0) {
        log('stage had invalid layerOrder');
        target.layerOrder = 0;
      }
      return;
    }
    if (target.layerOrder < 1) {
      log('sprite had invalid layerOrder');
      target.layerOrder = 1;
    }
    if (!ROTATION_STYLES.includes(target.rotationStyle)) {
      log(`sprite had invalid rotation style ${target.rotationStyle}`);
      target.rotationStyle = 'all around';
    }
    for (const axis of ['x', 'y']) {
      // Text that looks like a number is not finite by this test, so '12' is logged and then
      // converted to 12. What gives no number, such as null, becomes 0.
      if (Number.isFinite(target[axis])) continue;
      log(`target ${axis} was ${typeof target[axis]}: ${target[axis]}`);
      target[axis] = number(target[axis]) ?? 0;
    }
  }

  /**
   * Checks the costumes or sounds of a target in place. `correct` is asked only about an asset
   * with an unlisted format, and answers the format to use and the words for the log.
   */
  private assets(
    target: Json,
    kind: 'costume' | 'sound',
    formats: readonly string[],
    correct: (asset: Json) => [format: string, reason: string]
  ): void {
    const assets = target[`${kind}s`];
    demand(Array.isArray(assets), `${kind}s is not an array`);
    // Goes backwards because assets without an ID are cut out on the way. The log therefore names
    // the last asset first.
    for (let i = assets.length - 1; i >= 0; i--) {
      const asset = assets[i];
      demand(isObject(asset), `${kind} ${i} is not an object`);
      if (typeof asset.name !== 'string') {
        this.log(`${kind} ${i} name was not a string`);
        asset.name = String(asset.name);
      }
      if (!formats.includes(asset.dataFormat)) {
        const [format, reason] = correct(asset);
        this.log(`${kind} ${i} ${reason} invalid dataFormat ${asset.dataFormat}`);
        asset.dataFormat = format;
      }
      // Only the presence of the member counts here, not its value.
      if ('assetId' in asset) continue;
      this.log(`${kind} ${i} was missing assetId, deleted`);
      assets.splice(i, 1);
    }
  }

  /** False when the block is to go. */
  private block(id: string, block: Json): boolean {
    // A block may itself be in the short array form, and then `native` decides whether it stays.
    if (Array.isArray(block)) return this.native(block);
    demand(isObject(block), `block ${id} is not an object`);
    demand(isObject(block.inputs), 'inputs is not an object');
    for (const [name, input] of Object.entries<Json>(block.inputs)) {
      demand(Array.isArray(input), `block ${id} input ${name} is not an array`);
      // Starts at 1 because the first item of an input is not a block. A bad reference becomes
      // null instead of being removed, so the others keep their places: `[3, [12, 'v', 5], [9,
      // '#1aF']]` ends as `[3, null, [9, '#11aaff']]`.
      for (let i = 1; i < input.length; i++) if (Array.isArray(input[i]) && !this.native(input[i])) input[i] = null;
    }
    demand(isObject(block.fields), 'fields is not an object');
    for (const [name, field] of Object.entries(block.fields)) {
      demand(Array.isArray(field), `block ${id} field ${name} is not an array`);
    }
    return true;
  }

  /** A block in the short form of an array. False when it is to go. */
  private native(native: Json): boolean {
    // A wrong length or an unknown code throws and ends the whole repair, a value of the wrong
    // type is converted, and only a reference without a usable ID answers false.
    demand(Array.isArray(native), 'native is not an array');
    const [code, value] = native;
    demand(typeof code === 'number', 'native type is not a number');
    const expect = (kind: string, ...lengths: number[]): void =>
      demand(lengths.includes(native.length), `${kind} native is of unexpected length: ${native.length}`);
    const toText = (isValid: boolean, message: string): void => {
      if (isValid) return;
      this.log(message);
      native[1] = String(value);
    };
    // A name alone doesn't say which variable, list or broadcast is meant, so a reference whose ID
    // isn't text is given up. The caller deletes the block or puts null in its place.
    const hasId = (kind: string): boolean => {
      if (typeof native[2] === 'string') return true;
      this.log(`deleting compressed ${kind} reference with non-string ID`);
      return false;
    };
    switch (code) {
      case 4:
      case 5:
      case 6:
      case 7:
      case 8:
        expect('Number', 2);
        toText(['string', 'number'].includes(typeof value), 'number native had invalid value');
        return true;
      case 9:
        expect('Color', 2);
        // Exactly six hexadecimal digits pass, in either case. The short '#1aF' doesn't and is
        // rewritten as '#11aaff'.
        if (typeof value !== 'string' || !/^#[0-9a-f]{6}$/i.test(value)) {
          this.log('color native had invalid value');
          native[1] = toColor(value);
        }
        return true;
      case 10:
        expect('Text', 2);
        toText(['string', 'number'].includes(typeof value), 'text native had invalid value');
        return true;
      case 11:
        expect('Broadcast', 3);
        toText(typeof value === 'string', 'broadcast native name was not a string');
        return hasId('broadcast');
      case 12:
      case 13:
        expect('Variable or list', 3, 5);
        toText(typeof value === 'string', 'variable or list native name was not a string');
        return hasId('variable or list');
      default:
        throw new Error(`Unknown native type: ${code}`);
    }
  }

  /** What one program leaves out of its blocks and others rely on. */
  private sporkBlocks(blocks: Json): void {
    const forceShadow = (id: string, {opcode}: Json): void => {
      this.log(`(spork) forcing shadow on ${opcode} block ${id}`);
      blocks[id].shadow = true;
    };
    for (const [id, block] of Object.entries<Json>(blocks)) {
      // Blocks in array form have neither opcode nor fields to look at.
      if (Array.isArray(block)) continue;
      const isReporter = ['argument_reporter_string_number', 'argument_reporter_boolean'].includes(block.opcode);
      // An argument reporter needs the shadow only as a direct child of a prototype; the same
      // opcode used elsewhere is left alone. The parent may be missing from the blocks, hence the
      // optional access.
      const isInPrototype = isReporter && blocks[block.parent]?.opcode === 'procedures_prototype';
      if ((block.opcode === 'procedures_prototype' || isInPrototype) && block.shadow !== true) forceShadow(id, block);
      const option = block.fields.STOP_OPTION;
      // Only these two options get a mutation, and only where there is none yet, so an existing
      // one is never overwritten. The value of `hasnext` is the text 'true', not a boolean.
      if (
        block.opcode === 'control_stop' &&
        !block.mutation &&
        Array.isArray(option) &&
        ['other scripts in sprite', 'other scripts in stage'].includes(option[0])
      ) {
        this.log(`(spork) generating mutation on control_stop block ${id}`);
        block.mutation = {tagName: 'mutation', hasnext: 'true', children: []};
      }
    }
  }

  private comment(id: string, comment: Json): void {
    demand(isObject(comment), 'comment is not an object');
    demand(typeof comment.text === 'string', 'comment text is not a string');
    if (comment.text.length <= COMMENT_TEXT_LENGTH) return;
    this.log(`comment ${id} had length ${comment.text.length}`);
    // Reading joins the text with any `extraText`, and storing splits the whole again at the
    // limit, so nothing is cut off. With 8001 characters and 'y' behind them, the text keeps 8000
    // and `extraText` becomes 'xy'.
    Object.assign(comment, storeCommentText(readCommentText(comment)));
  }

  private variableName(id: string, entry: Json): void {
    if (typeof entry[0] === 'string') return;
    this.log(`variable or list ${id} name was not a string`);
    entry[0] = String(entry[0]);
  }

  /**
   * The array and its name are put right on every platform; only the check of the value depends on
   * the platform.
   */
  private variable(id: string, variable: Json): void {
    demand(Array.isArray(variable), `variable object ${id} is not an array`);
    this.variableName(id, variable);
    if (this.platform.allowsNonScalarVariables || isScalar(variable[1])) return;
    this.log(`variable ${id} value was not a Scratch-compatible value`);
    variable[1] = String(variable[1]);
  }

  private list(id: string, list: Json): void {
    demand(Array.isArray(list), `list object ${id} is not an array`);
    if (typeof list[0] !== 'string') {
      this.log(`list ${id} name was not a string`);
      list[0] = String(list[0]);
    }
    // Whatever stood here is dropped, not wrapped: 5 becomes an empty list, not a list holding 5.
    if (!Array.isArray(list[1])) {
      this.log(`list ${id} value was not an array`);
      list[1] = [];
    }
    // Replaces items at their index, so the length and order of the list stay the same.
    list[1].forEach((item: Json, i: number) => {
      if (isScalar(item)) return;
      this.log(`list ${id} index ${i} was not a Scratch-compatible value`);
      list[1][i] = String(item);
    });
  }
}

/**
 * Joins the project after the targets were checked and so never passes through `target`. It must
 * therefore already keep the rules by itself: layer 0, at least one costume and a valid video
 * state.
 */
function emptyStage(): Json {
  const costume = blankCostume(true);
  delete costume.bitmapResolution;
  return {
    isStage: true,
    name: 'Stage',
    variables: {},
    lists: {},
    broadcasts: {},
    blocks: {},
    currentCostume: 0,
    costumes: [costume],
    sounds: [],
    volume: 100,
    layerOrder: 0,
    tempo: 60,
    videoTransparency: 50,
    videoState: 'on',
    textToSpeechLanguage: null
  };
}
