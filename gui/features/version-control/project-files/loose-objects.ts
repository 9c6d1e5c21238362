import {joinBytes} from '../../../../common/join-bytes';
import {forgetRead, getFs, GIT_DIR, git, here} from '../history/repository';
import {checkTree} from '../history/tree-limits';

/** In bytes, as they are kept. Larger objects are media: they stay as they are, and are never packed again. */
const LARGEST = 2 ** 16;
export const isLarge = async (path: string): Promise<boolean> => (await getFs().promises.stat(path)).size > LARGEST;
/** Fewer are not worth a pack of their own. */
const FEW = 400;

/**
 * Puts the many small objects of a long history into one file each time that they have become many: thousands of files
 * would make every save slow.
 */
export async function packSmallObjects(): Promise<void> {
  const {promises} = getFs();
  const folder = `${GIT_DIR}/objects`;
  const small: string[] = [];
  for (const path of await promises.listFiles(folder)) {
    const isLoose = /^[0-9a-f]{2}\/[0-9a-f]{38}$/.test(path);
    if (isLoose && !(await isLarge(`${folder}/${path}`))) small.push(path);
  }
  if (small.length < FEW) return;
  await promises.atomically(async () => {
    const {filename} = await git.packObjects({...here(), oids: small.map(path => path.replace('/', '')), write: true});
    const {oids} = await git.indexPack({...here(), filepath: `.git/objects/pack/${filename}`});
    const packed = new Set(oids);
    if (!small.every(path => packed.has(path.replace('/', '')))) throw new Error('The pack is not whole');
    for (const path of small) await promises.unlink(`${folder}/${path}`);
  });
  forgetRead();
}

/** The blob of each file in a commit, by its path. */
export async function listBlobs(ref: string): Promise<Map<string, string>> {
  await checkTree(ref);
  const blobs = new Map<string, string>();
  await git.walk({
    ...here(),
    trees: [git.TREE({ref})],
    async map(path, [entry]) {
      if ((await entry?.type()) === 'blob') blobs.set(path, (await entry!.oid())!);
    }
  });
  return blobs;
}

/** A blob, unpacked beside the page if that is possible: for media, which git would unpack in it. */
export async function readLargeBlob(oid: string): Promise<Uint8Array> {
  const packed = await getFs()
    .promises.readFile(`${GIT_DIR}/objects/${oid.slice(0, 2)}/${oid.slice(2)}`)
    .catch(() => null);
  if (!packed) return (await git.readBlob({...here(), oid})).blob;
  const stream = new Blob([new Uint8Array(packed)]).stream().pipeThrough(new DecompressionStream('deflate'));
  const chunks: Uint8Array[] = [];
  for await (const chunk of stream as unknown as AsyncIterable<Uint8Array>) chunks.push(chunk);
  const whole = joinBytes(chunks);
  // In front stand "blob", the length and a zero.
  return whole.subarray(whole.indexOf(0) + 1);
}
