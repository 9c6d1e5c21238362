import {MAIN_FILE, mediaIn, spriteNameIn} from '../../../text-language/source-tree';
import {readCommitted, readHead, readPresent} from './history/repository';
import {toText} from './text-merge';

type Names = Awaited<ReturnType<typeof readNames>>;

/** What the main file of a folder calls its sprite, and by their files its costumes and sounds. */
async function readNames(folder: string, commit?: string) {
  const main = `${folder}/${MAIN_FILE}`;
  const oid = commit ?? (await readHead());
  const sources = [commit ? null : await readPresent(main), oid && (await readCommitted(oid, main))];
  const texts = sources.map(source => (source ? toText(source) : ''));
  const media = new Map<string, string>();
  for (const {file, name} of texts.flatMap(mediaIn)) if (!media.has(file)) media.set(file, name);
  return {sprite: texts.map(spriteNameIn).find(name => name !== null), media};
}

/** Lists ask for all their files at once, and a large game has thousands in one folder. */
const reading = new Map<string, Promise<Names>>();

function shareNames(folder: string, commit?: string): Promise<Names> {
  const key = `${commit}:${folder}`;
  const names = reading.get(key) ?? readNames(folder, commit).finally(() => reading.delete(key));
  reading.set(key, names);
  return names;
}

/**
 * What people call the sprite, costume or sound of a file, where its path cannot say it: that has plain letters only.
 * Without a commit, as the working tree has it, or the last commit where it is gone.
 */
export async function findReadableName(path: string, commit?: string): Promise<string | null> {
  const [folder, ...rest] = path.split('/');
  if (!rest.length) return null;
  const names = await shareNames(folder, commit);
  const sprite = names.sprite !== folder && names.sprite;
  const media = names.media.get(rest.join('/'));
  const isPlain = media !== undefined && rest.at(-1)!.startsWith(`${media}.`);
  return [sprite, !isPlain && media].filter(Boolean).join(' · ') || null;
}

/** The path with the sprite's name in place of its folder, where that has another one. */
export async function findShownPath(path: string, commit?: string): Promise<string> {
  const [folder, ...rest] = path.split('/');
  const sprite = rest.length > 0 && (await shareNames(folder, commit)).sprite;
  return [sprite || folder, ...rest].join('/');
}
