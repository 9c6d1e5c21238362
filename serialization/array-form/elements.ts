/*
 * Holds a project as a tree of elements that is filled from project JSON and written back to it.
 * Parsing runs from the project through targets down to blocks, inputs and fields, and a failed
 * check throws, so no partial tree comes back. Ids and names that are object keys in JSON move
 * into the elements and become keys again on output. Targets, costumes, sounds, comments and
 * monitors get their flags while parsing, whereas blocks and inputs work theirs out on request.
 * Output repeats none of the checks.
 */
import {convert_literal_type_to_num, convert_num_to_literal_type, FIRST_PRIMITIVE_CODE} from './codes';
import {
  BlockFlags,
  CommentFlags,
  CostumeFlags,
  expectJsonType,
  expectObject,
  expectRotationStyle,
  expectVideoState,
  InputFlags,
  isPresent,
  MonitorFlags,
  NonStageTargetFlags,
  SoundFlags,
  StageTargetFlags
} from './flags';

/**
 * The parts of a project between the array form and project JSON: `parseJson` comes from JSON, `outputJson` goes there.
 */

type Json = any;
/**
 * The map key becomes the property name; an id held by the element itself is not consulted.
 */
const outputAll = (map: ReadonlyMap<string, {outputJson(): Json}>): Json =>
  Object.fromEntries([...map].map(([id, element]) => [id, element.outputJson()]));

export class Project {
  constructor(
    readonly meta: ProjectMeta,
    readonly targets: Target[],
    readonly extensions: Extension[],
    readonly monitors: Monitor[]
  ) {}

  /**
   * Throws on the first part that fails a check. Each array is checked before it is mapped, so a
   * wrong type gives a named error instead of a failing `map` call.
   */
  static parseJson(project: Json): Project {
    expectObject(project, 'project.json is not an object');
    const meta = ProjectMeta.parseJson(project);
    expectJsonType('targets', project.targets, 'array');
    // Missing or null monitors count as an empty list, while `targets` and `extensions` must be
    // there.
    const monitors = project.monitors ?? [];
    expectJsonType('monitors', monitors, 'array');
    // The method is handed over unbound, which is why it declares `this: void` and refers to its
    // class by name.
    const targets = project.targets.map(Target.parseJson);
    const extensions = Extension.parseExtensions(project);
    return new Project(meta, targets, extensions, Monitor.parseMonitors(monitors));
  }

  /**
   * Names and URLs live together in `extensions` here and are split again: every name goes into
   * the array, but an extension without a URL gets no entry in `extensionURLs`.
   */
  outputJson(): Json {
    return {
      meta: this.meta.outputJson(),
      monitors: this.monitors.map(monitor => monitor.outputJson()),
      targets: this.targets.map(target => target.outputJson()),
      extensions: this.extensions.map(extension => extension.name),
      extensionURLs: Object.fromEntries(
        this.extensions.filter(({url}) => isPresent(url)).map(({name, url}) => [name, url])
      )
    };
  }
}

/**
 * Flat copy of the `meta` object: the nested `platform` is spread over two fields and nested again
 * on output.
 */
export class ProjectMeta {
  constructor(
    readonly semver: string,
    readonly vm: string,
    readonly agent: string,
    readonly platform_name: string,
    readonly platform_url: string
  ) {}

  static parseJson(project: Json): ProjectMeta {
    expectObject(project, 'project is not an object');
    const {meta} = project;
    expectJsonType('meta', meta, 'object');
    for (const key of ['semver', 'vm', 'agent']) expectJsonType(key, meta[key], 'string');
    // Has to come before the loop below, which reads properties of `platform` and would otherwise
    // fail with an unspecific error when it is missing.
    expectJsonType('platform', meta.platform, 'object');
    for (const key of ['name', 'url']) expectJsonType(key, meta.platform[key], 'string');
    return new ProjectMeta(meta.semver, meta.vm, meta.agent, meta.platform.name, meta.platform.url);
  }

  outputJson(): Json {
    return {
      semver: this.semver,
      vm: this.vm,
      agent: this.agent,
      platform: {name: this.platform_name, url: this.platform_url}
    };
  }
}

export class Extension {
  constructor(
    readonly name: string,
    readonly url?: string
  ) {}

  /**
   * Joins the list of names with the URL table. The names lead: order follows the array, and a URL
   * whose name is not listed is not picked up. A missing or null table means that no extension has
   * a URL.
   */
  static parseExtensions(project: Json): Extension[] {
    expectObject(project, 'project is not an object');
    expectJsonType('extensions', project.extensions, 'array');
    expectJsonType('extensionsURLs', project.extensionURLs, 'null', 'object');
    return project.extensions.map((name: Json) => {
      if (typeof name !== 'string') throw new Error('extension in extensions array is not a string');
      const urls = project.extensionURLs ?? {};
      // The own-property test keeps a name such as "toString" from finding an inherited member of
      // the object and taking it for a URL.
      const url = Object.hasOwn(urls, name) ? urls[name] : null;
      if (isPresent(url) && typeof url !== 'string') throw new Error('extension url is not a string');
      // A null URL becomes undefined, so "no URL" has one form in parsed extensions.
      return new Extension(name, url ?? undefined);
    });
  }
}

/** What a stage and a sprite share; the rest is there for one of them only. */
export interface TargetProps {
  name: string;
  is_stage: boolean;
  current_costume: number;
  volume: number;
  /**
   * Null stands for both a null and a missing language in the JSON.
   */
  tts_language: string | null;
  rot_style?: string;
  /**
   * Parsing fills this for stages too, but output writes it for sprites only.
   */
  layer?: number;
  x?: number;
  y?: number;
  size?: number;
  tempo?: number;
  video_transparency?: number;
  video_state?: string;
}
export interface TargetParts {
  costumes: Costume[];
  sounds: Sound[];
  blocks: Map<string, Block>;
  variables: Variable[];
  lists: List[];
  /**
   * Maps the JSON key of a broadcast to its name. Output treats a missing map as an empty one.
   */
  broadcasts?: Map<string, string>;
  comments: Comment[];
}

// The constructor takes these over.
// oxlint-disable-next-line typescript/no-unsafe-declaration-merging
export interface Target extends Readonly<TargetProps>, Readonly<TargetParts> {}
// oxlint-disable-next-line typescript/no-unsafe-declaration-merging
export class Target {
  /**
   * `props` and `parts` are separate so that the plain values can be built by `parseJsonProps`
   * alone. `flags` has to be of the class that matches `is_stage`, because output consults both.
   */
  constructor(
    props: TargetProps,
    parts: TargetParts,
    readonly flags: StageTargetFlags | NonStageTargetFlags
  ) {
    // The merged interface only declares the fields; this copy creates them. It is shallow, so the
    // arrays and maps stay shared with the caller and must not be changed afterwards.
    Object.assign(this, props, parts);
  }

  /**
   * Checks `isStage` first, since it decides which flags class and which set of values apply. The
   * collections are parsed after the plain values, each by its own element class.
   */
  static parseJson(this: void, target: Json): Target {
    expectObject(target, 'target is not an object');
    expectJsonType('isStage', target.isStage, 'boolean');
    // `visible` and `draggable` of a sprite are kept in these flags and nowhere else, so output
    // depends on them.
    const flags = target.isStage ? StageTargetFlags.parseJson(target) : NonStageTargetFlags.parseJson(target);
    for (const key of ['costumes', 'sounds']) expectJsonType(key, target[key], 'array');
    // `variables` and `lists` are absent here because their own parsers check them.
    for (const key of ['blocks', 'broadcasts', 'comments']) expectJsonType(key, target[key], 'object');
    const props = Target.parseJsonProps(target);
    const costumes = target.costumes.map(Costume.parseJson);
    const sounds = target.sounds.map(Sound.parseJson);
    const blocks = Block.parseBlocks(target.blocks);
    const variables = Variable.parseVariables(target.variables);
    const lists = List.parseLists(target.lists);
    expectObject(target.broadcasts, 'broadcasts object is not an object');
    // Only the names need a check, as keys of an object are strings anyway.
    for (const name of Object.values(target.broadcasts)) expectJsonType('value', name, 'string');
    const broadcasts = new Map(Object.entries<string>(target.broadcasts));
    return new Target(
      props,
      {costumes, sounds, blocks, variables, lists, broadcasts, comments: Comment.parseComments(target.comments)},
      flags
    );
  }

  /**
   * Returns the shared values plus those of one kind of target; the fields of the other kind stay
   * unset. It repeats the `isStage` check, so it can also be called without `parseJson`.
   */
  static parseJsonProps(target: Json): TargetProps {
    expectJsonType('name', target.name, 'string');
    expectJsonType('isStage', target.isStage, 'boolean');
    for (const key of ['currentCostume', 'volume', 'layerOrder']) expectJsonType(key, target[key], 'number');
    // A missing key passes as null, and `??` below turns it into a real null.
    expectJsonType('textToSpeechLanguage', target.textToSpeechLanguage, 'string', 'null');
    const shared = {
      name: target.name,
      is_stage: target.isStage,
      current_costume: target.currentCostume,
      volume: target.volume,
      layer: target.layerOrder,
      tts_language: target.textToSpeechLanguage ?? null
    };
    // Stage values are checked only here, so a sprite may lack `tempo` or the video settings, just
    // as a stage may lack position and size.
    if (target.isStage) {
      expectJsonType('videoTransparency', target.videoTransparency, 'number');
      expectVideoState(target.videoState);
      expectJsonType('tempo', target.tempo, 'number');
      return {
        ...shared,
        tempo: target.tempo,
        video_transparency: target.videoTransparency,
        video_state: target.videoState
      };
    }
    expectRotationStyle(target.rotationStyle);
    for (const key of ['x', 'y', 'size']) expectJsonType(key, target[key], 'number');
    return {...shared, rot_style: target.rotationStyle, x: target.x, y: target.y, size: target.size};
  }

  /**
   * Writes one shape for both kinds of target. Fields that do not apply are undefined, and
   * `JSON.stringify` leaves such keys out. `broadcasts` and `layerOrder` go by `is_stage`, while
   * `visible` and `draggable` go by the class of the flags; spreading `false` adds nothing.
   */
  outputJson(): Json {
    const {flags} = this;
    return {
      isStage: this.is_stage,
      name: this.name,
      variables: Object.fromEntries(this.variables.map(variable => [variable.id, variable.outputJson()])),
      lists: Object.fromEntries(this.lists.map(list => [list.id, list.outputJson()])),
      broadcasts: this.is_stage ? Object.fromEntries(this.broadcasts ?? []) : undefined,
      blocks: outputAll(this.blocks),
      comments: Object.fromEntries(this.comments.map(comment => [comment.id, comment.outputJson()])),
      costumes: this.costumes.map(costume => costume.outputJson()),
      sounds: this.sounds.map(sound => sound.outputJson()),
      currentCostume: this.current_costume,
      rotationStyle: this.rot_style,
      layerOrder: this.is_stage ? undefined : this.layer,
      x: this.x,
      y: this.y,
      size: this.size,
      volume: this.volume,
      tempo: this.tempo,
      videoTransparency: this.video_transparency,
      videoState: this.video_state,
      textToSpeechLanguage: this.tts_language,
      ...(flags instanceof NonStageTargetFlags && {visible: flags.is('visible'), draggable: flags.is('draggable')})
    };
  }
}

export class Costume {
  constructor(
    readonly name: string,
    readonly flags: CostumeFlags,
    readonly data_format: string,
    readonly asset_id: string,
    readonly path: string,
    readonly anchor_x: number,
    readonly anchor_y: number,
    readonly bitmap_res?: number
  ) {}

  /**
   * `assetId` and `md5ext` are checked as strings by `CostumeFlags.parseJson`, so that call must
   * stay even if the flags are not needed.
   */
  static parseJson(this: void, costume: Json): Costume {
    expectObject(costume, 'costume is not an object');
    const flags = CostumeFlags.parseJson(costume);
    expectJsonType('name', costume.name, 'string');
    // The resolution is optional; when absent it is passed on as it is.
    if (isPresent(costume.bitmapResolution)) expectJsonType('bitmapResolution', costume.bitmapResolution, 'number');
    // The flags hold the format as a single bit, which can tell just two formats apart. Any third
    // one has to be stopped here.
    if (!['svg', 'png'].includes(costume.dataFormat)) throw new Error("'dataFormat' is neither png or svg");
    for (const key of ['rotationCenterX', 'rotationCenterY']) expectJsonType(key, costume[key], 'number');
    return new Costume(
      costume.name,
      flags,
      costume.dataFormat,
      costume.assetId,
      costume.md5ext,
      costume.rotationCenterX,
      costume.rotationCenterY,
      costume.bitmapResolution
    );
  }

  /**
   * Format, asset id and path are written from the fields and not rebuilt from the flags, so a
   * custom `md5ext` survives unchanged.
   */
  outputJson(): Json {
    return {
      name: this.name,
      dataFormat: this.data_format,
      assetId: this.asset_id,
      md5ext: this.path,
      rotationCenterX: this.anchor_x,
      rotationCenterY: this.anchor_y,
      bitmapResolution: this.bitmap_res
    };
  }
}

export class Sound {
  constructor(
    readonly name: string,
    readonly flags: SoundFlags,
    readonly rate: number,
    readonly sampleCount: number,
    readonly data_format: string,
    readonly asset_id: string,
    readonly path: string
  ) {}

  /**
   * Works like the costume parser: the flags call checks the asset strings, and the format test
   * keeps the one-bit format unambiguous.
   */
  static parseJson(this: void, sound: Json): Sound {
    expectObject(sound, 'sound is not an object');
    const flags = SoundFlags.parseJson(sound);
    expectJsonType('name', sound.name, 'string');
    for (const key of ['rate', 'sampleCount']) expectJsonType(key, sound[key], 'number');
    if (!['mp3', 'wav'].includes(sound.dataFormat)) throw new Error("'dataFormat' is neither mp3 or wav");
    return new Sound(sound.name, flags, sound.rate, sound.sampleCount, sound.dataFormat, sound.assetId, sound.md5ext);
  }

  outputJson(): Json {
    return {
      name: this.name,
      dataFormat: this.data_format,
      assetId: this.asset_id,
      md5ext: this.path,
      rate: this.rate,
      sampleCount: this.sampleCount
    };
  }
}

/**
 * In JSON a variable is a pair under its id, such as `"v1": ["score", 0]`, which becomes id "v1",
 * name "score" and value 0. `Target.outputJson` puts the id back as the key.
 */
export class Variable {
  constructor(
    readonly id: string,
    readonly name: string,
    readonly value: Json
  ) {}

  /**
   * The pair is unpacked in the parameter list, so an entry that is not iterable throws there,
   * before the name check. The value is taken with no check of its type.
   */
  static parseVariables(variables: Json): Variable[] {
    expectObject(variables, 'variables object is not an object');
    return Object.entries<Json>(variables).map(([id, [name, value]]) => {
      if (typeof name !== 'string') throw new Error('variable name isnt a string');
      return new Variable(id, name, value);
    });
  }

  outputJson(): Json {
    return [this.name, this.value];
  }
}

/**
 * Same layout as a variable, with the items in second place: `"l1": ["names", ["a", "b"]]`.
 */
export class List {
  constructor(
    readonly id: string,
    readonly name: string,
    readonly items: Json[]
  ) {}

  /**
   * The items are passed on unchecked and uncopied, so the list shares its array with the parsed
   * JSON.
   */
  static parseLists(lists: Json): List[] {
    expectObject(lists, 'lists object is not an object');
    return Object.entries<Json>(lists).map(([id, [name, items]]) => {
      if (typeof name !== 'string') throw new Error('list name isnt a string');
      return new List(id, name, items);
    });
  }

  outputJson(): Json {
    return [this.name, this.items];
  }
}

/**
 * Blocks refer to each other by id through `next`, `parent` and the inputs. These links are plain
 * strings, and nothing here checks that the target exists.
 */
export class Block {
  constructor(
    readonly id: string,
    readonly opcode: string,
    readonly next: string | null,
    readonly parent: string | null,
    readonly inputs: Input[],
    readonly fields: Field[],
    readonly shadow: boolean,
    readonly top_level: boolean,
    readonly x?: number,
    readonly y?: number
  ) {}

  /**
   * The key is both the map key and the block's `id`; the two must agree, because output uses the
   * map key.
   */
  static parseBlocks(blocks: Json): Map<string, Block> {
    expectObject(blocks, 'blocks object is not an object');
    return new Map(Object.entries(blocks).map(([id, block]) => [id, Block.parseJson(block, id)]));
  }

  /**
   * Missing links are accepted and stored as null, which `getFlags` relies on when it compares
   * with null only.
   */
  static parseJson(block: Json, id: string): Block {
    expectObject(block, 'block is not an object');
    expectJsonType('opcode', block.opcode, 'string');
    for (const key of ['next', 'parent']) expectJsonType(key, block[key], 'string', 'null');
    expectJsonType('inputs', block.inputs, 'object');
    const inputs = Input.parseInputs(block.inputs);
    expectJsonType('fields', block.fields, 'object');
    const fields = Field.parseFields(block.fields);
    for (const key of ['shadow', 'topLevel']) expectJsonType(key, block[key], 'boolean');
    // Position is optional, but `x` brings `y` with it: once `x` is present, both must be numbers.
    if (isPresent(block.x)) for (const key of ['x', 'y']) expectJsonType(key, block[key], 'number');
    return new Block(
      id,
      block.opcode,
      block.next ?? null,
      block.parent ?? null,
      inputs,
      fields,
      block.shadow,
      block.topLevel,
      block.x,
      block.y
    );
  }

  /**
   * The order must match the names in `BlockFlags`. A top-level block with a successor and no
   * parent gives true, false, true, false.
   */
  getFlags(): BlockFlags {
    return new BlockFlags([this.next !== null, this.parent !== null, this.top_level, this.shadow]);
  }

  /**
   * The position is written for top-level blocks only, even if another block carries one.
   */
  outputJson(): Json {
    return {
      opcode: this.opcode,
      next: this.next,
      parent: this.parent,
      inputs: Object.fromEntries(this.inputs.map(input => [input.id, input.outputJson()])),
      fields: Object.fromEntries(this.fields.map(field => [field.name, field.outputJson()])),
      shadow: this.shadow,
      topLevel: this.top_level,
      ...(this.top_level && {x: this.x, y: this.y})
    };
  }
}

/**
 * `literal` holds its value inline, the others hold references. The type is chosen from the
 * relation number, and for 1 also from whether the second element is an array.
 */
export type InputData =
  | {type: 'literal'; kind?: string; val: Json}
  | {type: 'pocket'; block_id: Json}
  | {type: 'block'; block_id: Json}
  | {type: 'shadow'; block_id: Json; shadow_id: Json};

export class Input {
  constructor(
    readonly id: string,
    readonly data: InputData
  ) {}

  static parseInputs(inputs: Json): Input[] {
    expectObject(inputs, 'inputs is not an object');
    return Object.entries(inputs).map(([id, input]) => Input.parseJson(input, id));
  }

  /**
   * Examples: `[1, [4, "10"]]` becomes a literal of kind "number" with value "10", `[1, "a"]` a
   * pocket, `[2, "a"]` a block and `[3, "a", "b"]` a block "a" with shadow "b". Other relations
   * throw.
   */
  static parseJson(input: Json, id: string): Input {
    if (!Array.isArray(input)) throw new Error('input is not an array');
    const [relation, block, shadow] = input;
    if (typeof relation !== 'number') throw new Error('input type isnt a number');
    switch (relation) {
      case 1:
        // Relation 1 covers two cases: an array is an inline literal, anything else is kept as a
        // reference.
        if (!Array.isArray(block)) return new Input(id, {type: 'pocket', block_id: block});
        return new Input(id, {type: 'literal', kind: literalKind(block[0]), val: block[1]});
      case 2:
        return new Input(id, {type: 'block', block_id: block});
      case 3:
        return new Input(id, {type: 'shadow', block_id: block, shadow_id: shadow});
      default:
        throw new Error('input type is not 1, 2 or 3');
    }
  }

  /**
   * At most one flag is set. All three clear means the type `block`, so that case needs no flag.
   */
  getFlags(): InputFlags {
    const {type} = this.data;
    return new InputFlags([type === 'literal', type === 'shadow', type === 'pocket']);
  }

  outputJson(): Json {
    const {data} = this;
    switch (data.type) {
      case 'literal':
        // Reverses the shift made by `literalKind`: "angle" has index 4 and is written as 8. An
        // undefined kind falls back to index 6 and is written as 10.
        return [1, [convert_literal_type_to_num(data.kind) + FIRST_PRIMITIVE_CODE, data.val]];
      case 'pocket':
        return [1, data.block_id];
      case 'block':
        return [2, data.block_id];
      case 'shadow':
        return [3, data.block_id, data.shadow_id];
    }
  }
}

/** Missing for the codes of broadcasts, variables and lists. */
function literalKind(primitiveCode: number): string | undefined {
  // Codes 4 to 10 map to indexes 0 to 6. The range test is needed because the conversion would
  // turn an index outside the table into "string".
  const code = primitiveCode - FIRST_PRIMITIVE_CODE;
  return code >= 0 && code <= 6 ? convert_num_to_literal_type(code) : undefined;
}

export class Field {
  constructor(
    readonly name: string,
    readonly value: Json,
    readonly optional_id?: string | null
  ) {}

  static parseFields(fields: Json): Field[] {
    expectObject(fields, 'fields is not an object');
    return Object.entries<Json>(fields).map(([name, pair]) => Field.parseJson(name, pair));
  }

  /**
   * A one-element pair is fine, since a missing id counts as null.
   */
  static parseJson(name: string, [value, id]: Json): Field {
    expectJsonType('optional id', id, 'string', 'null');
    return new Field(name, value, id);
  }

  /**
   * Always writes two elements, so `["x"]` comes back as `["x", null]`.
   */
  outputJson(): Json {
    return [this.value, this.optional_id ?? null];
  }
}

export class Comment {
  constructor(
    readonly id: string,
    readonly block_id: string | null,
    readonly x: number,
    readonly y: number,
    readonly width: number,
    readonly height: number,
    readonly minimised: boolean,
    readonly text: string,
    readonly flags: CommentFlags
  ) {}

  static parseComments(comments: Json): Comment[] {
    expectObject(comments, 'comments object is not an object');
    return Object.entries(comments).map(([id, comment]) => Comment.parseJson(id, comment));
  }

  /**
   * The flags repeat two facts that the fields hold as well, the block link and the minimised
   * state. Both come from the same JSON object, so they agree after parsing.
   */
  static parseJson(id: string, comment: Json): Comment {
    expectObject(comment, 'comment not an object');
    expectJsonType('blockId', comment.blockId, 'string', 'null');
    for (const key of ['x', 'y', 'width', 'height']) expectJsonType(key, comment[key], 'number');
    expectJsonType('minimized', comment.minimized, 'boolean');
    expectJsonType('text', comment.text, 'string');
    return new Comment(
      id,
      comment.blockId ?? null,
      comment.x,
      comment.y,
      comment.width,
      comment.height,
      comment.minimized,
      comment.text,
      CommentFlags.parseJson(comment)
    );
  }

  outputJson(): Json {
    return {
      blockId: this.block_id ?? null,
      x: this.x,
      y: this.y,
      width: this.width,
      height: this.height,
      minimized: this.minimised,
      text: this.text
    };
  }
}

/**
 * The three slider fields are set only when `mode` is "slider".
 */
export interface MonitorProps {
  id: string;
  mode: string;
  opcode: string;
  paramName: string;
  spriteName: string | null;
  value: Json;
  x: number;
  y: number;
  visible: boolean;
  width: number;
  height: number;
  sliderMin?: number;
  sliderMax?: number;
  isDiscrete?: boolean;
}

// The constructor takes these over.
// oxlint-disable-next-line typescript/no-unsafe-declaration-merging
export interface Monitor extends Readonly<MonitorProps> {}
// oxlint-disable-next-line typescript/no-unsafe-declaration-merging
export class Monitor {
  constructor(
    props: MonitorProps,
    readonly flags: MonitorFlags
  ) {
    // As in `Target`, this copy creates the fields that the merged interface merely declares.
    Object.assign(this, props);
  }

  static parseMonitors(monitors: Json): Monitor[] {
    if (!Array.isArray(monitors)) throw new Error('monitors is not an array');
    return monitors.map(Monitor.parseJson);
  }

  static parseJson(this: void, monitor: Json): Monitor {
    expectObject(monitor, 'monitor is not an object');
    for (const key of ['id', 'mode', 'opcode']) expectJsonType(key, monitor[key], 'string');
    expectJsonType('params', monitor.params, 'object');
    expectJsonType('spriteName', monitor.spriteName, 'string', 'null');
    for (const key of ['x', 'y']) expectJsonType(key, monitor[key], 'number');
    expectJsonType('visible', monitor.visible, 'boolean');
    for (const key of ['width', 'height']) expectJsonType(key, monitor[key], 'number');
    const {id, mode, opcode, value, x, y, visible, width, height, spriteName = null} = monitor;
    // Just the first parameter value survives, turned into a string; its key is dropped and chosen
    // anew from the opcode on output. With empty `params` the monitor's id takes its place.
    const params = Object.values(monitor.params);
    const props: MonitorProps = {
      id,
      mode,
      opcode,
      paramName: params.length ? String(params[0]) : id,
      spriteName,
      value,
      x,
      y,
      visible,
      width,
      height
    };
    // Slider limits are checked and stored for this mode alone, so other monitors may lack them or
    // hold anything there.
    if (mode === 'slider') {
      for (const key of ['sliderMin', 'sliderMax']) expectJsonType(key, monitor[key], 'number');
      expectJsonType('isDiscrete', monitor.isDiscrete, 'boolean');
      Object.assign(props, {
        sliderMin: monitor.sliderMin,
        sliderMax: monitor.sliderMax,
        isDiscrete: monitor.isDiscrete
      });
    }
    return new Monitor(props, MonitorFlags.parseJson(monitor));
  }

  /**
   * For the opcode "data_variable" and the name "score", `params` becomes `{VARIABLE: "score"}`.
   * Slider fields are left out entirely in other modes.
   */
  outputJson(): Json {
    const {
      id,
      mode,
      opcode,
      paramName,
      spriteName,
      value,
      width,
      height,
      x,
      y,
      visible,
      sliderMin,
      sliderMax,
      isDiscrete
    } = this;
    return {
      id,
      mode,
      opcode,
      params: {[opcode === 'data_variable' ? 'VARIABLE' : 'LIST']: paramName},
      spriteName: spriteName ?? null,
      value,
      width,
      height,
      x,
      y,
      visible,
      ...(mode === 'slider' && {sliderMin, sliderMax, isDiscrete})
    };
  }
}
