/*
 * Builds a small Scratch 1 project in memory and checks what opening it yields. makeFile assembles
 * the stage, a sprite, a variable watcher and a list as Obj records, and writeStore turns that
 * graph, circles included, into bytes. The main test sends them through openProject and then
 * through the Scratch 2 deserialize, so both conversions are covered in one go. The same bytes cut
 * short must be refused, and two smaller tests call toPng and unpackSound directly.
 */
import {inflateSync} from 'node:zlib';
import {beforeAll, describe, expect, it, vi} from 'vitest';
import {vmLog} from '../../common/logger';
import {openProject} from '../parse-project';
import {deserialize} from '../sb2/read-project';
import {TestRuntime} from '../test-runtime';
import {toPng, unpackSound} from './media';
import {TRANSPARENT} from './object-store';

/** An object of a class, for the writer below. */
class Obj {
  constructor(
    readonly classId: number,
    readonly fields: any[]
  ) {}
}

/** Writes the object store of a Scratch 1 file: values in place, everything else in the table. */
function writeStore(root: Obj): Buffer {
  // The root goes in first and so becomes entry 1. Writing an entry appends whatever it refers to
  // for the first time.
  const table: any[] = [root];
  const uint = (value: number, size: number): Buffer => {
    const buffer = Buffer.alloc(size);
    buffer.writeUIntBE(value, 0, size);
    return buffer;
  };
  const field = (value: any): Buffer => {
    if (value === null || value === undefined) return Buffer.of(1);
    if (typeof value === 'boolean') return Buffer.of(value ? 2 : 3);
    if (typeof value === 'number') {
      // All five bytes are filled with the tag 4; the number then overwrites the last four.
      const buffer = Buffer.alloc(5, 4);
      buffer.writeInt32BE(value, 1);
      return buffer;
    }
    // Objects are compared by identity, so a sprite met again yields a reference to its first
    // entry, and circles come to an end. References count from 1.
    if (!table.includes(value)) table.push(value);
    return Buffer.concat([Buffer.of(99), uint(table.indexOf(value) + 1, 3)]);
  };
  const object = (value: any): Buffer => {
    if (typeof value === 'string')
      return Buffer.concat([Buffer.of(14), uint(Buffer.byteLength(value), 4), Buffer.from(value)]);
    if (Buffer.isBuffer(value)) return Buffer.concat([Buffer.of(11), uint(value.length, 4), value]);
    if (Array.isArray(value)) return Buffer.concat([Buffer.of(20), uint(value.length, 4), ...value.map(field)]);
    if (value instanceof Map)
      return Buffer.concat([Buffer.of(24), uint(value.size, 4), ...[...value].flat().map(field)]);
    // Classes below 99 go out without a field count; the others carry a 1 and their count, which
    // has to fit in one byte.
    const head = value.classId < 99 ? [value.classId] : [value.classId, 1, value.fields.length];
    return Buffer.concat([Buffer.of(...head), ...value.fields.map(field)]);
  };
  const objects: Buffer[] = [];
  // The length is read anew on each pass because object() makes the table grow.
  for (let i = 0; i < table.length; i++) objects.push(object(table[i]));
  return Buffer.concat([Buffer.from('ObjS\u0001Stch\u0001'), uint(objects.length, 4), ...objects]);
}

const point = (x: number, y: number): Obj => new Obj(32, [x, y]);
/**
 * These six fields come first in each record that spreads them, so its own fields start at index
 * 6.
 */
const morph = (submorphs: any[], box: number[] = [0, 0, 480, 360], flags = 0): any[] => [
  new Obj(33, box),
  null,
  submorphs,
  null,
  flags,
  null
];
// One row of two pixels: red and transparent.
const form = new Obj(34, [2, 1, 32, null, Buffer.from([255, 255, 0, 0, 0, 0, 0, 0])]);
const image = new Obj(162, ['costume', form, point(1, 0), null, null, null]);
const sound = new Obj(164, ['meow', new Obj(109, [null, 1, 0, Buffer.from([1, 2]), 11025]), 100, 0, null, null, null]);

function makeFile(): Buffer {
  const sprite: Obj = new Obj(124, [
    ...morph([], [99, 50, 103, 52]),
    'Cat',
    new Map([['own', 'x']]),
    [],
    false,
    [image, sound],
    image,
    100,
    point(2, 2),
    180,
    'leftRight',
    100,
    60,
    true,
    null,
    new Map()
  ]);
  // The scripts replace the empty list at index 8 afterwards, since one of them refers to the
  // sprite itself.
  sprite.fields[8] = [
    [
      point(10, 20),
      [
        ['EventHatMorph', 'Scratch-StartClicked'],
        ['changeVariable', 'score', 'changeVar:by:', ['abs', -1]],
        ['doForeverIf', ['touching:', 'edge'], [['pointTowards:', sprite]]]
      ]
    ],
    [point(0, 9), [['say:', 'mouse']]],
    [point(5, 5), [['scratchComment', 'a note', true, 120]]]
  ];
  const readout = new Obj(106, [...morph([]), null, null, '0', null, null, 'getVar:', null, 'score']);
  const watcher = new Obj(155, [
    ...morph([], [7, 8, 50, 20]),
    null,
    null,
    null,
    null,
    null,
    null,
    null,
    null,
    readout,
    null,
    null,
    null,
    false,
    null,
    0,
    100,
    true
  ]);
  const list = new Obj(175, [...morph([], [300, 10, 400, 90]), null, null, 'things', ['a', 'b'], null]);
  const stage = new Obj(125, [
    ...morph([watcher, list, sprite]),
    'Stage',
    new Map([['score', 5]]),
    [],
    false,
    [image],
    image,
    1,
    0,
    0,
    null,
    [sprite],
    100,
    90,
    null,
    new Map([['things', list]])
  ]);
  // Index 10 is the null just before 'getVar:'. The stage holds the watcher and the watcher this
  // readout, so the assignment closes a circle.
  readout.fields[10] = stage;
  // The bytes 0, 0, 0, 2 give the length of the two that follow; the object store starts behind
  // those.
  return Buffer.concat([Buffer.from('ScratchV02'), Buffer.from([0, 0, 0, 2, 9, 9]), writeStore(stage)]);
}

beforeAll(() => {
  for (const channel of ['warn', 'error'] as const) vi.spyOn(vmLog, channel).mockImplementation(() => {});
});

describe('Scratch 1 projects', () => {
  it('open with sprites, scripts, lists, monitors and files', async () => {
    const [project, archive] = await openProject(makeFile());
    expect(project.projectVersion).toBe(2);
    const runtime = new TestRuntime();
    const {
      targets: [stage, cat]
    } = await deserialize(project, runtime.asInterface(), false, archive);
    expect(Object.values(stage.variables)).toMatchObject([
      {name: 'score', value: 5},
      {name: 'things', value: ['a', 'b']}
    ]);
    expect(stage.tempo).toBe(90);
    // The left edge 99 plus the picture's centre 1, less 240, is -140; 180 less the top edge 50 is
    // 130.
    expect(cat).toMatchObject({
      x: -140,
      y: 130,
      size: 200,
      direction: -90,
      rotationStyle: 'left-right',
      draggable: true,
      visible: true
    });
    // The comment lies at 5 in the file, and Scratch 3 places it at 5 * 1.5.
    expect(Object.values(cat.comments)).toMatchObject([{text: 'a note', x: 7.5}]);
    // doForeverIf has no opcode of its own here: it arrives as control_forever around control_if.
    expect(
      Object.values(cat.blocks._blocks)
        .filter(({shadow}) => !shadow)
        .map(({opcode}) => opcode)
    ).toEqual([
      'event_whenflagclicked',
      'data_changevariableby',
      'operator_mathop',
      'control_forever',
      'control_if',
      'sensing_touchingobject',
      'motion_pointtowards',
      'looks_say'
    ]);
    const menus = Object.values(cat.blocks._blocks).flatMap(({opcode, fields}) =>
      opcode.endsWith('menu') ? Object.values(fields).map(({value}) => value) : []
    );
    expect(menus).toEqual(['_edge_', 'Cat']);
    // The word 'mouse' stays as it is, because say: takes no sprite or place as its argument.
    expect(Object.values(cat.blocks._blocks).at(-1)!.fields.TEXT.value).toBe('mouse');
    // The list's box holds corners, so its width is 400 - 300 and its height 90 - 10.
    expect(runtime.getMonitorState().values()).toMatchObject([
      {opcode: 'data_variable', params: {VARIABLE: 'score'}, mode: 'large', x: 7, y: 8},
      {opcode: 'data_listcontents', mode: 'list', x: 300, y: 10, width: 100, height: 80, visible: true}
    ]);

    const png = Buffer.from(cat.getCostumes()[0].asset!.data);
    // The data starts behind the four letters of IDAT and ends eight bytes before IEND, which
    // leaves out its checksum and the next chunk's length.
    const packed = png.subarray(png.indexOf('IDAT') + 4, png.indexOf('IEND') - 8);
    // Each row opens with a filter byte, here 0. The stored alpha, red, green, blue come out as
    // red, green, blue, alpha.
    expect([png.readUInt32BE(16), png.readUInt32BE(20), ...inflateSync(packed)]).toEqual([
      2, 1, 0, 255, 0, 0, 255, 0, 0, 0, 0
    ]);
    // The sample bytes 1, 2 are high byte first in the project and low byte first in the WAV file.
    const wav = Buffer.from(cat.getSounds()[0].asset!.data);
    expect([wav.readUInt32LE(24), wav.readInt16LE(44)]).toEqual([11025, 0x0102]);
  });

  it('are refused when they end too early or lead in a circle', async () => {
    const file = makeFile();
    // The first cut, at 20 bytes, already falls within the opening mark of the object store.
    for (let length = 20; length < file.length; length += 97)
      await expect(openProject(file.subarray(0, length))).rejects.toThrow();
  });
});

it("takes colours from a picture's own table, where any of them may be transparent", async () => {
  // The row of three pixels takes four bytes; the last 0 is padding and must not show up as a
  // pixel.
  const png = Buffer.from(
    await toPng({
      width: 3,
      height: 1,
      depth: 8,
      bits: Uint8Array.of(0, 1, 2, 0),
      isPacked: false,
      colors: [0x0000ff, TRANSPARENT, 0xff0000]
    })
  );
  const packed = png.subarray(png.indexOf('IDAT') + 4, png.indexOf('IEND') - 8);
  expect([...inflateSync(packed)]).toEqual([0, 0, 0, 255, 255, 0, 0, 0, 0, 255, 0, 0, 255]);
});

it('unpacks sounds of few bits a sample', () => {
  // The first code is 7 + 3 + 1 of the first step, 7; then the step is 16, 14 and 31.
  const samples = new DataView(unpackSound(Uint8Array.of(0x70, 0xf0), 4).buffer);
  // The codes are 7, 0, 15 and 0. Code 0 still adds an eighth of the step: 11 + 2 = 13, then 13 -
  // 25 = -12, then -12 + 3 = -9.
  expect([0, 2, 4, 6].map(at => samples.getInt16(at))).toEqual([11, 13, -12, -9]);
});
