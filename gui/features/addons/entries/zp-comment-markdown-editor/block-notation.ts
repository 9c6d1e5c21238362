/*
 * Turns scripts typed in forum notation into block XML. A line is first cut into words and
 * brackets, and its words with a placeholder per bracket form a key that is looked up among the
 * English block messages. Brackets then fill the fields and inputs of the block found, and may
 * hold blocks themselves. Lines without a match become custom blocks. Branches and following
 * blocks are read by recursion over one shared line position.
 */
import {xmlEscape} from '../../../../../common/xml-escape';
import {coreBlocks, messageKey, type BlockPart, type CoreBlock} from '../../../../../platform/block-editor';

type English = Readonly<Record<string, string>>;
/**
 * Square brackets hold plain text and so have no items; round and pointed ones are read further.
 */
type Item = {kind: 'word'; text: string} | {kind: '(' | '[' | '<'; text: string; items: Item[]};
type Bracket = Exclude<Item, {kind: 'word'}>;

const closing = {'(': ')', '[': ']', '<': '>'} as const;

/** Words and brackets of a line. Throws where a bracket is not closed. */
function readItems(line: string): Item[] {
  const items: Item[] = [];
  for (let at = 0; at < line.length;) {
    const sign = line[at];
    // A comparison has blanks on both sides.
    const opens = sign === '(' || sign === '[' || (sign === '<' && line[at + 1] !== ' ');
    // Blanks only separate, so their number makes no difference to the items.
    if (sign === ' ') at++;
    else if (opens) {
      const end = findEnd(line, at);
      const text = line.slice(at + 1, end).trim();
      items.push({kind: sign, text, items: sign === '[' ? [] : readItems(text)});
      at = end + 1;
    } else {
      // Signs such as > count as words when a blank follows. Other words run up to a blank or an
      // opening bracket, so 'x position' gives two words.
      const text = /^([<>=+*/-] |[^ ([<]+|.)/.exec(line.slice(at))![0];
      items.push({kind: 'word', text: text.trim()});
      at += text.length;
    }
  }
  return items;
}

function findEnd(line: string, start: number): number {
  // Holds the closing signs still awaited, innermost last. The bracket at the start goes in first,
  // and the search is over when the list is empty again.
  const open: string[] = [];
  for (let at = start; at < line.length; at++) {
    const sign = line[at];
    const isInText = open.at(-1) === ']';
    // A > with blanks on both sides compares and closes nothing: in '<(1) > (2)>' the sign at 5 is
    // passed over and the one at 10 ends the bracket. Within square brackets other opening signs
    // are just text.
    if (sign === open.at(-1) && !(sign === '>' && line[at - 1] === ' ' && line[at + 1] === ' ')) open.pop();
    else if (!isInText && (sign === '(' || sign === '[' || (sign === '<' && line[at + 1] !== ' '))) {
      open.push(closing[sign as '(']);
    }
    if (!open.length) return at;
  }
  throw new Error(`A bracket is not closed: ${line}`);
}

/** What people write for the pictures on blocks. */
const pictures: Record<string, string> = {
  'green-flag.svg': 'flag',
  'rotate-right.svg': 'cw',
  'rotate-left.svg': 'ccw'
};
/**
 * Applied to a line before it is cut up, so that it has the same words as the keys, where pictures
 * are words too. 'turn right (15) degrees' becomes 'turn cw (15) degrees'.
 */
const spellings: Array<[RegExp, string]> = [
  [/when (green flag|@greenFlag|⚑|🏁) clicked/i, 'when flag clicked'],
  [/^turn (right|clockwise|@turnRight|↻) /i, 'turn cw '],
  [/^turn (left|anticlockwise|counterclockwise|@turnLeft|↺) /i, 'turn ccw ']
];

/** Choices that menus make anew whenever they open. */
const choices: Record<string, string> = {
  'mouse-pointer': '_mouse_',
  'random position': '_random_',
  'random direction': '_random_',
  edge: '_edge_',
  myself: '_myself_',
  stage: '_stage_'
};

/**
 * The kind of bracket is left out: 'say [Wave!] for (2) seconds' gives 'say % for % seconds'.
 */
const keyOf = (items: readonly Item[]): string =>
  items.map(item => (item.kind === 'word' ? item.text.toLowerCase() : '%')).join(' ');
/**
 * A trailing v after a blank marks a menu, as in 'ghost v'.
 */
const withoutArrow = (text: string): string => text.replace(/ v$/, '');

/** Reads scripts in the notation that people write them with in forums: English words, and inputs in brackets. */
export function makeScriptReader(english: English): (text: string) => string[] {
  // Several blocks can share a key, so each key has a list, in the order of coreBlocks.
  const known = new Map<string, CoreBlock[]>();
  for (const block of coreBlocks) {
    const text = english[messageKey(block.opcode)];
    if (!text || block.shape === 'menu') continue;
    const key = keyOf(
      readItems(
        text.replace(/%(\d+)/g, (_, number: string) => {
          // Messages count their places from 1, the parts from 0.
          const part = block.parts[Number(number) - 1];
          return part?.kind === 'image' ? pictures[part.image] : '()';
        })
      )
    );
    known.set(key, [...(known.get(key) ?? []), block]);
  }

  const valueOf = (part: BlockPart, text: string): string => {
    // The visible label is compared without case and gives the stored value: 'ghost v' becomes
    // GHOST. A text that is no known choice is returned without its arrow.
    const label = withoutArrow(text).toLowerCase();
    const choice =
      part.kind === 'field' && part.choices?.find(([key]) => (english[key] ?? key).toLowerCase() === label);
    return choice ? choice[1] : (choices[label] ?? withoutArrow(text));
  };

  const reporter = ({kind, text, items}: Bracket): string => {
    // An empty result means that the bracket holds something typed or chosen, not a block:
    // [Hello], (10) or (edge v).
    if (kind === '[' || !text || text.endsWith(' v') || (kind === '(' && Number.isFinite(Number(text)))) return '';
    const block = find(items);
    if (block) return blockXml(block, items);
    // Names that match no block are taken for an argument in pointed brackets and for a variable
    // in round ones, so (lives) reads the variable lives.
    const name = xmlEscape(text);
    return kind === '<'
      ? `<block type="argument_reporter_boolean"><field name="VALUE">${name}</field></block>`
      : `<block type="data_variable"><field name="VARIABLE" variabletype="">${name}</field></block>`;
  };

  /** Of blocks with the same words, the one that has the choice. */
  const find = (items: readonly Item[], branches = 0): CoreBlock | undefined => {
    const found = known.get(keyOf(items)) ?? [];
    const first = items.find(item => item.kind !== 'word');
    // A choice shows itself by being translated. For 'ghost v' the looks block yields GHOST, while
    // the sound block gives 'ghost' back unchanged and is passed over.
    const hasChoice = ({parts}: CoreBlock): boolean =>
      parts.some(part => part.kind === 'field' && valueOf(part, first?.text ?? '') !== withoutArrow(first?.text ?? ''));
    // Asking for two branches leaves out the if without else, which has the same words.
    const fitting = found.filter(block => (block.branches ?? 0) >= branches);
    return fitting.find(hasChoice) ?? fitting[0];
  };

  const blockXml = (block: CoreBlock, items: readonly Item[], more = ''): string => {
    // Pictures were turned into words in the key, so neither list has a place for them and their
    // positions match.
    const given = items.filter(item => item.kind !== 'word');
    const parts = block.parts.filter(part => part.kind !== 'image');
    // Inputs are written in the order of the words.
    const order = [...(english[messageKey(block.opcode)] ?? '').matchAll(/%(\d+)/g)]
      .map(([, number]) => block.parts[Number(number) - 1])
      .filter(part => part?.kind !== 'image');
    const inside = parts.map(part => {
      // A part without a bracket in the line gets an empty text rather than an error.
      const item = given[order.indexOf(part)];
      const text = item ? valueOf(part, item.text) : '';
      if (part.kind === 'field') {
        const type = part.variableType === undefined ? '' : ` variabletype="${part.variableType}"`;
        return `<field name="${part.field}"${type}>${xmlEscape(text)}</field>`;
      }
      const own = item ? reporter(item) : '';
      // The shadow stays below a block that covers it, but with an empty field, since the
      // bracket's text names that block.
      const field = part.shadow && `<field name="${part.field}">${xmlEscape(own ? '' : text)}</field>`;
      const shadow = part.shadow ? `<shadow type="${part.shadow}">${field}</shadow>` : '';
      return `<value name="${part.input}">${shadow}${own}</value>`;
    });
    return `<block type="${block.opcode}">${inside.join('')}${more}</block>`;
  };

  /** Whatever no block says is one of the user's own. */
  const customXml = (items: readonly Item[], more: string): string => {
    // A first word 'define' makes a definition; otherwise the line is a call.
    const isDefinition = items[0]?.kind === 'word' && items[0].text.toLowerCase() === 'define';
    const own = isDefinition ? items.slice(1) : items;
    const given = own.filter(item => item.kind !== 'word');
    // 'jump (3) times' gives 'jump %s times'. Percent signs in words are escaped so that they
    // don't count as inputs.
    const code = own
      .map(item => (item.kind === 'word' ? item.text.replaceAll('%', '\\%') : item.kind === '<' ? '%b' : '%s'))
      .join(' ');
    const list = (values: string[]): string => xmlEscape(JSON.stringify(values));
    // These ids link the mutation to the value names below and must be formed alike in both
    // places.
    const ids = given.map((_, i) => `input${i}`);
    const mutation =
      `<mutation proccode="${xmlEscape(code)}" argumentids="${list(ids)}" warp="false" generateshadows="true" ` +
      `argumentnames="${list(given.map(({text}) => text))}" argumentdefaults="${list(given.map(() => ''))}"/>`;
    if (isDefinition) {
      const prototype = `<shadow type="procedures_prototype">${mutation}</shadow>`;
      return `<block type="procedures_definition"><value name="custom_block">${prototype}</value>${more}</block>`;
    }
    const values = given.map((item, i) => {
      const block = reporter(item);
      // Pointed inputs get no shadow, because a condition can't be typed in.
      const text = `<shadow type="text"><field name="TEXT">${xmlEscape(withoutArrow(item.text))}</field></shadow>`;
      return `<value name="input${i}">${item.kind === '<' ? '' : text}${block}</value>`;
    });
    return `<block type="procedures_call">${mutation}${values.join('')}${more}</block>`;
  };

  return text => {
    const lines = text.split('\n').map(line => line.replace(/\/\/.*$/, '').trim());
    // Shared by all levels of the recursion; whoever uses up a line moves it on.
    let at = 0;
    const isEnd = (line: string): boolean => /^(end|else)$/i.test(line);
    /** The blocks up to the end of a branch, or to an empty line. */
    const stack = (): string => {
      const written = lines[at] ?? '';
      // The line that ends a stack is left in place, so the caller can tell else from end.
      if (!written || isEnd(written)) return '';
      at++;
      const line = spellings.reduce((one, [pattern, usual]) => one.replace(pattern, usual), written);
      const items = readItems(line);
      let block = find(items);
      let inside = '';
      if (block?.branches) {
        inside = `<statement name="SUBSTACK">${stack()}</statement>`;
        // Whether an if has an else is known only after its first branch, so the block is looked
        // up again then.
        if (/^else$/i.test(lines[at] ?? '') && block.opcode === 'control_if') {
          at++;
          block = find(items, 2) ?? block;
          inside += `<statement name="SUBSTACK2">${stack()}</statement>`;
        }
        // A missing end is no error: the branch then stops at an empty line or at the end of the
        // text.
        if (/^end$/i.test(lines[at] ?? '')) at++;
      }
      // Read after the branches, when the position stands behind their end.
      const below = stack();
      const more = inside + (below && `<next>${below}</next>`);
      return block ? blockXml(block, items, more) : customXml(items, more);
    };
    const scripts: string[] = [];
    while (at < lines.length) {
      const script = stack();
      if (script) scripts.push(script);
      else at++;
    }
    return scripts;
  };
}
