/*
 * Turns a project into a tree of labelled elements, and that tree into a flat array of plain
 * values. The write methods push to the topmost group of a stack; closing a group wraps it in a
 * LabelElement and hands it to the group beneath, so the root holds everything in the end. Labels
 * and comments vanish on flattening, and position alone gives a value its meaning. A change in
 * what a method pushes, or in which order, therefore needs the same change in the matching method
 * of Reader.
 */
import {
  convert_json_type_to_num,
  convert_literal_type_to_num,
  convert_rot_style_to_num,
  convert_video_state_to_num
} from './codes';
import type {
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
  Variable
} from './elements';
import {isPresent, jsonTypeof, NonStageTargetFlags, type Flags} from './flags';

/** One value of the array, or a labelled group of them. The comments say what a value is, for people. */
export abstract class Element {
  constructor(readonly comment?: string) {}
  /**
   * The values of this element in the order of the array, without label or comment.
   */
  abstract flatten(): any[];
}

export class LabelElement extends Element {
  constructor(
    readonly label: string,
    readonly contents: Element[]
  ) {
    super();
  }

  flatten(): any[] {
    // The label takes no place in the array, so groups can be added or renamed for the text form
    // without changing the format.
    return this.contents.flatMap(element => element.flatten());
  }
}

class ValueElement<T> extends Element {
  constructor(
    readonly data: T,
    comment?: string
  ) {
    super(comment);
  }

  flatten(): any[] {
    return [this.data];
  }
}
/**
 * These subclasses add nothing, yet they are distinct classes at run time: formatElement uses
 * instanceof to choose between str, num and bool.
 */
export class StringElement extends ValueElement<string> {}
export class NumberElement extends ValueElement<number> {}
export class BooleanElement extends ValueElement<boolean> {}

export class FlagsElement extends Element {
  constructor(
    readonly data: boolean[],
    comment?: string
  ) {
    super(comment);
  }

  flatten(): any[] {
    // The first flag is bit 0, worth 1: [true, false, true] becomes 1 + 4 = 5, and no flags at all
    // give 0. Reader.readFlags looks at eight bits, so a ninth flag would be lost on reading.
    return [this.data.reduce((word, isSet, bit) => (isSet ? word + 2 ** bit : word), 0)];
  }
}

/**
 * These short makers accept any value and do not check it. An undefined value still takes its
 * place in the array, which keeps the later positions right.
 */
export const str = (value: any, comment?: string): Element => new StringElement(value, comment);
export const num = (value: any, comment?: string): Element => new NumberElement(value, comment);
export const bool = (value: any, comment?: string): Element => new BooleanElement(value, comment);
export const flags = (value: Flags, comment?: string): Element => new FlagsElement(value.flags, comment);

export type Layer = [label: string, elements: Element[]];

/** Writes a project in the array form. Collects labelled elements, which `getFlattened` turns into the array. */
export class Writer {
  /**
   * The stack of open groups, innermost last. The root has to stay: pop_layer needs a group
   * beneath to receive the one it closes.
   */
  element_layers: Layer[] = [['root', []]];

  push(...elements: Element[]): void {
    this.element_layers.at(-1)![1].push(...elements);
  }

  new_layer(label: string): void {
    this.element_layers.push([label, []]);
  }

  pop_layer(): Element[] {
    // The pop has to come first, so that push then reaches the parent and not the group being
    // closed.
    const [label, elements] = this.element_layers.pop()!;
    this.push(new LabelElement(label, elements));
    return elements;
  }

  getFlattened(): any[] {
    // Only the topmost group is flattened. That is the whole project only after every new_layer
    // has had its pop_layer.
    return this.element_layers.at(-1)![1].flatMap(element => element.flatten());
  }

  private layer(label: string, write: () => void): void {
    // Keeps opening and closing in pairs, so whatever write pushes, even through nested layers,
    // ends up under this label.
    this.new_layer(label);
    write();
    this.pop_layer();
  }

  private many<T>(label: string, countComment: string, items: readonly T[], write: (item: T) => void): void {
    this.layer(label, () => {
      // The count goes first because readMany needs it to know when to stop. An empty list still
      // writes its 0, without which the reader would take the next value for the count.
      this.push(num(items.length, countComment));
      items.forEach(write);
    });
  }

  writeProject(project: Project): void {
    // The four sections follow each other in the order in which readProject takes them.
    this.writeProjectMetadata(project.meta);
    this.writeTargets(project.targets);
    this.writeMonitors(project.monitors);
    this.writeExtensions(project.extensions);
  }

  writeProjectMetadata(meta: ProjectMeta): void {
    // No flag word here: all five texts take a place, whether or not they hold anything.
    this.layer('metadata', () =>
      this.push(
        str(meta.semver, 'semvar'),
        str(meta.vm, 'vm'),
        str(meta.agent, 'agent'),
        str(meta.platform_name, 'platform name'),
        str(meta.platform_url, 'platform url')
      )
    );
  }

  writeTargets(targets: readonly Target[]): void {
    this.many('targets', 'target count', targets, target => this.writeTarget(target));
  }

  writeTarget(target: Target): void {
    const {flags: bits} = target;
    this.layer('target', () => {
      this.push(flags(bits), str(target.name, 'name'));
      // The element is already built when the bit is tested, so the conversions below also run for
      // values that are then left out.
      const optional = (isStored: boolean, element: Element): void => {
        if (isStored) this.push(element);
      };
      // The class of the flags decides the layout here, while the reader goes by bit 0 of the word
      // just pushed. That bit must therefore be set for a stage and clear for a sprite.
      if (bits instanceof NonStageTargetFlags) {
        optional(bits.is('diffCurrentCostume'), num(target.current_costume, 'current costume'));
        optional(bits.is('diffRotationStyle'), num(convert_rot_style_to_num(target.rot_style), 'rotation style'));
        this.push(num(target.layer, 'layer'), num(target.x, 'x'), num(target.y, 'y'));
        optional(bits.is('diffSize'), num(target.size, 'size'));
        optional(bits.is('diffVolume'), num(target.volume));
        optional(bits.is('hasTTSLanguage'), str(target.tts_language));
      } else {
        // The stage has its own order, with volume ahead of the costume; sprites store it after
        // the size.
        optional(bits.is('diffVolume'), num(target.volume, 'volume'));
        optional(bits.is('diffCurrentCostume'), num(target.current_costume, 'current costume'));
        optional(bits.is('diffTempo'), num(target.tempo, 'tempo'));
        optional(bits.is('diffVideoTransparency'), num(target.video_transparency, 'video transparency'));
        optional(bits.is('diffVideoState'), num(convert_video_state_to_num(target.video_state), 'video state'));
        optional(bits.is('hasTTSLanguage'), str(target.tts_language, 'tts language'));
        // The reader expects a broadcast count for every stage, so a target without the map writes
        // 0. Sprites store no count at all.
        this.writeBroadcasts(target.broadcasts ?? new Map());
      }
      // From here on both kinds of target are alike, in the order of readParts.
      this.writeCostumes(target.costumes);
      this.writeSounds(target.sounds);
      this.writeBlocks(target.blocks);
      this.writeVariables(target.variables);
      this.writeLists(target.lists);
      this.writeComments(target.comments);
    });
  }

  writeBroadcasts(broadcasts: ReadonlyMap<string, string>): void {
    this.many('broadcasts', 'broadcast count', [...broadcasts], ([id, name]) => this.writeBroadcast(id, name));
  }

  writeBroadcast(id: string, name: string): void {
    this.layer('broadcast', () => this.push(str(id, 'id'), str(name, 'name')));
  }

  writeCostumes(costumes: readonly Costume[]): void {
    this.many('costumes', 'costume count', costumes, costume => this.writeCostume(costume));
  }

  writeCostume(costume: Costume): void {
    this.layer('costume', () => {
      this.push(
        flags(costume.flags),
        str(costume.name, 'name'),
        str(costume.asset_id, 'asset id'),
        num(costume.anchor_x, 'anchor x'),
        num(costume.anchor_y, 'anchor y')
      );
      // Without this flag the path is left out, and the reader puts it together from the asset id
      // and the format. The path must precede the resolution, as both are optional and are told
      // apart by order only.
      if (costume.flags.is('customMd5Ext')) this.push(str(costume.path, 'path / md5ext'));
      if (costume.flags.is('dataFormat')) this.push(num(costume.bitmap_res, 'bitmap resolution'));
    });
  }

  writeSounds(sounds: readonly Sound[]): void {
    this.many('sounds', 'sound count', sounds, sound => this.writeSound(sound));
  }

  writeSound(sound: Sound): void {
    this.layer('sound', () => {
      this.push(
        flags(sound.flags),
        str(sound.name, 'name'),
        str(sound.asset_id, 'asset id'),
        num(sound.rate, 'rate'),
        num(sound.sampleCount, 'sample count')
      );
      if (sound.flags.is('customMd5Ext')) this.push(str(sound.path, 'path / md5ext'));
    });
  }

  writeBlocks(blocks: ReadonlyMap<string, Block>): void {
    // The keys of the map are not stored. Reading files each block under its own id, so a key that
    // differs from the id does not survive.
    this.many('blocks', 'block count', [...blocks.values()], block => this.writeBlock(block));
  }

  writeBlock(block: Block): void {
    this.layer('block', () => {
      this.push(flags(block.getFlags()));
      this.writeId(block.id);
      this.writeOpcode(block.opcode);
      // The reader decides by the flags hasNext and hasParent, so getFlags must set them in
      // exactly the cases tested here. Only null counts as absent.
      if (block.next !== null) this.writeId(block.next, 'next');
      if (block.parent !== null) this.writeId(block.parent, 'parent');
      // Goes with the flag isToplevel in the same way: the two numbers are either both there or
      // both left out.
      if (block.top_level) this.push(num(block.x, 'x'), num(block.y, 'y'));
      this.writeInputs(block.inputs);
      this.writeFields(block.fields);
    });
  }

  writeId(id: any, comment = 'block id'): void {
    this.push(str(id, comment));
  }

  writeOpcode(opcode: string): void {
    this.push(str(opcode, 'block opcode'));
  }

  writeInputs(inputs: readonly Input[]): void {
    this.many('inputs', 'input count', inputs, input => this.writeInput(input));
  }

  writeInput(input: Input): void {
    const {data} = input;
    this.layer('input', () => {
      this.push(flags(input.getFlags()), str(input.id, 'input id'));
      if (data.type === 'literal') {
        this.push(num(convert_literal_type_to_num(data.kind), 'literal type'));
        this.writeLiteralValue(data.val);
        return;
      }
      // A pocket and a plain block store the same single id, and only the flag word tells them
      // apart. A shadow adds a second id.
      this.writeId(data.block_id);
      if (data.type === 'shadow') this.writeId(data.shadow_id, 'shadow id');
    });
  }

  /** The type, and the value when it is a text or a number. */
  writeLiteralValue(value: unknown): void {
    const type = jsonTypeof(value);
    // The text 'hi' takes two places, its type and itself. A boolean or null takes one, its type,
    // and so reads back as undefined.
    this.push(num(convert_json_type_to_num(type), 'type'));
    if (type === 'string') this.push(str(value, 'value'));
    if (type === 'number') this.push(num(value, 'value'));
  }

  writeFields(fields: readonly Field[]): void {
    this.many('fields', 'field count', fields, field => this.writeField(field));
  }

  writeField(field: Field): void {
    this.layer('field', () => {
      const hasId = isPresent(field.optional_id);
      // The boolean tells the reader whether an id stands between the name and the value.
      this.push(str(field.name, 'name'), bool(hasId, 'has optional id'));
      if (hasId) this.push(str(field.optional_id, 'optional id'));
      this.writeFieldValue(field.value);
    });
  }

  writeFieldValue(value: unknown): void {
    this.writeLiteralValue(value);
  }

  writeVariables(variables: readonly Variable[]): void {
    this.many('variables', 'variable count', variables, variable => this.writeVariable(variable));
  }

  writeVariable(variable: Variable): void {
    this.layer('variable', () => {
      this.push(str(variable.id, 'id'), str(variable.name, 'name'));
      this.writeVariableValue(variable.value);
    });
  }

  writeVariableValue(value: unknown): void {
    this.writeLiteralValue(value);
    // The type has been written by now; an array goes on with its length and its items, each with
    // a type of its own. ['a', 7] becomes type, 2, type, 'a', type, 7.
    if (!Array.isArray(value)) return;
    this.layer('array value', () => {
      this.push(num(value.length, 'length'));
      for (const item of value) this.writeVariableValue(item);
    });
  }

  writeLists(lists: readonly List[]): void {
    this.many('lists', 'list count', lists, list => this.writeList(list));
  }

  writeList(list: List): void {
    this.layer('list', () => {
      // The length sits outside the group of items, but flattening puts it directly before them,
      // just where readMany looks for a count.
      this.push(str(list.id, 'id'), str(list.name, 'name'), num(list.items.length, 'length'));
      this.layer('items', () => {
        for (const item of list.items) this.writeListValue(item);
      });
    });
  }

  writeListValue(value: unknown): void {
    // Unlike in a variable, an array inside a list keeps only its type, since the literal form
    // does not write items.
    this.layer('value', () => this.writeLiteralValue(value));
  }

  writeComments(comments: readonly Comment[]): void {
    this.many('comments', 'comments count', comments, comment => this.writeComment(comment));
  }

  writeComment(comment: Comment): void {
    this.layer('comment', () => {
      this.push(flags(comment.flags), str(comment.id, 'id'));
      // The id follows only if the flag says so. Whether the comment is minimised has no element
      // here and travels in the flag word.
      if (comment.flags.is('hasBlock')) this.writeId(comment.block_id);
      this.push(
        num(comment.x, 'x'),
        num(comment.y, 'y'),
        num(comment.width, 'width'),
        num(comment.height, 'height'),
        str(comment.text, 'text')
      );
    });
  }

  writeMonitors(monitors: readonly Monitor[]): void {
    this.many('monitors', 'monitor count', monitors, monitor => this.writeMonitor(monitor));
  }

  writeMonitor(monitor: Monitor): void {
    const {flags: bits} = monitor;
    this.layer('monitor', () => {
      this.push(
        flags(bits),
        str(monitor.id, 'id'),
        str(monitor.mode, 'mode'),
        str(monitor.opcode, 'opcode'),
        str(monitor.paramName, 'param name')
      );
      // The value may be a list, so this part varies in length. The reader gets to x only by
      // following the types and counts within it.
      this.writeVariableValue(monitor.value);
      this.push(
        num(monitor.x, 'x'),
        num(monitor.y, 'y'),
        bool(monitor.visible, 'visible'),
        num(monitor.width, 'width'),
        num(monitor.height, 'height')
      );
      if (bits.is('hasSpriteName')) this.push(str(monitor.spriteName, 'sprite name'));
      // The slider's three values close the monitor, so returning here leaves out nothing else.
      if (!bits.is('isSlider')) return;
      this.push(
        num(monitor.sliderMin, 'slider min'),
        num(monitor.sliderMax, 'slider max'),
        bool(monitor.isDiscrete, 'is discrete')
      );
    });
  }

  writeExtensions(extensions: readonly Extension[]): void {
    this.many('extensions', 'extensions count', extensions, extension => this.writeExtension(extension));
  }

  writeExtension({name, url}: Extension): void {
    this.layer('extension', () => {
      // The boolean always takes its place, and the url follows only when there is one.
      this.push(str(name, 'name'), bool(isPresent(url)));
      if (isPresent(url)) this.push(str(url, 'url'));
    });
  }
}
