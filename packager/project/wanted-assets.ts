/** A file that a project needs: its name in the project's archive, and the one under which servers know it. */
export interface WantedAsset {
  file: string;
  asset: string;
}

/** Others would lead to further addresses of the server, and out of the folder into which an archive is unpacked. */
const isPlainFileName = (name: unknown): name is string => typeof name === 'string' && /^[\w-][\w .-]*$/.test(name);

const isSet = (id: unknown): boolean => (id as number) >= 0;
const extensionOf = (md5: string): string => md5.split('.')[1] ?? 'png';

/** What a project of Scratch 3 names and its archive lacks. */
export function findMissingAssets(project: any, isThere: (file: string) => boolean): WantedAsset[] {
  const all = ['costumes', 'sounds'].flatMap(kind => project.targets.flatMap((target: any) => target[kind] ?? []));
  const names = new Set(all.map(({md5ext, assetId, dataFormat}) => md5ext || `${assetId}.${dataFormat}`));
  return [...names]
    .filter(isPlainFileName)
    .filter(file => !isThere(file))
    .map(file => ({file, asset: file}));
}

/**
 * The same for Scratch 2, where an archive's files have numbers. Files of equal content share one, and what is missing
 * gets the next free ones.
 */
export function renumberAssets(project: any, isThere: (file: string) => boolean): WantedAsset[] {
  const isWatcher = (child: any): boolean => Boolean(child.listName || child.target);
  const objects = [project, ...(project.children ?? []).filter((child: any) => !isWatcher(child))];
  const costumes = objects.flatMap(object => object.costumes ?? []);
  const sounds = objects.flatMap(object => object.sounds ?? []);
  return [
    ...renumber(
      costumes.flatMap(costume => [
        {record: costume, id: 'baseLayerID', md5: costume.baseLayerMD5},
        {record: costume, id: 'textLayerID', md5: costume.textLayerMD5}
      ]),
      isThere
    ),
    ...renumber(
      sounds.map(sound => ({record: sound, id: 'soundID', md5: sound.md5})),
      isThere
    )
  ];
}

interface Reference {
  record: any;
  /** The member that holds the file's number. */
  id: string;
  md5: unknown;
}

function renumber(references: Reference[], isThere: (file: string) => boolean): WantedAsset[] {
  const known = references.filter((reference): reference is Reference & {md5: string} =>
    isPlainFileName(reference.md5)
  );
  const numbers = new Map<string, number>();
  for (const {record, id, md5} of known) {
    if (isSet(record[id]) && isThere(`${record[id]}.${extensionOf(md5)}`)) numbers.set(md5, record[id]);
  }
  let next = Math.max(-1, ...numbers.values()) + 1;
  const missing: WantedAsset[] = [];
  for (const {record, id, md5} of known) {
    if (!numbers.has(md5)) {
      missing.push({file: `${next}.${extensionOf(md5)}`, asset: md5});
      numbers.set(md5, next++);
    }
    record[id] = numbers.get(md5);
  }
  return missing;
}
