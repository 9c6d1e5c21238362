/*
 * Recognises the words that open a declaration and turns what follows into a syntax record. A
 * table gives each word a test, which looks ahead to tell a declaration from a block or variable
 * of the same name, and a parser, which reads the declaration from directly behind the word. Both
 * work on the same cursor, so it has to be put back behind the word between the two. The parsers
 * read the fixed part first and leave trailing options to handlers that write into the record.
 */
import {plainComment} from './records';
import {parseFiniteNumber, parseNumberLiteral, parseStringLiteral, readJSONValue} from './literals';
import {parseOptions} from './options';
import {ParseError} from './parse-error';
import type {SourceParser} from './source-parser';
import type {AssetDecl, AssetRecord, CommentDecl, Declaration, Json, SpriteProps, VarDecl, WatchDecl} from './syntax';

interface DeclarationForm {
  /** The same word may be the name of a variable, or a block. The cursor stands behind it and may be moved. */
  isHere: (source: SourceParser) => boolean;
  /**
   * Gets the word as well, since one parser may serve several words and reads the differences from
   * it.
   */
  parse: (source: SourceParser, word: string) => Declaration;
}

/**
 * These are the options that parseSprite accepts. A new option must be added in both places, or a
 * declaration without a name that starts with it is not recognised. The list must also stand above
 * the table, which reads it while the module loads.
 */
const PROPERTY_WORDS =
  'at size direction visible hidden draggable rotation volume tempo layer costume video transparency tts'.split(' ');

/**
 * A sound needs no more than a quote behind it, so a missing 'file' is reported by parseAssetDecl.
 * For costume and backdrop the test itself asks for 'file', and without it the word is not taken
 * as a declaration.
 */
export const declarations: ReadonlyMap<string, DeclarationForm> = new Map<string, DeclarationForm>([
  ['use', {isHere: quoteFollows, parse: parseUse}],
  ['var', {isHere: assignmentFollows, parse: parseVar}],
  ['cloud', {isHere: assignmentFollows, parse: parseVar}],
  ['sprite', {isHere: quoteOrWord(PROPERTY_WORDS), parse: parseSprite}],
  ['stage', {isHere: quoteOrWord(PROPERTY_WORDS), parse: parseSprite}],
  ['watch', {isHere: source => ['var', 'list'].includes(source.peekWord()), parse: parseWatch}],
  ['comment', {isHere: quoteOrWord(['at', 'size', 'minimized', 'for']), parse: parseComment}],
  ['platform', {isHere: quoteFollows, parse: parsePlatform}],
  ['sound', {isHere: quoteFollows, parse: parseAssetDecl}],
  ['costume', {isHere: fileFollows, parse: parseAssetDecl}],
  ['backdrop', {isHere: fileFollows, parse: parseAssetDecl}]
]);

/**
 * Moves the cursor past white space even when the answer is no. Callers such as parseSprite go on
 * from there.
 */
function quoteFollows(source: SourceParser): boolean {
  source.skipWS();
  return source.peek() === '"';
}

function quoteOrWord(words: readonly string[]): (source: SourceParser) => boolean {
  return source => quoteFollows(source) || words.includes(source.peekWord());
}

/**
 * Consumes the name and the sign. parseVar reads both again, which is why the cursor must be reset
 * in between.
 */
function assignmentFollows(source: SourceParser): boolean {
  return readsName(source) && source.tryAssign();
}

function fileFollows(source: SourceParser): boolean {
  return quoteFollows(source) && readsName(source) && source.tryWord('file');
}

function readsName(source: SourceParser): boolean {
  try {
    return source.parseNameToken() !== null;
  } catch (error) {
    // A name that cannot be parsed means that this is no declaration. Other errors are passed on,
    // so that a failure of the program is not mistaken for a plain no.
    if (error instanceof ParseError) return false;
    throw error;
  }
}

function parseUse(source: SourceParser): Declaration {
  const id = parseStringLiteral(source);
  return {type: 'useDecl', id, url: tryFrom(source)};
}

function parsePlatform(source: SourceParser): Declaration {
  const name = parseStringLiteral(source);
  return {type: 'platformDecl', name, url: tryFrom(source)};
}

function tryFrom(source: SourceParser): string | null {
  return source.tryWord('from') ? parseStringLiteral(source) : null;
}

function parseVar(source: SourceParser, word: string): VarDecl {
  const name = source.parseNameToken() ?? source.failExpecting(`a name after '${word}'`);
  source.expectChar('=', `in '${word} <name> = ...'`);
  source.skipWS();
  // The bracket decides the kind: `var a = [1, 2]` makes a list, while `var a = json([1, 2])`
  // makes a variable that holds an array. It has to be looked at before the value is read, as
  // reading moves the cursor.
  const isList = source.peek() === '[';
  if (isList && word === 'cloud') {
    source.fail('cloud lists do not exist in Scratch - only cloud variables', 'use: cloud name = 0;');
  }
  const value = parseInitialValue(source);
  const id = source.tryWord('id') ? parseStringLiteral(source) : null;
  return {type: 'varDecl', name, value, isList, cloud: word === 'cloud', id};
}

/**
 * Expects the cursor on the first character of the value, because peek is asked at once; parseVar
 * skips the white space before. What fits none of the other forms is read as a number, so that
 * parser reports a value that makes no sense.
 */
function parseInitialValue(source: SourceParser): Json {
  if (source.peek() === '[') return readJSONValue(source);
  if (source.peek() === '"') return parseStringLiteral(source);
  if (source.tryWord('true')) return true;
  if (source.tryWord('false')) return false;
  if (!source.tryWord('json')) return parseNumberLiteral(source).value;
  source.expectChar('(');
  source.skipWS();
  // Numbers and texts have their own form without the wrapper, so just an object or an array is
  // accepted inside of it.
  if (source.peek() !== '[' && source.peek() !== '{') source.failExpecting("'{' or '['");
  const value = readJSONValue(source);
  source.expectChar(')');
  return value;
}

function parseSprite(source: SourceParser, word: string): Declaration {
  // The word itself, 'sprite' or 'stage', becomes the kind. Properties that the source does not
  // mention stay absent instead of getting a default here.
  const props: SpriteProps = {kind: word as SpriteProps['kind']};
  if (quoteFollows(source)) props.name = parseStringLiteral(source);
  // Makes the handler for an option that takes one number. The number is read when the handler
  // runs, not when the table of options is built.
  const number =
    (key: 'size' | 'direction' | 'volume' | 'tempo' | 'layer' | 'transparency' | 'currentCostume') => () => {
      props[key] = source.parseNumber();
    };
  parseOptions(source, {
    at: () => Object.assign(props, source.parseNumberPair()),
    size: number('size'),
    direction: number('direction'),
    volume: number('volume'),
    tempo: number('tempo'),
    layer: number('layer'),
    transparency: number('transparency'),
    costume: number('currentCostume'),
    video: () => (props.videoState = source.parseNameToken() ?? source.failExpecting("a name after 'video'")),
    tts: () => (props.tts = parseStringLiteral(source)),
    visible: () => (props.visible = true),
    hidden: () => (props.visible = false),
    draggable: () => (props.draggable = true),
    rotation: () => (props.rotationStyle = parseStringLiteral(source))
  });
  return {type: 'spriteDecl', props};
}

function parseWatch(source: SourceParser): WatchDecl {
  // The test in the table has already made sure that 'var' or 'list' stands here, so what is not
  // 'list' is a variable.
  const isList = source.expectIdentifier() === 'list';
  const watch: WatchDecl = {
    type: 'watchDecl',
    isList,
    name: parseStringLiteral(source),
    mode: null,
    x: null,
    y: null,
    width: null,
    height: null,
    visible: true,
    sliderMin: null,
    sliderMax: null,
    isDiscrete: true,
    sprite: null,
    id: null
  };
  parseOptions(source, {
    at: () => Object.assign(watch, source.parseNumberPair()),
    size: () => Object.assign(watch, parseSize(source)),
    large: () => (watch.mode = 'large'),
    slider: () => (watch.mode = 'slider'),
    // The pair arrives as x and y but holds the limits: 0 and 100 become sliderMin 0 and sliderMax
    // 100. Assigning it whole, as 'at' does, would overwrite the position of the watch. The mode
    // is left alone, so a range by itself does not choose the slider.
    range: () => {
      const {x, y} = source.parseNumberPair();
      watch.sliderMin = x;
      watch.sliderMax = y;
    },
    continuous: () => (watch.isDiscrete = false),
    hidden: () => (watch.visible = false),
    visible: () => (watch.visible = true),
    sprite: () => (watch.sprite = parseStringLiteral(source)),
    id: () => (watch.id = parseStringLiteral(source))
  });
  return watch;
}

/** `100x50`: the second number stands directly behind the "x". */
function parseSize(source: SourceParser): {width: number; height: number} {
  const width = source.parseNumber();
  source.expectChar('x');
  return {width, height: parseFiniteNumber(source)};
}

function parseComment(source: SourceParser): CommentDecl {
  const comment = plainComment(quoteFollows(source) ? parseStringLiteral(source) : '', 'prev');
  parseOptions(source, {
    at: () => Object.assign(comment, source.parseNumberPair()),
    size: () => Object.assign(comment, parseSize(source)),
    minimized: () => (comment.minimized = true),
    for: () => (comment.forId = parseStringLiteral(source))
  });
  // The text may also stand behind the options. It is looked for there if none, or an empty one,
  // came before them.
  if (!comment.text && quoteFollows(source)) comment.text = parseStringLiteral(source);
  return comment;
}

function parseAssetDecl(source: SourceParser, word: string): AssetDecl {
  // Taken before the name is read, so that the record points to where the declaration starts and
  // not to where its options end.
  const line = source.lineAt(source.snapshot());
  const name = parseStringLiteral(source);
  if (!source.tryWord('file')) {
    source.fail(`a ${word} declaration needs 'file' after its name`, 'example: sound "pop" file "assets/pop.wav";');
  }
  const asset: AssetRecord = {name, file: parseStringLiteral(source), line};
  parseOptions(source, {
    // Copied by hand because the record calls these centerX and centerY, not x and y.
    center: () => {
      const {x, y} = source.parseNumberPair();
      asset.centerX = x;
      asset.centerY = y;
    },
    bitmap: () => (asset.bitmap = source.parseNumber()),
    rate: () => (asset.rate = source.parseNumber()),
    samples: () => (asset.samples = source.parseNumber()),
    format: () => (asset.format = parseStringLiteral(source)),
    current: () => (asset.current = true)
  });
  // A backdrop is stored as a costume, so the two words give the same kind of record.
  return {type: 'assetDecl', kind: word === 'sound' ? 'sound' : 'costume', value: asset};
}
