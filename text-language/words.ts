/**
 * The words of the language and the blocks that they stand for. The parser reads these tables from the word to the block,
 * the writer from the block to the word, so that whatever is written reads back as the same block.
 */

/** What stands behind a word, in the order in which it is written. */
export type WordPart =
  /** A value for an input. */
  | {kind: 'value'; input: string}
  /** A value for an input that has a drop-down menu: a quoted text is a choice of that menu. */
  | {kind: 'menu'; input: string; menu: string}
  /** An expression for a Boolean slot. */
  | {kind: 'condition'; input: string}
  /** A message: a bare name is its name, not a variable. */
  | {kind: 'message'; input: string}
  /** The name of an effect: `ghost` is "GHOST", a quoted text stands as it is. */
  | {kind: 'effect'; field: string}
  /** A choice that is written as a quoted text. */
  | {kind: 'choice'; field: string}
  /** The name of a variable, bare or quoted. */
  | {kind: 'variable'; field: string}
  /** The list that a function works on. */
  | {kind: 'list'; field: 'LIST'}
  /** Statements in braces. */
  | {kind: 'branch'; input: string}
  /** Stands between two values. It may be left out, except where it tells two rows of one word apart. */
  | {kind: 'between'; text: ',' | 'for' | 'to' | 'by'}
  /** Not written, since the word itself says it. */
  | {kind: 'fixed'; field: string; value: string}
  | {kind: 'chosen'; input: string; menu: string; value: string};

export interface WordRow {
  /** As it is written. Statement words are read in their snake form, too. */
  word: string;
  opcode: string;
  parts: readonly WordPart[];
  /** Another word for the same block, or a shorter form: never written. */
  onlyRead?: true;
}

type ShortPart = string | WordPart;
type ShortRow = readonly [word: string, opcode: string, ...parts: ShortPart[]];

const BETWEEN = [',', 'for', 'to', 'by'];

/** Names of inputs stand for values, and the words between them for themselves. */
function fullPart(part: ShortPart): WordPart {
  if (typeof part !== 'string') return part;
  return BETWEEN.includes(part)
    ? {kind: 'between', text: part as ',' | 'for' | 'to' | 'by'}
    : {kind: 'value', input: part};
}
const fullRow = ([word, opcode, ...parts]: ShortRow): WordRow => ({word, opcode, parts: parts.map(fullPart)});
const onlyRead = (row: ShortRow): WordRow => ({...fullRow(row), onlyRead: true});

const menu = (input: string, opcode: string): WordPart => ({kind: 'menu', input, menu: opcode});
const chosen = (input: string, opcode: string, value: string): WordPart => ({
  kind: 'chosen',
  input,
  menu: opcode,
  value
});
const fixed = (field: string, value: string): WordPart => ({kind: 'fixed', field, value});
const condition: WordPart = {kind: 'condition', input: 'CONDITION'};
const body: WordPart = {kind: 'branch', input: 'SUBSTACK'};
const effect: WordPart = {kind: 'effect', field: 'EFFECT'};
const message: WordPart = {kind: 'message', input: 'BROADCAST_INPUT'};
const variable: WordPart = {kind: 'variable', field: 'VARIABLE'};
const list: WordPart = {kind: 'list', field: 'LIST'};
const choice = (field: string): WordPart => ({kind: 'choice', field});

/**
 * Words that begin a statement. Rows of one word differ behind the values that they share: `say "Hi"` and
 * `say "Hi" for 2`. A block is written by the first of its rows that fits.
 */
export const statementWords: readonly WordRow[] = [
  ...(
    [
      ['forever', 'control_forever', body],
      ['repeat', 'control_repeat', 'TIMES', body],
      ['until', 'control_repeat_until', condition, body],
      ['while', 'control_while', condition, body],
      ['switch', 'control_switch', 'VALUE', body],
      ['default', 'control_default', body],
      ['wait', 'control_wait', 'DURATION'],
      ['wait_until', 'control_wait_until', condition],
      ['break', 'control_break'],
      ['cloneMyself', 'control_create_clone_of', chosen('CLONE_OPTION', 'control_create_clone_of_menu', '_myself_')],
      ['clone', 'control_create_clone_of', menu('CLONE_OPTION', 'control_create_clone_of_menu')],
      ['deleteClone', 'control_delete_this_clone'],
      ['broadcast', 'event_broadcast', message],
      ['broadcastWait', 'event_broadcastandwait', message],

      ['move', 'motion_movesteps', 'STEPS'],
      ['turn', 'motion_turnright', 'DEGREES'],
      ['turnLeft', 'motion_turnleft', 'DEGREES'],
      ['gotoMouse', 'motion_goto', chosen('TO', 'motion_goto_menu', '_mouse_')],
      ['gotoRandom', 'motion_goto', chosen('TO', 'motion_goto_menu', '_random_')],
      ['goto', 'motion_goto', menu('TO', 'motion_goto_menu')],
      ['gotoXY', 'motion_gotoxy', 'X', ',', 'Y'],
      ['glideToMouse', 'motion_glideto', 'SECS', chosen('TO', 'motion_glideto_menu', '_mouse_')],
      ['glideToRandom', 'motion_glideto', 'SECS', chosen('TO', 'motion_glideto_menu', '_random_')],
      ['glideTo', 'motion_glideto', 'SECS', ',', menu('TO', 'motion_glideto_menu')],
      ['glideXY', 'motion_glidesecstoxy', 'SECS', ',', 'X', ',', 'Y'],
      ['point', 'motion_pointindirection', 'DIRECTION'],
      ['pointTowardsMouse', 'motion_pointtowards', chosen('TOWARDS', 'motion_pointtowards_menu', '_mouse_')],
      ['pointTowardsRandom', 'motion_pointtowards', chosen('TOWARDS', 'motion_pointtowards_menu', '_random_')],
      ['pointTowards', 'motion_pointtowards', menu('TOWARDS', 'motion_pointtowards_menu')],
      ['pointTowardsXY', 'motion_pointtowards_xy', 'X', ',', 'Y'],
      ['pointTowardsXYFrom', 'motion_pointtowards_xyfrom', 'X', ',', 'Y', ',', 'FROMX', ',', 'FROMY'],
      ['setX', 'motion_setx', 'X'],
      ['setY', 'motion_sety', 'Y'],
      ['changeX', 'motion_changexby', 'DX'],
      ['changeY', 'motion_changeyby', 'DY'],
      ['ifOnEdgeBounce', 'motion_ifonedgebounce'],
      ['setRotationStyle', 'motion_setrotationstyle', choice('STYLE')],

      ['say', 'looks_say', 'MESSAGE'],
      ['say', 'looks_sayforsecs', 'MESSAGE', 'for', 'SECS'],
      ['think', 'looks_think', 'MESSAGE'],
      ['think', 'looks_thinkforsecs', 'MESSAGE', 'for', 'SECS'],
      ['show', 'looks_show'],
      ['hide', 'looks_hide'],
      ['setSize', 'looks_setsizeto', 'SIZE'],
      ['changeSize', 'looks_changesizeby', 'CHANGE'],
      ['setEffect', 'looks_seteffectto', effect, 'to', 'VALUE'],
      ['changeEffect', 'looks_changeeffectby', effect, 'by', 'CHANGE'],
      ['clearEffects', 'looks_cleargraphiceffects'],
      ['costume', 'looks_switchcostumeto', menu('COSTUME', 'looks_costume')],
      ['nextCostume', 'looks_nextcostume'],
      ['backdrop', 'looks_switchbackdropto', menu('BACKDROP', 'looks_backdrops')],
      ['nextBackdrop', 'looks_nextbackdrop'],
      ['goFront', 'looks_gotofrontback', fixed('FRONT_BACK', 'front')],
      ['goBack', 'looks_gotofrontback', fixed('FRONT_BACK', 'back')],
      ['goForward', 'looks_goforwardbackwardlayers', 'NUM', fixed('FORWARD_BACKWARD', 'forward')],
      ['goBackward', 'looks_goforwardbackwardlayers', 'NUM', fixed('FORWARD_BACKWARD', 'backward')],

      ['playSound', 'sound_play', menu('SOUND_MENU', 'sound_sounds_menu')],
      ['playSoundUntilDone', 'sound_playuntildone', menu('SOUND_MENU', 'sound_sounds_menu')],
      ['stopAllSounds', 'sound_stopallsounds'],
      ['setSoundEffect', 'sound_seteffectto', effect, 'to', 'VALUE'],
      ['changeSoundEffect', 'sound_changeeffectby', effect, 'by', 'VALUE'],
      ['clearSoundEffects', 'sound_cleareffects'],
      ['setVolume', 'sound_setvolumeto', 'VOLUME'],
      ['changeVolume', 'sound_changevolumeby', 'VOLUME'],

      ['ask', 'sensing_askandwait', 'QUESTION'],
      ['resetTimer', 'sensing_resettimer'],
      ['setDragMode', 'sensing_setdragmode', choice('DRAG_MODE')],
      ['showVariable', 'data_showvariable', variable],
      ['hideVariable', 'data_hidevariable', variable],
      ['penUp', 'pen_penUp'],
      ['penDown', 'pen_penDown'],
      ['penClear', 'pen_clear'],
      ['stamp', 'pen_stamp']
    ] satisfies ShortRow[]
  ).map(fullRow),
  ...(
    [
      ['goto', 'motion_gotoxy', 'X', ',', 'Y'],
      ['glide', 'motion_glideto', 'SECS', 'to', menu('TO', 'motion_glideto_menu')],
      ['glide', 'motion_glidesecstoxy', 'SECS', 'to', 'X', ',', 'Y'],
      ['glideTo', 'motion_glidesecstoxy', 'SECS', ',', 'X', ',', 'Y']
    ] satisfies ShortRow[]
  ).map(onlyRead)
];

const mathWords = {
  ...Object.fromEntries(
    'abs floor ceiling sqrt sin cos tan asin acos atan ln log'.split(' ').map(name => [name, name])
  ),
  exp: 'e ^',
  exp10: '10 ^'
};

/** Words with their values in brackets: `touching("Cat")`, `append(items, 5)`. */
export const functionWords: readonly WordRow[] = [
  ...(
    [
      ['xPosition', 'motion_xposition'],
      ['yPosition', 'motion_yposition'],
      ['direction', 'motion_direction'],
      ['size', 'looks_size'],
      ['costumes', 'looks_costumes'],
      ['costumeNumber', 'looks_costumenumbername', fixed('NUMBER_NAME', 'number')],
      ['costumeName', 'looks_costumenumbername', fixed('NUMBER_NAME', 'name')],
      ['backdropNumber', 'looks_backdropnumbername', fixed('NUMBER_NAME', 'number')],
      ['backdropName', 'looks_backdropnumbername', fixed('NUMBER_NAME', 'name')],
      ['volume', 'sound_volume'],
      ['answer', 'sensing_answer'],
      ['timer', 'sensing_timer'],
      ['loudness', 'sensing_loudness'],
      ['mouseX', 'sensing_mousex'],
      ['mouseY', 'sensing_mousey'],
      ['mouseDown', 'sensing_mousedown'],
      ['username', 'sensing_username'],
      ['daysSince2000', 'sensing_dayssince2000'],
      ['currentYear', 'sensing_current', fixed('CURRENTMENU', 'YEAR')],
      ['currentMonth', 'sensing_current', fixed('CURRENTMENU', 'MONTH')],
      ['currentDate', 'sensing_current', fixed('CURRENTMENU', 'DATE')],
      ['currentDayOfWeek', 'sensing_current', fixed('CURRENTMENU', 'DAYOFWEEK')],
      ['currentHour', 'sensing_current', fixed('CURRENTMENU', 'HOUR')],
      ['currentMinute', 'sensing_current', fixed('CURRENTMENU', 'MINUTE')],
      ['currentSecond', 'sensing_current', fixed('CURRENTMENU', 'SECOND')],
      [
        'touchingMouse',
        'sensing_touchingobject',
        chosen('TOUCHINGOBJECTMENU', 'sensing_touchingobjectmenu', '_mouse_')
      ],
      ['touchingEdge', 'sensing_touchingobject', chosen('TOUCHINGOBJECTMENU', 'sensing_touchingobjectmenu', '_edge_')],
      ['touching', 'sensing_touchingobject', menu('TOUCHINGOBJECTMENU', 'sensing_touchingobjectmenu')],
      ['touchingColor', 'sensing_touchingcolor', 'COLOR'],
      ['colorTouchingColor', 'sensing_coloristouchingcolor', 'COLOR', 'COLOR2'],
      ['distanceToMouse', 'sensing_distanceto', chosen('DISTANCETOMENU', 'sensing_distancetomenu', '_mouse_')],
      ['distanceTo', 'sensing_distanceto', menu('DISTANCETOMENU', 'sensing_distancetomenu')],
      ['keyPressed', 'sensing_keypressed', menu('KEY_OPTION', 'sensing_keyoptions')],

      ['random', 'operator_random', 'FROM', 'TO'],
      ['length', 'operator_length', 'STRING'],
      ['contains', 'operator_contains', 'STRING1', 'STRING2'],
      ['clamp', 'operator_clamp', 'NUM', 'MIN', 'MAX'],
      ['round', 'operator_round', 'NUM'],
      ...Object.entries(mathWords).map(([word, operator]): ShortRow => [
        word,
        'operator_mathop',
        fixed('OPERATOR', operator),
        'NUM'
      ]),

      ['append', 'data_addtolist', list, 'ITEM'],
      ['delete', 'data_deleteoflist', list, 'INDEX'],
      ['clear', 'data_deletealloflist', list],
      ['insert', 'data_insertatlist', list, 'INDEX', 'ITEM'],
      ['replace', 'data_replaceitemoflist', list, 'INDEX', 'ITEM'],
      ['showList', 'data_showlist', list],
      ['hideList', 'data_hidelist', list],
      ['item', 'data_itemoflist', list, 'INDEX'],
      ['indexOf', 'data_itemnumoflist', list, 'ITEM'],
      ['hasItem', 'data_listcontainsitem', list, 'ITEM']
    ] satisfies ShortRow[]
  ).map(fullRow),
  ...(
    [
      ['letter', 'operator_letter_of', 'LETTER', 'STRING'],
      ['not', 'operator_not', 'OPERAND'],
      ['set', 'data_replaceitemoflist', list, 'INDEX', 'ITEM'],
      ['get', 'data_itemoflist', list, 'INDEX']
    ] satisfies ShortRow[]
  ).map(onlyRead)
];

/** Methods of lists, as in `lists["x"].add(5)`, with the inputs that take their arguments. Never written. */
export const listMethods: ReadonlyMap<string, {opcode: string; inputs: readonly string[]; isStatement: boolean}> =
  new Map(
    (
      [
        ['add', 'data_addtolist', ['ITEM']],
        ['push', 'data_addtolist', ['ITEM']],
        ['delete', 'data_deleteoflist', ['INDEX']],
        ['clear', 'data_deletealloflist', []],
        ['insert', 'data_insertatlist', ['INDEX', 'ITEM']],
        ['replace', 'data_replaceitemoflist', ['INDEX', 'ITEM']],
        ['show', 'data_showlist', []],
        ['hide', 'data_hidelist', []],
        ['item', 'data_itemoflist', ['INDEX'], 'reporter'],
        ['length', 'data_lengthoflist', [], 'reporter'],
        ['contains', 'data_listcontainsitem', ['ITEM'], 'reporter'],
        ['indexof', 'data_itemnumoflist', ['ITEM'], 'reporter']
      ] as const
    ).map(([method, opcode, inputs, kind]) => [method, {opcode, inputs, isStatement: kind !== 'reporter'}])
  );

export interface HatRow {
  word: string;
  opcode: string;
  /** Holds the name that follows, as in `when key space`. */
  field?: string;
  /** Neither written nor suggested. */
  onlyRead?: true;
}

/** Hats with a word of their own behind `when`. A block is written by the first of its rows. */
export const hatWords: readonly HatRow[] = [
  {word: 'flag', opcode: 'event_whenflagclicked'},
  {word: 'clone', opcode: 'control_start_as_clone'},
  {word: 'cloned', opcode: 'control_start_as_clone', onlyRead: true},
  {word: 'clicked', opcode: 'event_whenthisspriteclicked'},
  {word: 'broadcast', opcode: 'event_whenbroadcastreceived', field: 'BROADCAST_OPTION'},
  {word: 'receive', opcode: 'event_whenbroadcastreceived', field: 'BROADCAST_OPTION'},
  {word: 'key', opcode: 'event_whenkeypressed', field: 'KEY_OPTION'},
  {word: 'backdrop', opcode: 'event_whenbackdropswitchesto', field: 'BACKDROP'}
];

export interface BinaryOperator {
  opcode: string;
  inputs: readonly [left: string, right: string];
  /** Higher binds tighter. All are left-associative. */
  precedence: number;
  /** The block stands inside a "not" block. */
  negated?: true;
}
const numbers = ['NUM1', 'NUM2'] as const;
const operands = ['OPERAND1', 'OPERAND2'] as const;
const strings = ['STRING1', 'STRING2'] as const;

export const binaryOperators: ReadonlyMap<string, BinaryOperator> = new Map(
  Object.entries({
    '||': {opcode: 'operator_or', inputs: operands, precedence: 1},
    '&&': {opcode: 'operator_and', inputs: operands, precedence: 2},
    '==': {opcode: 'operator_equals', inputs: operands, precedence: 3},
    '!=': {opcode: 'operator_equals', inputs: operands, precedence: 3, negated: true},
    '<': {opcode: 'operator_lt', inputs: operands, precedence: 3},
    '>': {opcode: 'operator_gt', inputs: operands, precedence: 3},
    '<=': {opcode: 'operator_gt', inputs: operands, precedence: 3, negated: true},
    '>=': {opcode: 'operator_lt', inputs: operands, precedence: 3, negated: true},
    '++': {opcode: 'operator_join', inputs: strings, precedence: 4},
    '..': {opcode: 'operator_join', inputs: strings, precedence: 4},
    '+': {opcode: 'operator_add', inputs: numbers, precedence: 5},
    '-': {opcode: 'operator_subtract', inputs: numbers, precedence: 5},
    '*': {opcode: 'operator_multiply', inputs: numbers, precedence: 6},
    '/': {opcode: 'operator_divide', inputs: numbers, precedence: 6},
    '%': {opcode: 'operator_mod', inputs: numbers, precedence: 6}
  })
);

/** `sprites["Cat"].x`, with the choice that the block shows. */
export const spriteProperties: ReadonlyMap<string, string> = new Map([
  ['x', 'x position'],
  ['y', 'y position'],
  ['direction', 'direction'],
  ['size', 'size'],
  ['volume', 'volume'],
  ['costume_number', 'costume #'],
  ['costume_name', 'costume name'],
  ['backdrop_number', 'backdrop #'],
  ['backdrop_name', 'backdrop name']
]);

/** How the parser looks a statement word up: `gotoXY` and `goto_xy` are one word. */
export function snakeCase(word: string): string {
  return word.replace(/([a-z0-9])([A-Z])/g, '$1_$2').toLowerCase();
}
const camelCase = (word: string): string => word.replace(/_([a-z0-9])/g, (_, letter) => letter.toUpperCase());

const STRUCTURE =
  'def if case stop return vars js dangling_next when script lists local sound use var cloud sprite stage watch ' +
  'comment platform for changeXY';
/** Of these words, the snake form has always been free for variables. */
const ONLY_CAMEL = new Set(['gotoXY', 'glideXY', 'changeXY']);

/** Whether a block may have this name: there is an extension's in front of all but these. Others are written as `raw("…")`. */
export const isOpcode = (name: string): boolean => name.includes('_') || ['text', 'note', 'matrix'].includes(name);

/** Names that begin a statement, in both of their spellings: no variable is written with one of them. */
export const keywords: ReadonlySet<string> = new Set(
  [...STRUCTURE.split(' '), ...statementWords.map(({word}) => word)].flatMap(word => {
    const snake = snakeCase(word);
    return ONLY_CAMEL.has(word) ? [word] : [word, snake, camelCase(snake)];
  })
);

/** Names of block fields: with a colon and an array behind them, they are fields and not inputs. */
export const fieldKeys: ReadonlySet<string> = new Set(
  (
    'AND_WAIT ATTRIBUTE AXIS BROADCAST_OPTION BUTTONS C CLONE_OPTION COMPRESSIONTYPES CONTROL DISTANCETOMENU DRAG_MODE ' +
    'EFFECT EFFECTGETMENU EFFECTMENU EFFECTS EXPORT FILETYPE FILE_INFO FILTER FROM IMG_ATTS INDICES INFO KEYS KEY_OPTION ' +
    'LIST LOOP METHODS MIPMAPPING ON_OFF OPERATOR PAUSE_UNPAUSE PROP PROPERTY REMOVE RENDERMODE RGBMenu SRCLIST ' +
    'STOP_OPTION Stype TO TOUCHINGOBJECTMENU TRANSFORM TYPE Time U V VALUE VARIABLE VIDEO_STATE WRAP W_H X Y Z blending ' +
    'clearLayers colorParam compressionLevel culling cursors depthTest enabled encoding fileType getFileType get_list ' +
    'keys matComponent mic mouseButton mouseButtons onOff powersOfTwo primitives props skinAttributes soundProperties ' +
    'state string_types targetMenu targets types uniformTypes wait writeFileType zipFileType mutation'
  ).split(' ')
);
