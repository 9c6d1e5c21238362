import {renewRest, REST_FILE} from '../../../../text-language/project-rest';
import {SOURCE_ENDING} from '../../../../text-language/source-tree';
import {quote} from '../../../../text-language/write/names';
import {listBlobs} from '../project-files/loose-objects';
import {toBytes, toText} from '../text-merge';
import {git, here, readBlob} from './repository';

/** By the present names of sprites, their new ones. */
export type NewNames = ReadonlyMap<string, string>;

const TEXT = '("(?:[^"\\\\\\n]|\\\\.)*")';
/** What stands in front of a sprite's name: its own declaration, a monitor, and blocks that choose a sprite. */
const USES = new RegExp(
  '(^sprite |^watch .* sprite |\\b(?:clone|goto|pointTowards|glideTo .*,|glide .* to) |\\bsprites\\[|' +
    `\\b(?:touching|distanceTo|(?:control|motion|sensing)\\.\\w*menu)\\()${TEXT}`,
  'gm'
);

/** In the header that the project writes. */
const TARGET = /^(\/\*\*\n \* target: )(.*)/;

/** The files of a commit in which these sprites are called otherwise, as blobs by path. */
export async function renameSprites(commit: string, names: NewNames): Promise<Map<string, string>> {
  const changes = new Map<string, string>();
  const called = (name: string): string => names.get(name) ?? name;
  const quoted = new Map(Array.from(names, ([name, to]) => [quote(name), quote(to)]));
  for (const [path, blob] of names.size ? await listBlobs(commit) : []) {
    const isRest = path === REST_FILE;
    if (!isRest && !path.endsWith(SOURCE_ENDING)) continue;
    const former = toText(await readBlob(blob));
    const text = isRest
      ? renameInRest(former, called)
      : former
          .replace(TARGET, (_, start, name) => start + called(name))
          .replace(USES, (_, start, name) => start + (quoted.get(name) ?? name));
    if (text !== former) changes.set(path, await git.writeBlob({...here(), blob: toBytes(text)}));
  }
  return changes;
}

function renameInRest(text: string, called: (name: string) => string): string {
  try {
    const rest = renewRest(JSON.parse(text));
    rest.order &&= rest.order.map(called);
    rest.monitors &&= rest.monitors.map(each => ({...each, spriteName: each.spriteName && called(each.spriteName)}));
    rest.ofSprites &&= Object.fromEntries(Object.entries(rest.ofSprites).map(([name, own]) => [called(name), own]));
    return `${JSON.stringify(rest, null, 2)}\n`;
  } catch {
    return text;
  }
}
