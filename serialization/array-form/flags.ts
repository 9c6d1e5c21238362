/** Eight booleans in one number. Each class names its bits, from the lowest. */
export class Flags<Name extends string = string> {
  /**
   * `names` and `flags` belong together by index: `flags[i]` is the value of `names[i]`. Lengths
   * are not compared.
   */
  constructor(
    private readonly names: readonly Name[],
    readonly flags: boolean[]
  ) {}

  /**
   * A position beyond the end of a short array reads as false.
   */
  is(name: Name): boolean {
    return this.flags[this.names.indexOf(name)] ?? false;
  }
}

/** The booleans in the order of the names. */
const inOrder = <Name extends string>(names: readonly Name[], values: Record<Name, boolean>): boolean[] =>
  names.map(name => values[name]);

export interface TargetDefaults {
  volume: number;
  currentCostume: number;
}

/**
 * Flags of a sprite. A `diff` flag says that a value differs from its default: volume 80 sets
 * `diffVolume`, volume 100 leaves it clear.
 */
export class NonStageTargetFlags extends Flags<(typeof NonStageTargetFlags.names)[number]> {
  /**
   * The position is the meaning of a flag, so reordering changes how existing boolean arrays are
   * read. `as const` lets the type parameter be derived from this list.
   */
  static readonly names = [
    'isStage',
    'visible',
    'draggable',
    'diffVolume',
    'diffCurrentCostume',
    'diffRotationStyle',
    'diffSize',
    'hasTTSLanguage'
  ] as const;
  static readonly defaults = {volume: 100, currentCostume: 0, rotationStyle: 'all around', size: 100};
  /**
   * Same defaults as above, but with the rotation style as its number: 1 is "all around" in the
   * code table. The two objects have to change together.
   */
  static readonly read_defaults = {volume: 100, currentCostume: 0, rotationStyle: 1, size: 100};

  constructor(flags: boolean[]) {
    super(NonStageTargetFlags.names, flags);
  }

  /**
   * Checks each value it compares first; otherwise a missing volume would simply count as
   * different from the default.
   */
  static parseJson(target: any): NonStageTargetFlags {
    expectObject(target, 'target is not an object');
    expectJsonType('isStage', target.isStage, 'boolean');
    expectJsonType('visible', target.visible, 'boolean');
    expectJsonType('draggable', target.draggable, 'boolean');
    expectJsonType('volume', target.volume, 'number');
    expectJsonType('currentCostume', target.currentCostume, 'number');
    expectRotationStyle(target.rotationStyle);
    expectJsonType('size', target.size, 'number');
    expectJsonType('textToSpeechLanguage', target.textToSpeechLanguage, 'null', 'string');
    const {defaults, names} = NonStageTargetFlags;
    return new NonStageTargetFlags(
      inOrder(names, {
        isStage: target.isStage,
        visible: target.visible,
        draggable: target.draggable,
        diffVolume: target.volume !== defaults.volume,
        diffCurrentCostume: target.currentCostume !== defaults.currentCostume,
        diffRotationStyle: target.rotationStyle !== defaults.rotationStyle,
        diffSize: target.size !== defaults.size,
        hasTTSLanguage: isPresent(target.textToSpeechLanguage)
      })
    );
  }
}

export interface StageValues {
  volume: number;
  currentCostume: number;
  /**
   * Null is allowed and counts as different from the default tempo.
   */
  tempo: number | null;
  videoTransparency: number;
  videoState: string;
  textToSpeechLanguage?: string | null;
}

/**
 * `isStage` comes first here as in the sprite flags, so the first boolean has the same meaning in
 * both classes.
 */
export class StageTargetFlags extends Flags<(typeof StageTargetFlags.names)[number]> {
  static readonly names = [
    'isStage',
    'diffVolume',
    'diffCurrentCostume',
    'diffTempo',
    'diffVideoTransparency',
    'diffVideoState',
    'hasTTSLanguage'
  ] as const;
  static readonly defaults = {volume: 100, currentCostume: 0, tempo: 60, videoTransparency: 50, videoState: 'on'};
  /**
   * Holds the video state as its number, where 1 is "on"; keep it in step with `defaults`.
   */
  static readonly read_defaults = {volume: 100, currentCostume: 0, tempo: 60, videoTransparency: 50, videoState: 1};

  constructor(flags: boolean[]) {
    super(StageTargetFlags.names, flags);
  }

  /**
   * Builds the flags without checking the values, and `isStage` is set whatever the caller passes.
   * With tempo 60 `diffTempo` is clear, with 90 it is set.
   */
  static fromValues(values: StageValues): StageTargetFlags {
    const {defaults, names} = StageTargetFlags;
    return new StageTargetFlags(
      inOrder(names, {
        isStage: true,
        diffVolume: values.volume !== defaults.volume,
        diffCurrentCostume: values.currentCostume !== defaults.currentCostume,
        diffTempo: values.tempo !== defaults.tempo,
        diffVideoTransparency: values.videoTransparency !== defaults.videoTransparency,
        diffVideoState: values.videoState !== defaults.videoState,
        hasTTSLanguage: isPresent(values.textToSpeechLanguage)
      })
    );
  }

  /**
   * Once checked, the target can be passed on as it is, because its keys have the names that
   * `StageValues` expects.
   */
  static parseJson(target: any): StageTargetFlags {
    expectObject(target, 'target is not an object');
    expectJsonType('isStage', target.isStage, 'boolean');
    expectJsonType('volume', target.volume, 'number');
    expectJsonType('currentCostume', target.currentCostume, 'number');
    expectJsonType('tempo', target.tempo, 'number', 'null');
    expectJsonType('videoTransparency', target.videoTransparency, 'number');
    expectVideoState(target.videoState);
    expectJsonType('textToSpeechLanguage', target.textToSpeechLanguage, 'null', 'string');
    return StageTargetFlags.fromValues(target);
  }
}

/**
 * Shared by costumes and sounds. The result follows their order of names: format first, then
 * custom path.
 */
function parseAssetFlags(asset: any, message: string, setFormat: string): boolean[] {
  expectObject(asset, message);
  for (const key of ['assetId', 'md5ext', 'dataFormat']) expectJsonType(key, asset[key], 'string');
  // With asset id "abc" and format "png", the path "abc.png" leaves the second flag clear; any
  // other path sets it.
  return [asset.dataFormat === setFormat, asset.md5ext !== `${asset.assetId}.${asset.dataFormat}`];
}

/** `dataFormat` is set for "png", clear for "svg". */
export class CostumeFlags extends Flags<'dataFormat' | 'customMd5Ext'> {
  constructor(flags: boolean[]) {
    super(['dataFormat', 'customMd5Ext'], flags);
  }

  /**
   * A format other than "png" merely leaves the flag clear; `Costume.parseJson` rejects unknown
   * formats afterwards.
   */
  static parseJson(costume: any): CostumeFlags {
    return new CostumeFlags(parseAssetFlags(costume, 'costume is not an object', 'png'));
  }
}

/** `dataFormat` is set for "wav", clear for "mp3". */
export class SoundFlags extends Flags<'dataFormat' | 'customMd5Ext'> {
  constructor(flags: boolean[]) {
    super(['dataFormat', 'customMd5Ext'], flags);
  }

  /**
   * As with costumes, the flag alone does not prove the format is "mp3"; `Sound.parseJson` checks
   * that.
   */
  static parseJson(sound: any): SoundFlags {
    return new SoundFlags(parseAssetFlags(sound, 'sound is not an object', 'wav'));
  }
}

/**
 * `Block.getFlags` passes its booleans in exactly this order.
 */
export class BlockFlags extends Flags<'hasNext' | 'hasParent' | 'isToplevel' | 'isShadow'> {
  constructor(flags: boolean[]) {
    super(['hasNext', 'hasParent', 'isToplevel', 'isShadow'], flags);
  }
}

/**
 * A plain block input has none of these set.
 */
export class InputFlags extends Flags<'isLiteral' | 'hasShadow' | 'isPocket'> {
  constructor(flags: boolean[]) {
    super(['isLiteral', 'hasShadow', 'isPocket'], flags);
  }
}

export class CommentFlags extends Flags<'hasBlock' | 'minimised'> {
  constructor(flags: boolean[]) {
    super(['hasBlock', 'minimised'], flags);
  }

  /**
   * A missing `blockId` is accepted and leaves `hasBlock` clear.
   */
  static parseJson(comment: any): CommentFlags {
    expectObject(comment, 'comment is not an object');
    expectJsonType('blockId', comment.blockId, 'string', 'null');
    expectJsonType('minimized', comment.minimized, 'boolean');
    return new CommentFlags([isPresent(comment.blockId), comment.minimized]);
  }
}

export class MonitorFlags extends Flags<'hasSpriteName' | 'isSlider'> {
  constructor(flags: boolean[]) {
    super(['hasSpriteName', 'isSlider'], flags);
  }

  /**
   * `isSlider` is set only for the exact mode "slider", the same test that decides whether
   * `Monitor` keeps the slider limits.
   */
  static parseJson(monitor: any): MonitorFlags {
    expectObject(monitor, 'monitor is not an object');
    expectJsonType('spriteName', monitor.spriteName, 'string', 'null');
    expectJsonType('mode', monitor.mode, 'string');
    return new MonitorFlags([isPresent(monitor.spriteName), monitor.mode === 'slider']);
  }
}

// Checks of project JSON

export type JsonType = 'null' | 'boolean' | 'number' | 'string' | 'array' | 'object';

/**
 * A missing property counts as "null". Arrays must be tested before `typeof`, which reports them
 * as "object"; whatever is left over also ends up as "object".
 */
export function jsonTypeof(value: unknown): JsonType {
  if (value === null || value === undefined) return 'null';
  if (Array.isArray(value)) return 'array';
  return ['boolean', 'number', 'string'].includes(typeof value) ? (typeof value as JsonType) : 'object';
}

/**
 * Passes if one of the types fits. Listing "null" therefore makes a key optional, since undefined
 * counts as null too.
 */
export function expectJsonType(key: string, value: unknown, ...types: JsonType[]): void {
  if (!types.includes(jsonTypeof(value))) throw new Error(`'${key}' is not ${types.join(' or ')}`);
}

/**
 * Null, undefined and arrays fail as well, so callers can read properties of the value right after
 * this call.
 */
export function expectObject(value: unknown, message: string): void {
  if (jsonTypeof(value) !== 'object') throw new Error(message);
}

export function expectRotationStyle(value: unknown): void {
  expectJsonType('rotationStyle', value, 'string');
  if (!['all around', 'left-right', "don't rotate"].includes(value as string)) {
    throw new Error('\'rotationStyle\' is neither "all around", "left-right" or "don\'t rotate"');
  }
}

export function expectVideoState(value: unknown): void {
  expectJsonType('videoState', value, 'string');
  if (!['on', 'on-flipped', 'off'].includes(value as string)) {
    throw new Error('\'videoState\' is neither "on", "on-flipped" or "off"');
  }
}

/**
 * Tests for absence, not truthiness: 0, false and an empty string are present.
 */
export function isPresent(value: unknown): boolean {
  return value !== null && value !== undefined;
}
