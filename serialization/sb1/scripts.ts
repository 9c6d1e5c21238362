import {isClassObject, toPoint} from './object-store';

type Script = [x: number, y: number, blocks: unknown[]];
type NameOf = (object: unknown) => string | null;

const MAX_DEPTH = 500;

/** Commands whose first argument is a sprite or one of these places. Elsewhere the words are just words. */
const WITH_OBJECT = new Set(['touching:', 'distanceTo:', 'pointTowards:', 'gotoSpriteOrMouse:']);
const PLACES: Record<string, string> = {mouse: '_mouse_', edge: '_edge_'};

/**
 * The scripts and comments of a sprite or the stage in the form of Scratch 2, which knows the old commands. Objects are
 * referred to by their names.
 */
export function convertScripts(stored: unknown, nameOf: NameOf): {scripts: Script[]; comments: unknown[][]} {
  const scripts: Script[] = [];
  const comments: unknown[][] = [];
  for (const entry of Array.isArray(stored) ? stored : []) {
    if (!Array.isArray(entry) || !Array.isArray(entry[1])) continue;
    const {x, y} = toPoint(entry[0]);
    const [first] = entry[1];
    if (Array.isArray(first) && first[0] === 'scratchComment') {
      const [, text, isOpen = true, width = 150] = first;
      comments.push([x, y, width, 100, isOpen, -1, text]);
    } else {
      scripts.push([x, y, convertList(entry[1], nameOf, 0)]);
    }
  }
  return {scripts, comments};
}

function convertList(list: readonly unknown[], nameOf: NameOf, depth: number): unknown[] {
  if (depth > MAX_DEPTH) throw new Error('Blocks of the project lie within themselves.');
  const [command, place] = list;
  return list.map((item, i) => {
    if (Array.isArray(item)) return convertList(item, nameOf, depth + 1);
    if (isClassObject(item)) return nameOf(item) ?? '';
    const isPlace = i === 1 && WITH_OBJECT.has(command as string) && Object.hasOwn(PLACES, place as string);
    return isPlace ? PLACES[place as string] : item;
  });
}
