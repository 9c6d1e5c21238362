/*
 * Walks a flat array from front to back with one cursor and builds the project's objects on the
 * way. A read takes the value under the pointer and moves on, so the order of the calls is the
 * format itself and has to match the order in which Writer pushes. Optional values take no place
 * when they are absent: a flag word or a boolean read earlier says whether to take them.
 * JavaScript evaluates arguments and object members from left to right, so reordering those that
 * read changes what they receive.
 */
import {convert_num_to_literal_type, convert_num_to_rot_style, convert_num_to_video_state} from './codes';
import {
  Block,
  Comment,
  Costume,
  Extension,
  Field,
  Input,
  List,
  Monitor,
  Project,
  ProjectMeta,
  Sound,
  Target,
  Variable,
  type InputData,
  type MonitorProps,
  type TargetParts
} from './elements';
import {
  BlockFlags,
  CommentFlags,
  CostumeFlags,
  InputFlags,
  MonitorFlags,
  NonStageTargetFlags,
  SoundFlags,
  StageTargetFlags
} from './flags';

/**
 * Bounds the recursion of readVariableValue for lists nested in lists.
 */
const MAX_DEPTH = 100;
/**
 * These must equal the codes that convert_json_type_to_num gives the writer. They decide whether a
 * value follows, so a mismatch would shift every later read.
 */
const [NUMBER, STRING, ARRAY] = [2, 3, 4];

/**
 * Reads one project in the array form: every value means what its position says. Checks nothing; validation follows.
 */
export class Reader {
  /**
   * Index of the next value to take. Nothing sets it back to 0, so one instance serves for one
   * array.
   */
  pointer = 0;
  src: readonly any[] = [];

  readProject(src: readonly any[]): Project {
    this.src = src;
    const meta = this.readProjectMetadata();
    const targets = this.readTargets();
    // Kept in a variable because monitors stand before the extensions in the array, while the
    // constructor takes them after.
    const monitors = this.readMonitors();
    return new Project(meta, targets, this.readExtensions(), monitors);
  }

  /**
   * Past the end this gives undefined and still advances. The kinds of read differ only in name;
   * none converts or checks what it takes.
   */
  readStr(): any {
    return this.src[this.pointer++];
  }
  readNum(): any {
    return this.src[this.pointer++];
  }
  readBool(): any {
    return this.src[this.pointer++];
  }
  readId(): any {
    return this.readStr();
  }
  readOpcode(): any {
    return this.readStr();
  }

  readFlags(): boolean[] {
    // The bitwise or turns a missing value into 0, which clears every flag. The word 5 gives true
    // at bits 0 and 2 and false at the other six.
    const word = this.readNum() | 0;
    return Array.from({length: 8}, (_, bit) => (word & (1 << bit)) !== 0);
  }

  /** A count, then so many elements; never more than the array holds. */
  private readMany<T>(readOne: () => T): T[] {
    // A missing count gives an empty list, since a comparison with undefined is false. Each
    // element takes at least one value, so a count of 1000 with three values left ends with the
    // array, and the last element may be partly undefined.
    const count = this.readNum();
    const elements: T[] = [];
    while (elements.length < count && this.pointer < this.src.length) elements.push(readOne());
    return elements;
  }

  readProjectMetadata(): ProjectMeta {
    return new ProjectMeta(this.readStr(), this.readStr(), this.readStr(), this.readStr(), this.readStr());
  }

  readTargets(): Target[] {
    return this.readMany(() => this.readTarget());
  }

  readTarget(): Target {
    const word = this.readFlags();
    const name = this.readStr();
    // Bit 0 marks the stage. Word and name come first for both kinds of target; after them the
    // layouts differ.
    return word[0]
      ? this.readStage(name, new StageTargetFlags(word))
      : this.readSprite(name, new NonStageTargetFlags(word));
  }

  private readStage(name: string, stored: StageTargetFlags): Target {
    // A clear bit means that the value was left out and the default stands in for it. Volume comes
    // before the costume here, unlike in readSprite.
    const defaults = StageTargetFlags.read_defaults;
    const volume = stored.is('diffVolume') ? this.readNum() : defaults.volume;
    const currentCostume = stored.is('diffCurrentCostume') ? this.readNum() : defaults.currentCostume;
    const tempo = stored.is('diffTempo') ? this.readNum() : defaults.tempo;
    const videoTransparency = stored.is('diffVideoTransparency') ? this.readNum() : defaults.videoTransparency;
    // The default is a number as well, so it passes through the same conversion as a stored value.
    const videoState = convert_num_to_video_state(stored.is('diffVideoState') ? this.readNum() : defaults.videoState);
    const textToSpeechLanguage = stored.is('hasTTSLanguage') ? this.readStr() : null;
    const broadcasts = this.readBroadcasts();
    // Worked out afresh from the values. The stored bits only serve to find those values in the
    // array.
    const flags = StageTargetFlags.fromValues({
      volume,
      currentCostume,
      tempo,
      videoTransparency,
      videoState,
      textToSpeechLanguage
    });
    return new Target(
      {
        name,
        is_stage: true,
        current_costume: currentCostume,
        volume,
        tempo,
        video_transparency: videoTransparency,
        video_state: videoState,
        tts_language: textToSpeechLanguage
      },
      {...this.readParts(), broadcasts},
      flags
    );
  }

  private readSprite(name: string, flags: NonStageTargetFlags): Target {
    const defaults = NonStageTargetFlags.read_defaults;
    // The order of these members is the order in the array. The layer, x and y have no flag and
    // are read for every sprite.
    const props = {
      name,
      is_stage: false,
      current_costume: flags.is('diffCurrentCostume') ? this.readNum() : defaults.currentCostume,
      rot_style: convert_num_to_rot_style(flags.is('diffRotationStyle') ? this.readNum() : defaults.rotationStyle),
      layer: this.readNum(),
      x: this.readNum(),
      y: this.readNum(),
      size: flags.is('diffSize') ? this.readNum() : defaults.size,
      volume: flags.is('diffVolume') ? this.readNum() : defaults.volume,
      tts_language: flags.is('hasTTSLanguage') ? this.readStr() : null
    };
    return new Target(props, this.readParts(), flags);
  }

  private readParts(): TargetParts {
    return {
      costumes: this.readCostumes(),
      sounds: this.readSounds(),
      blocks: this.readBlocks(),
      variables: this.readVariables(),
      lists: this.readLists(),
      comments: this.readComments()
    };
  }

  readBroadcasts(): Map<string, string> {
    return new Map(this.readMany(() => [this.readId(), this.readStr()]));
  }

  readCostumes(): Costume[] {
    return this.readMany(() => this.readCostume());
  }

  readCostume(): Costume {
    // readFlags gives eight booleans, of which costumes use the first two.
    const flags = new CostumeFlags(this.readFlags().slice(0, 2));
    const isBitmap = flags.is('dataFormat');
    const format = isBitmap ? 'png' : 'svg';
    const [name, assetId, x, y] = [this.readStr(), this.readStr(), this.readNum(), this.readNum()];
    // Without the flag the path follows from the id: asset id ab12 with dataFormat set gives
    // ab12.png. A stored path stands before the bitmap resolution, which is read only for a png.
    const path = flags.is('customMd5Ext') ? this.readStr() : `${assetId}.${format}`;
    return new Costume(name, flags, format, assetId, path, x, y, isBitmap ? this.readNum() : undefined);
  }

  readSounds(): Sound[] {
    return this.readMany(() => this.readSound());
  }

  readSound(): Sound {
    // Laid out like a costume's flags, but here dataFormat chooses wav over mp3.
    const flags = new SoundFlags(this.readFlags().slice(0, 2));
    const format = flags.is('dataFormat') ? 'wav' : 'mp3';
    const [name, assetId, rate, sampleCount] = [this.readStr(), this.readStr(), this.readNum(), this.readNum()];
    return new Sound(
      name,
      flags,
      rate,
      sampleCount,
      format,
      assetId,
      flags.is('customMd5Ext') ? this.readStr() : `${assetId}.${format}`
    );
  }

  readBlocks(): Map<string, Block> {
    // The array holds no map keys, so each block's own id becomes its key. Of two blocks with the
    // same id, the later one stays.
    return new Map(this.readMany(() => this.readBlock()).map(block => [block.id, block]));
  }

  readBlock(): Block {
    const flags = new BlockFlags(this.readFlags());
    const [id, opcode] = [this.readId(), this.readOpcode()];
    const next = flags.is('hasNext') ? this.readId() : null;
    const parent = flags.is('hasParent') ? this.readId() : null;
    const isTopLevel = flags.is('isToplevel');
    // Only a top-level block stores a position. For others nothing is read, and x and y stay
    // undefined.
    const [x, y] = isTopLevel ? [this.readNum(), this.readNum()] : [];
    return new Block(
      id,
      opcode,
      next,
      parent,
      this.readInputs(),
      this.readFields(),
      flags.is('isShadow'),
      isTopLevel,
      x,
      y
    );
  }

  readInputs(): Input[] {
    return this.readMany(() => this.readInput());
  }

  readInput(): Input {
    const flags = new InputFlags(this.readFlags());
    const id = this.readStr();
    let data: InputData;
    // A literal stores two codes before its value: the kind of literal, read here, and then the
    // JSON type, which readLiteralValue takes.
    if (flags.is('isLiteral')) {
      data = {type: 'literal', kind: convert_num_to_literal_type(this.readNum()), val: this.readLiteralValue()};
    } else {
      const block_id = this.readId();
      // The pocket is tested first, so it wins if both bits are set, and no shadow id is taken
      // then.
      if (flags.is('isPocket')) data = {type: 'pocket', block_id};
      else if (flags.is('hasShadow')) data = {type: 'shadow', block_id, shadow_id: this.readId()};
      else data = {type: 'block', block_id};
    }
    return new Input(id, data);
  }

  /** A text or a number; other types have no value. */
  readLiteralValue(): any {
    const type = this.readNum();
    // Both kinds are read the same way. For any other type nothing more is taken, so the pointer
    // already stands at what comes next.
    return type === STRING || type === NUMBER ? this.readStr() : undefined;
  }

  readFields(): Field[] {
    return this.readMany(() => this.readField());
  }

  readField(): Field {
    const name = this.readStr();
    // Here a boolean among the values, not a flag word, says whether an id follows. The id is read
    // before the value, although the constructor takes it last.
    const id = this.readBool() ? this.readId() : null;
    return new Field(name, this.readFieldValue(), id);
  }

  readFieldValue(): any {
    return this.readLiteralValue();
  }

  readVariables(): Variable[] {
    return this.readMany(() => this.readVariable());
  }

  readVariable(): Variable {
    return new Variable(this.readId(), this.readStr(), this.readVariableValue());
  }

  /** As a literal's value, or a list of such values. */
  readVariableValue(depth = 0): any {
    const type = this.readNum();
    if (type === STRING || type === NUMBER) return this.readStr();
    // Each item carries its own type, and the count stands before them: 4, 2, 3, 'a', 2, 7 gives
    // the list ['a', 7].
    return type === ARRAY && depth < MAX_DEPTH ? this.readMany(() => this.readVariableValue(depth + 1)) : undefined;
  }

  readLists(): List[] {
    return this.readMany(() => this.readList());
  }

  readList(): List {
    return new List(
      this.readId(),
      this.readStr(),
      this.readMany(() => this.readListValue())
    );
  }

  readListValue(): any {
    return this.readLiteralValue();
  }

  readComments(): Comment[] {
    return this.readMany(() => this.readComment());
  }

  readComment(): Comment {
    // Whether a comment is minimised is known from this word alone; no separate value is stored
    // for it.
    const flags = new CommentFlags(this.readFlags().slice(0, 2));
    const id = this.readId();
    const blockId = flags.is('hasBlock') ? this.readId() : null;
    const [x, y, width, height] = [this.readNum(), this.readNum(), this.readNum(), this.readNum()];
    return new Comment(id, blockId, x, y, width, height, flags.is('minimised'), this.readStr(), flags);
  }

  readMonitors(): Monitor[] {
    return this.readMany(() => this.readMonitor());
  }

  readMonitor(): Monitor {
    const flags = new MonitorFlags(this.readFlags().slice(0, 2));
    const props: MonitorProps = {
      id: this.readId(),
      mode: this.readStr(),
      opcode: this.readOpcode(),
      paramName: this.readStr(),
      value: this.readVariableValue(),
      x: this.readNum(),
      y: this.readNum(),
      visible: this.readBool(),
      width: this.readNum(),
      height: this.readNum(),
      spriteName: flags.is('hasSpriteName') ? this.readStr() : null
    };
    // The slider's values stand last, after the optional sprite name, so they are added once the
    // object above has read everything else.
    if (flags.is('isSlider'))
      Object.assign(props, {sliderMin: this.readNum(), sliderMax: this.readNum(), isDiscrete: this.readBool()});
    return new Monitor(props, flags);
  }

  readExtensions(): Extension[] {
    return this.readMany(() => this.readExtension());
  }

  readExtension(): Extension {
    const name = this.readStr();
    return new Extension(name, this.readBool() ? this.readStr() : undefined);
  }
}

/** The project JSON of an array, as a Scratch 3 file has it. */
export function arrayFormToProject(array: readonly unknown[]): any {
  return new Reader().readProject(array).outputJson();
}
