import {mediaIn} from '../../../text-language/source-tree';

/** The lines of a source that declare costumes and sounds, by kind and name. */
interface MediaBlock {
  before: string[];
  lines: Map<string, string>;
  after: string[];
}

/** Null where people have written something between them. */
function findBlock(text: string): MediaBlock | null {
  const all = text.split('\n');
  const media = all.map(line => (/^(costume|backdrop|sound) /.test(line) ? mediaIn(line)[0] : undefined));
  const start = media.findIndex(Boolean);
  const end = media.findLastIndex(Boolean) + 1;
  const block = media.slice(start, end);
  if (start < 0 || block.includes(undefined)) return null;
  const lines = new Map(block.map((line, i) => [`${line!.kind} ${line!.name}`, all[start + i]]));
  return {before: all.slice(0, start), lines, after: all.slice(end)};
}

type Three<T> = [ours: T, base: T, theirs: T];

/**
 * The three texts of a merge with the same list of costumes and sounds in all of them. What both sides have added is there,
 * ours first. Only a line that both have changed in different ways differs, and will conflict.
 */
export function settleMedia(...texts: Three<string>): Three<string> {
  const blocks = texts.map(findBlock) as Three<MediaBlock | null>;
  const [our, former, their] = blocks.map(block => block?.lines ?? new Map<string, string>());
  if (!our.size || !their.size) return texts;
  const orderIn = (lines: Map<string, string>): string =>
    [...lines.keys()].filter(key => our.has(key) && former.has(key) && their.has(key)).join('\n');
  const isOrderTheirs = orderIn(our) === orderIn(former) && orderIn(their) !== orderIn(former);
  const [first, second] = isOrderTheirs ? [their, our] : [our, their];
  const isLeft = (key: string): boolean =>
    (our.has(key) && their.has(key)) || (our.get(key) ?? their.get(key)) !== former.get(key);
  const keys = joinOrder([...first.keys()], [...second.keys()]).filter(isLeft);
  keys.sort((a, b) => Number(a.startsWith('sound ')) - Number(b.startsWith('sound ')));
  const settled = keys.map(key => settleLine(our.get(key), former.get(key), their.get(key)));
  return texts.map((text, side) => {
    const block = blocks[side];
    return block ? [...block.before, ...settled.flatMap(lines => lines[side] ?? []), ...block.after].join('\n') : text;
  }) as Three<string>;
}

/** What only the second list has stands in front of the same one as there: the order is that of an animation. */
function joinOrder(first: string[], second: string[]): string[] {
  const joined = [...first];
  let next = joined.length;
  for (const key of second.toReversed()) {
    const place = joined.indexOf(key);
    if (place < 0) joined.splice(next, 0, key);
    else next = place;
  }
  return joined;
}

function settleLine(...[our, former, their]: Three<string | undefined>): Three<string | undefined> {
  const isInBoth = our !== undefined && their !== undefined;
  if (isInBoth && our !== their && our !== former && their !== former) return [our, former, their];
  const line = our === undefined || (isInBoth && our === former) ? their : our;
  return [line, line, line];
}
