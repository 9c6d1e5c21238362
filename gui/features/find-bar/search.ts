import type {FindItem} from './catalogue';

export interface SearchOptions {
  isCaseSensitive: boolean;
  isRegExp: boolean;
}

/** An item that fits, and where: in its label or, failing that, in its opcode. */
export interface Match {
  item: FindItem;
  part?: 'label' | 'opcode';
  start: number;
  length: number;
}

type Finder = (text: string) => {start: number; length: number} | null;

/** Without a text, everything but the texts in fields. */
export function search(items: readonly FindItem[], text: string, options: SearchOptions): Match[] {
  if (!text) return items.filter(({kind}) => kind !== 'text').map(item => ({item, start: 0, length: 0}));
  const find = makeFinder(text, options);
  return items.flatMap((item): Match[] => {
    const inLabel = find(item.label);
    if (inLabel) return [{item, part: 'label', ...inLabel}];
    const inOpcode = item.opcode && find(item.opcode);
    return inOpcode ? [{item, part: 'opcode', ...inOpcode}] : [];
  });
}

function makeFinder(text: string, {isCaseSensitive, isRegExp}: SearchOptions): Finder {
  const expression = isRegExp ? compile(text, isCaseSensitive ? '' : 'i') : null;
  if (expression) {
    return candidate => {
      const found = expression.exec(candidate);
      return found && {start: found.index, length: found[0].length};
    };
  }
  const fold = (one: string): string => (isCaseSensitive ? one : one.toLowerCase());
  const needle = fold(text);
  return candidate => {
    const start = fold(candidate).indexOf(needle);
    return start < 0 ? null : {start, length: needle.length};
  };
}

/** One that is not complete yet is searched for as it stands. */
function compile(text: string, flags: string): RegExp | null {
  try {
    return new RegExp(text, flags);
  } catch {
    return null;
  }
}
