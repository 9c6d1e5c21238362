import {MAIN_FILE, mediaIn, spriteNameIn} from '../../text-language/source-tree';
import {readCommitted, readHead, readPresent} from './history/repository';
import {toText} from './text-merge';

/**
 * What people call the sprite, costume or sound of a file, where its path cannot say it: that has plain letters only.
 * Without a commit, as the working tree has it, or the last commit where it is gone.
 */
export async function findReadableName(path: string, commit?: string): Promise<string | null> {
  const [folder, ...rest] = path.split('/');
  if (!rest.length) return null;
  const main = `${folder}/${MAIN_FILE}`;
  const oid = commit ?? (await readHead());
  const sources = [commit ? null : await readPresent(main), oid && (await readCommitted(oid, main))];
  const texts = sources.map(source => (source ? toText(source) : ''));
  const [sprite] = texts.map(spriteNameIn).filter(name => name !== null);
  const media = texts.flatMap(mediaIn).find(({file}) => file === rest.join('/'))?.name;
  const isPlain = media !== undefined && rest.at(-1)!.startsWith(`${media}.`);
  return [sprite !== folder && sprite, !isPlain && media].filter(Boolean).join(' · ') || null;
}
