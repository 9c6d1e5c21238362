/*
 * Converts a Scratch 1 file into the project object and archive that Scratch 2 would use. After
 * the header, the object store yields the stage, and a Conversion walks from there through
 * sprites, watchers, costumes and sounds, picking members by their fixed positions. Each picture
 * or sound is entered in a shared list under a running number, and the project refers to it by
 * that number. The media themselves are converted only when an archive entry is read, so a broken
 * costume or sound does not stop the conversion.
 */
import {ZipArchive, type Bytes, type ZipEntry} from '../../storage/zip-archive';
import {toPng, toWav, unpackSound} from './media';
import {
  ByteReader,
  Dictionary,
  isClassObject,
  readObjectStore,
  toForm,
  toPoint,
  type ClassObject
} from './object-store';
import {convertScripts} from './scripts';

/** Classes of Scratch 1 that a project is made of, and the places of their members. */
const [SPRITE, STAGE, IMAGE, SOUND, WATCHER, LIST_WATCHER] = [124, 125, 162, 164, 155, 175];
/**
 * The numbers in these tables are indexes into a ClassObject's fields. SCRIPTABLE is used for the
 * stage and for sprites alike, MORPH for watchers too.
 */
const MORPH = {bounds: 0, submorphs: 2, flags: 4};
const SCRIPTABLE = {name: 6, variables: 7, scripts: 8, media: 10, costume: 11};
const SPRITE_STATE = {scale: 13, rotation: 14, rotationStyle: 15, volume: 16, draggable: 18, lists: 20};
const STAGE_STATE = {sprites: 16, volume: 17, tempo: 18, lists: 20};
const IMAGE_CENTRE = 2;
const LIST = {name: 8, items: 9, target: 10};
const WATCHER_STATE = {readout: 14, slider: 16, min: 20, max: 21, isLarge: 22};
/** In front of the parameter there may be the name of an operation that sets the value. */
const READOUT = {target: 10, command: 11, parameters: [12, 14]};
const [WIDTH, HEIGHT] = [480, 360];

export function isScratch1(bytes: Uint8Array): boolean {
  // A file shorter than 8 bytes gives a shorter string and so simply does not match.
  return String.fromCharCode(...bytes.subarray(0, 8)) === 'ScratchV';
}

/**
 * A Scratch 1 project as Scratch 2 would have saved it: its project object and an archive with its pictures and sounds.
 */
export function readScratch1(bytes: Uint8Array): {project: object; archive: ZipArchive} {
  // Starts behind the first 10 bytes. The next block carries its own length and is skipped unread,
  // which puts the reader exactly at the start of the object store.
  const reader = new ByteReader(bytes, 10);
  reader.take(reader.uint32());
  const stage = readObjectStore(reader);
  if (!isClassObject(stage) || stage.classId !== STAGE) throw new Error('The file has no stage.');
  return new Conversion(stage).run();
}

/**
 * Serves for one run: entries grows while the objects are read, and its length gives the next
 * file's number.
 */
class Conversion {
  private readonly entries: ZipEntry[] = [];

  constructor(private readonly stage: ClassObject) {}

  run(): {project: object; archive: ZipArchive} {
    const {stage} = this;
    const submorphs = list(stage.fields[MORPH.submorphs]);
    // References in the store were resolved to the very same objects, so indexOf can later find a
    // sprite here by identity.
    const inLibrary = list(stage.fields[STAGE_STATE.sprites]).filter(isSprite);
    // The front comes first there, and last in Scratch 2.
    const sprites = submorphs.filter(isSprite).reverse();
    const children = [
      ...sprites.map(sprite => this.readSprite(sprite, inLibrary.indexOf(sprite))),
      ...submorphs
        .filter(isClassObject)
        .flatMap(morph =>
          morph.classId === WATCHER
            ? this.readWatcher(morph)
            : morph.classId === LIST_WATCHER
              ? this.readListWatcher(morph)
              : []
        )
    ];
    // The children were read before the stage's own media, so the sprites' files have the lower
    // numbers. The archive comes last, when both have been entered.
    const project = {
      ...this.readScriptable(stage, STAGE_STATE.lists),
      penLayerMD5: null,
      penLayerID: -1,
      tempoBPM: number(stage.fields[STAGE_STATE.tempo], 60),
      videoAlpha: 0.5,
      children,
      info: {}
    };
    return {project, archive: new ZipArchive(this.entries)};
  }

  /**
   * An arrow function in a field, because convertScripts receives it as a bare function and it
   * still needs this. Null means neither the stage nor a sprite.
   */
  private nameOf = (object: unknown): string | null => {
    if (object === this.stage) return 'Stage';
    return isSprite(object) ? String(object.fields[SCRIPTABLE.name]) : null;
  };

  private readScriptable(object: ClassObject, listsAt: number): Record<string, unknown> {
    const {fields} = object;
    const media = list(fields[SCRIPTABLE.media]).filter(isClassObject);
    // Costumes are made from this list in the same order, so a position in it is also the
    // costume's index. A current costume that is not found gives -1, which becomes 0.
    const images = media.filter(({classId}) => classId === IMAGE);
    const {scripts, comments} = convertScripts(fields[SCRIPTABLE.scripts], this.nameOf);
    return {
      objName: this.nameOf(object),
      variables: entriesOf(fields[SCRIPTABLE.variables]).map(([name, value]) => ({
        name: String(name),
        value,
        isPersistent: false
      })),
      lists: entriesOf(fields[listsAt])
        .filter(([, value]) => isClassObject(value))
        .map(([name, value]) => ({
          listName: String(name),
          contents: list((value as ClassObject).fields[LIST.items]),
          isPersistent: false
        })),
      scripts,
      scriptComments: comments,
      costumes: images.map(image => this.readImage(image)),
      sounds: media.filter(({classId}) => classId === SOUND).map(sound => this.readSound(sound)),
      currentCostumeIndex: Math.max(0, images.indexOf(fields[SCRIPTABLE.costume] as ClassObject))
    };
  }

  private readSprite(sprite: ClassObject, indexInLibrary: number): object {
    const {fields} = sprite;
    const scriptable = this.readScriptable(sprite, SPRITE_STATE.lists);
    const costume = fields[SCRIPTABLE.costume];
    // Without a costume object toPoint receives false and answers 0, 0.
    const centre = toPoint(isClassObject(costume) && costume.fields[IMAGE_CENTRE]);
    // It is the box around the plain costume, however the sprite is scaled and turned.
    const {left, top} = toBox(fields[MORPH.bounds]);
    // From a corner origin with y downwards to a centre origin with y upwards. A box at left 200,
    // top 150 with its centre at 40, 30 gives 200 + 40 - 240 = 0 and 180 - 150 - 30 = 0. A
    // rotation of 0 is direction 90, and the lowest flag bit means hidden.
    return {
      ...scriptable,
      scratchX: left + centre.x - WIDTH / 2,
      scratchY: HEIGHT / 2 - top - centre.y,
      scale: toPoint(fields[SPRITE_STATE.scale]).x || 1,
      direction: number(fields[SPRITE_STATE.rotation], 0) + 90,
      rotationStyle: fields[SPRITE_STATE.rotationStyle],
      isDraggable: fields[SPRITE_STATE.draggable] === true,
      visible: (number(fields[MORPH.flags], 0) & 1) === 0,
      indexInLibrary: indexInLibrary < 0 ? undefined : indexInLibrary
    };
  }

  private readImage({fields}: ClassObject): object {
    const [name, plain, centre, , jpeg, composite] = fields;
    const {x, y} = toPoint(centre);
    // The composite picture wins over both others. The JPEG is used only if there is no composite,
    // and the plain form only if there is no JPEG either.
    const form = toForm(composite) ?? toForm(plain);
    const isJpeg = jpeg instanceof Uint8Array && jpeg.length > 0 && !toForm(composite);
    // The callback runs when the entry is read, so a missing picture throws there and not here.
    const id = this.addFile(isJpeg ? 'jpg' : 'png', async () => {
      if (isJpeg) return new Uint8Array(jpeg);
      if (!form) throw new Error('A costume has no picture.');
      return toPng(form);
    });
    return {
      costumeName: String(name),
      baseLayerID: id,
      baseLayerMD5: `${id}.${isJpeg ? 'jpg' : 'png'}`,
      bitmapResolution: 1,
      rotationCenterX: x,
      rotationCenterY: y
    };
  }

  private readSound({fields}: ClassObject): object {
    const [name, original, , , packedRate, packedBits, packed] = fields;
    const isPacked = packed instanceof Uint8Array;
    const [, , , samples, originalRate] = isClassObject(original) ? original.fields : [];
    // The rate must come from the same place as the data: packed sounds carry their own, others
    // have it beside the original samples.
    const rate = number(isPacked ? packedRate : originalRate, 22050);
    const id = this.addFile('wav', async () => {
      if (isPacked) return toWav(unpackSound(packed, number(packedBits, 4)), rate);
      if (!(samples instanceof Uint8Array)) throw new Error('A sound has no samples.');
      return toWav(samples, rate);
    });
    return {
      soundName: String(name),
      soundID: id,
      md5: `${id}.wav`,
      sampleCount: samples instanceof Uint8Array ? samples.length / 2 : 0,
      rate,
      format: ''
    };
  }

  /**
   * Pictures and sounds share one numbering, so names cannot clash: 0.png may be followed by
   * 1.wav. The size is entered as 0, as the content does not exist yet.
   */
  private addFile(extension: string, read: () => Promise<Bytes>): number {
    const id = this.entries.length;
    this.entries.push({name: `${id}.${extension}`, size: 0, compression: 'STORE', read});
    return id;
  }

  private readListWatcher({fields}: ClassObject): object {
    const {left, top, right, bottom} = toBox(fields[MORPH.bounds]);
    return {
      target: this.nameOf(fields[LIST.target]) ?? undefined,
      listName: String(fields[LIST.name]),
      x: left,
      y: top,
      width: right - left,
      height: bottom - top,
      visible: (number(fields[MORPH.flags], 0) & 1) === 0
    };
  }

  /**
   * Answers a list so that flatMap drops a watcher without a readout, a known target or a command.
   */
  private readWatcher({fields}: ClassObject): object[] {
    const readout = fields[WATCHER_STATE.readout];
    if (!isClassObject(readout)) return [];
    const target = this.nameOf(readout.fields[READOUT.target]);
    const cmd = readout.fields[READOUT.command];
    if (target === null || typeof cmd !== 'string') return [];
    const {left, top} = toBox(fields[MORPH.bounds]);
    // A slider decides the mode before the large readout is looked at: 3 with a slider, else 2 if
    // large, else 1.
    const hasSlider = isClassObject(fields[WATCHER_STATE.slider]);
    const param = readout.fields.slice(...READOUT.parameters).find(field => typeof field === 'string');
    return [
      {
        target,
        cmd,
        param,
        mode: hasSlider ? 3 : fields[WATCHER_STATE.isLarge] === true ? 2 : 1,
        sliderMin: number(fields[WATCHER_STATE.min], 0),
        sliderMax: number(fields[WATCHER_STATE.max], 100),
        isDiscrete: true,
        x: left,
        y: top,
        visible: (number(fields[MORPH.flags], 0) & 1) === 0
      }
    ];
  }
}

/**
 * Members that are not numbers become 0. If right or bottom is absent it takes the value of left
 * or top, so the box has no extent instead of a negative one.
 */
function toBox(bounds: unknown): {left: number; top: number; right: number; bottom: number} {
  const [left = 0, top = 0, right = left, bottom = top] = isClassObject(bounds)
    ? bounds.fields.map(value => number(value, 0))
    : [];
  return {left, top, right, bottom};
}

function isSprite(value: unknown): value is ClassObject {
  return isClassObject(value) && value.classId === SPRITE;
}

function list(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

function entriesOf(value: unknown): Array<[unknown, unknown]> {
  return value instanceof Dictionary ? value.entries : [];
}

/**
 * Strings, NaN and infinities take the fallback as well, so callers can calculate with the result.
 */
function number(value: unknown, fallback: number): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : fallback;
}
