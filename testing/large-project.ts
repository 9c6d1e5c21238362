/*
 * Builds one very large project archive in memory, with scripts, lists, drawings, bitmaps and
 * sounds generated on the spot. `makeLargeProject` hands one seeded generator down to the helpers,
 * so the order in which parts are made decides their content: a draw that is added or moved
 * changes what comes after it. Costume and sound bytes are collected under the MD5 hash of their
 * content, and the project's JSON refers to them by that name. At the end the JSON and the
 * collected files go into one zip.
 */
import {createHash} from 'node:crypto';
import {crc32, deflateSync} from 'node:zlib';
import {seededRandom} from '../common/seeded-random';
import {writeZip, type FileToZip} from '../storage/zip-archive';

/** What a project of two years holds: 300 sprites, 41 200 blocks, 1505 costumes, 300 sounds and long lists. */
const SPRITES = 300;
/**
 * A total over the sprites: the main one takes `MAIN_BLOCKS` of it and the other 299 share the
 * remaining 38 700. The stage has none.
 */
const BLOCKS = 41_200;
const COSTUMES_EACH = 5;
const BACKDROPS = 5;
/**
 * The length of one list; the stage holds two, so 400 000 items in all.
 */
const LIST_ITEMS = 200_000;

/** The sprite with the longest scripts, which call its own block again and again. */
export const MAIN_SPRITE = 'Main';
export const MAIN_BLOCKS = 2500;
/**
 * Has to fit into `MAIN_BLOCKS`: up to twelve calls hang under one event block, so 410 of them
 * fill 34 scripts and begin a 35th with the last two.
 */
export const CALLS = 410;

type Random = () => number;

/**
 * From 0 to `below - 1`, as long as `random` stays under 1.
 */
const whole = (random: Random, below: number): number => Math.floor(random() * below);
/** Drawings are seldom whole units wide. */
const side = (random: Random): number => 40 + whole(random, 100_000) / 1000;
/**
 * Small numbers need the padding: 255 is `ff` in hexadecimal and becomes `#0000ff`.
 */
const colour = (random: Random): string =>
  `#${whole(random, 2 ** 24)
    .toString(16)
    .padStart(6, '0')}`;

/** The same bytes every time. */
export function makeLargeProject(): Promise<Uint8Array<ArrayBuffer>> {
  const random = seededRandom(2);
  const files = new Map<string, Uint8Array>();
  // Equal bytes give the same hash, so they are stored once however many costumes or sounds name
  // them.
  const keep = (data: Uint8Array, dataFormat: string): {assetId: string; dataFormat: string; md5ext: string} => {
    const assetId = createHash('md5').update(data).digest('hex');
    files.set(`${assetId}.${dataFormat}`, data);
    return {assetId, dataFormat, md5ext: `${assetId}.${dataFormat}`};
  };
  // Runs on across backdrops and sprites. The five backdrops take 0 to 4, so only the third of
  // them is a bitmap, and the first sprite begins with one, as 5 % 3 is 2.
  let made = 0;
  /** Two drawings for each bitmap. */
  const costume = (name: string, width: number, height: number): object => {
    const isDrawing = made++ % 3 !== 2;
    // A bitmap has two pixels for each unit, and its centre is counted in pixels: at a width of
    // 100 the image is 200 pixels wide and its centre lies at 100. A drawing of that width has its
    // centre at 50.
    return {
      name,
      ...(isDrawing
        ? keep(new TextEncoder().encode(drawing(random, width, height)), 'svg')
        : keep(bitmap(random, Math.round(width * 2), Math.round(height * 2)), 'png')),
      bitmapResolution: isDrawing ? 1 : 2,
      rotationCenterX: isDrawing ? width / 2 : width,
      rotationCenterY: isDrawing ? height / 2 : height
    };
  };
  // Text and numbers alternate, beginning with text, so that neither kind of item is missing from
  // a list.
  const list = (): unknown[] =>
    Array.from({length: LIST_ITEMS}, (_, i) => (i % 2 ? whole(random, 1e6) : `item ${whole(random, 1e6)}`));
  const stage = {
    isStage: true,
    name: 'Stage',
    variables: {score: ['score', 0], speed: ['speed', 2]},
    lists: {map: ['map', list()], saved: ['saved', list()]},
    broadcasts: {next: 'next'},
    blocks: {},
    comments: {},
    currentCostume: 0,
    costumes: Array.from({length: BACKDROPS}, (_, i) => costume(`backdrop${i + 1}`, 480, 360)),
    sounds: [],
    volume: 100,
    layerOrder: 0
  };
  // Properties are evaluated from top to bottom, and many of them draw from `random`; swapping two
  // of them gives a different project.
  const sprites = Array.from({length: SPRITES}, (_, i) => {
    const isMain = i === 0;
    const others = BLOCKS - MAIN_BLOCKS;
    // The difference of two rounded running totals, so the shares add up to exactly 38 700 with
    // nothing lost to rounding: sprite 1 gets 129, sprite 2 gets 258 - 129 = 129, and some get
    // 130. For the main sprite the value is not used.
    const share = Math.floor((others * i) / (SPRITES - 1)) - Math.floor((others * (i - 1)) / (SPRITES - 1));
    return {
      isStage: false,
      name: isMain ? MAIN_SPRITE : `Sprite${i}`,
      variables: {[`own${i}`]: ['own', 0]},
      lists: {},
      broadcasts: {},
      blocks: new Scripts(random).write(isMain ? MAIN_BLOCKS : share, isMain ? CALLS : 0),
      comments: {},
      currentCostume: 0,
      costumes: Array.from({length: COSTUMES_EACH}, (_, n) => costume(`costume${n + 1}`, side(random), side(random))),
      sounds: [{name: 'sound1', ...keep(sound(random), 'wav'), format: '', rate: 22_050, sampleCount: SAMPLES}],
      volume: 100,
      layerOrder: i + 1,
      visible: true,
      x: whole(random, 440) - 220,
      y: whole(random, 320) - 160,
      size: 60,
      direction: whole(random, 360) - 179,
      draggable: false,
      rotationStyle: 'all around'
    };
  });
  const project = {targets: [stage, ...sprites], monitors: [], extensions: [], meta: {semver: '3.0.0'}};
  return writeZip([
    {name: 'project.json', data: new TextEncoder().encode(JSON.stringify(project)), compression: 'DEFLATE'},
    ...[...files].map(([name, data]): FileToZip => ({name, data, compression: 'DEFLATE'}))
  ]);
}

/** Scripts of one sprite, block by block. */
class Scripts {
  /**
   * Keyed by an id that is unique within this sprite only; each sprite has its own instance and
   * starts again at `b0`.
   */
  private readonly blocks: Record<string, any> = {};
  private count = 0;

  constructor(private readonly random: Random) {}

  /** So many blocks, and so many of them calls of the sprite's own block. */
  write(blocks: number, calls: number): Record<string, object> {
    // The fixed scripts come first and are not checked against `blocks`: six blocks here and four
    // more in `define`. The total is met exactly only if `blocks` is at least 6, or 10 with calls.
    this.run();
    if (calls) this.define();
    // The calls are used up first, then the other kinds follow. The event block counts too, which
    // is why the inner loop checks the total again before it adds anything.
    for (let called = 0; this.count < blocks;) {
      const top = this.top('event_whenbroadcastreceived', {}, {BROADCAST_OPTION: ['next', 'next']});
      for (let last = top, n = 0; n < 12 && this.count < blocks; n++) {
        const rest = blocks - this.count;
        if (called < calls) {
          called++;
          last = this.add(last, 'procedures_call', {power: [1, [10, String(n)]]}, {}, CALL);
        } else if (n % 3 === 0 && rest >= 4) {
          last = this.choice(last);
        } else {
          last = this.add(last, 'data_changevariableby', {VALUE: [1, [4, String(n)]]}, {VARIABLE: ['score', 'score']});
        }
      }
    }
    return this.blocks;
  }

  /** Moves from the green flag on, and shows all costumes in turn. */
  private run(): void {
    const flag = this.top('event_whenflagclicked');
    const loop = this.add(flag, 'control_forever');
    const move = this.inside(loop, 'SUBSTACK', 'motion_movesteps', {STEPS: [3, [12, 'speed', 'speed'], [4, '2']]});
    const bounce = this.add(move, 'motion_ifonedgebounce');
    const next = this.add(bounce, 'looks_nextcostume');
    this.add(next, 'control_wait', {DURATION: [1, [5, String((2 + whole(this.random, 8)) / 10)]]});
  }

  private define(): void {
    const definition = this.top('procedures_definition');
    // The prototype and its argument are shadows inside the definition, while the block's body is
    // chained to the definition itself through `next`.
    const prototype = this.inside(definition, 'custom_block', 'procedures_prototype', {}, {}, PROTOTYPE, true);
    this.inside(prototype, 'power', 'argument_reporter_string_number', {}, {VALUE: ['power', null]}, undefined, true);
    this.add(definition, 'motion_turnright', {DEGREES: [1, [4, '15']]});
  }

  private choice(last: string): string {
    const choice = this.add(last, 'control_if');
    const condition = this.inside(choice, 'CONDITION', 'operator_gt', {OPERAND2: [1, [10, '50']]});
    // Set afterwards because this operand holds a variable instead of a block. It goes into the
    // copy of the inputs that `make` created.
    this.blocks[condition].inputs.OPERAND1 = [3, [12, 'score', 'score'], [10, '']];
    const then = this.inside(
      choice,
      'SUBSTACK',
      'looks_changeeffectby',
      {CHANGE: [1, [4, '25']]},
      {EFFECT: ['COLOR', null]}
    );
    this.add(then, 'motion_turnleft', {DEGREES: [1, [4, '15']]});
    // The `if` and not the last block within it, so that the caller's next block follows the whole
    // choice.
    return choice;
  }

  private top(opcode: string, inputs = {}, fields = {}): string {
    const id = this.make(null, opcode, inputs, fields);
    // Each stretch of 40 blocks moves one place on, with eight places side by side. At a count of
    // 400 the row is 10, which gives x = 2 * 450 = 900 and y = 1 * 900.
    const row = Math.floor(this.count / 40);
    return Object.assign(this.blocks[id], {topLevel: true, x: (row % 8) * 450, y: Math.floor(row / 8) * 900}) && id;
  }

  private add(last: string, opcode: string, inputs = {}, fields = {}, mutation?: object): string {
    const id = this.make(last, opcode, inputs, fields, mutation);
    // The link is kept in both directions: `make` has set the parent, and this sets the way
    // forward. `last` must be a block that nothing follows yet, or its old successor is cut off.
    this.blocks[last].next = id;
    return id;
  }

  private inside(
    parent: string,
    input: string,
    opcode: string,
    inputs = {},
    fields = {},
    mutation?: object,
    shadow = false
  ): string {
    const id = this.make(parent, opcode, inputs, fields, mutation);
    this.blocks[id].shadow = shadow;
    // Replaces whatever the parent had in this input. The leading number has to agree with the
    // `shadow` flag set above.
    this.blocks[parent].inputs[input] = [shadow ? 1 : 2, id];
    return id;
  }

  private make(parent: string | null, opcode: string, inputs: object, fields: object, mutation?: object): string {
    // The counter gives the id and is also the number of blocks made so far, which `write` relies
    // on to stop.
    const id = `b${this.count++}`;
    this.blocks[id] = {
      opcode,
      next: null,
      parent,
      inputs: {...inputs},
      fields,
      shadow: false,
      topLevel: false,
      ...(mutation && {mutation})
    };
    return id;
  }
}

/**
 * The argument id in here must equal the input name `power` that `write` and `define` use, since
 * it ties the value of a call to the argument. The lists are JSON within strings.
 */
const CALL = {
  tagName: 'mutation',
  children: [],
  proccode: 'hit with %s',
  argumentids: '["power"]',
  warp: 'false'
};
const PROTOTYPE = {...CALL, argumentnames: '["power"]', argumentdefaults: '[""]'};

/** As paint editors write them: mostly plain shapes, some with gradients, a few with text. */
function drawing(random: Random, width: number, height: number): string {
  const point = (): string => `${(random() * width).toFixed(3)},${(random() * height).toFixed(3)}`;
  const curve = (): string => `c${point()} ${point()} ${point()}`;
  const shapes = Array.from(
    {length: 4 + whole(random, 40)},
    () =>
      `<path d="M${point()}${Array.from({length: 2 + whole(random, 8)}, curve).join('')}z" ` +
      `fill="${colour(random)}" stroke="${colour(random)}" stroke-width="${whole(random, 4)}"/>`
  );
  // One draw decides both extras: below 0.2 the first shape gets the gradient, above 0.95 there is
  // a text, so no drawing has both.
  const kind = random();
  const isShaded = kind < 0.2;
  if (isShaded) shapes[0] = shapes[0].replace(/fill="[^"]*"/, 'fill="url(#color-1)"');
  if (kind > 0.95) shapes.push(`<text transform="translate(4,20)" font-size="20" font-family="Sans Serif">Go!</text>`);
  // Made even when it is not used, so its two colours are drawn for every costume.
  const shade =
    `<defs><linearGradient x1="0" y1="0" x2="${width}" y2="0" gradientUnits="userSpaceOnUse" id="color-1">` +
    `<stop offset="0" stop-color="${colour(random)}"/><stop offset="1" stop-color="${colour(random)}"/>` +
    '</linearGradient></defs>';
  return (
    '<svg version="1.1" xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" ' +
    `width="${width}" height="${height}" viewBox="0,0,${width},${height}">${isShaded ? shade : ''}` +
    '<g data-paper-data="{&quot;isPaintingLayer&quot;:true}" fill-rule="nonzero" stroke-linecap="round" ' +
    `stroke-linejoin="round" stroke-miterlimit="10" style="mix-blend-mode: normal">${shapes.join('')}</g></svg>` +
    `<!--rotationCenter:${width / 2}:${height / 2}-->`
  );
}

/** A disc with grain, see-through around it. */
function bitmap(random: Random, width: number, height: number): Uint8Array {
  const [red, green] = [whole(random, 256), whole(random, 256)];
  // One filter byte and four bytes a pixel for each row, 801 bytes at a width of 200. The zeros
  // from `alloc` are what makes the skipped pixels transparent.
  const rows = Buffer.alloc(height * (1 + width * 4));
  for (let y = 0, at = 0; y < height; y++) {
    at++; // The row's filter: none.
    for (let x = 0; x < width; x++, at += 4) {
      // Outside the disc. `continue` still runs the loop's `at += 4`, so the position stays in
      // step with the pixel.
      if (Math.hypot(x / width - 0.5, y / height - 0.5) > 0.5) continue;
      rows[at] = red;
      rows[at + 1] = green;
      rows[at + 2] = whole(random, 256);
      rows[at + 3] = 255;
    }
  }
  const header = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 6, 0, 0, 0]);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // The length counts the data alone, but the checksum covers the type as well. The 13 bytes of
  // the header thus make a chunk of 25 bytes.
  const chunk = (type: string, data: Buffer): Buffer => {
    const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
    const ends = Buffer.alloc(8);
    ends.writeUInt32BE(data.length, 0);
    ends.writeUInt32BE(crc32(body), 4);
    return Buffer.concat([ends.subarray(0, 4), body, ends.subarray(4)]);
  };
  // As latin1 the first character is one byte; UTF-8 would turn it into two and spoil the
  // signature.
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows, {level: 1})),
    chunk('IEND', Buffer.alloc(0))
  ]);
}

/**
 * About three seconds at 22 050 samples a second.
 */
const SAMPLES = 66_400;

/** Noise that fades out, as 16-bit WAV. */
function sound(random: Random): Uint8Array {
  const file = Buffer.alloc(44 + SAMPLES * 2);
  file.write('RIFF', 0);
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20); // Plain samples,
  file.writeUInt16LE(1, 22); // one channel.
  file.writeUInt32LE(22_050, 24);
  file.writeUInt32LE(44_100, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write('data', 36);
  file.writeUInt32LE(SAMPLES * 2, 40);
  for (let i = 0; i < SAMPLES; i++) {
    // The noise starts within 15 000 on either side of zero and shrinks towards it, which keeps it
    // in the 16-bit range; `writeInt16LE` throws beyond that.
    file.writeInt16LE(Math.round((random() - 0.5) * 30_000 * (1 - i / SAMPLES)), 44 + i * 2);
  }
  return file;
}
