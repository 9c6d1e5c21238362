import type {CostumeRecord, SoundRecord} from '../../project/records';
import type {RuntimeInterface} from '../../project/runtime-interface';
import type {Sprite} from '../../project/sprite';

/** A file of the archive beside project.json. */
export interface ArchiveFile {
  fileName: string;
  fileContent: Uint8Array;
}
/** A file of the archive. Its content can be read or made when its turn comes, also in pieces that nobody else has. */
export interface FurtherFile {
  fileName: string;
  fileContent: Uint8Array | (() => Promise<Uint8Array> | AsyncIterable<Uint8Array<ArrayBuffer>>);
  /** Other files are named by their content: an equal name says that nothing has changed. */
  isChanging?: true;
}

export function serializeCostumes(runtime: RuntimeInterface, targetId?: string | null): ArchiveFile[] {
  return collectFiles(runtime, targetId, sprite => sprite.costumes);
}

export function serializeSounds(runtime: RuntimeInterface, targetId?: string | null): ArchiveFile[] {
  return collectFiles(runtime, targetId, sprite => sprite.sounds);
}

function collectFiles(
  runtime: RuntimeInterface,
  targetId: string | null | undefined,
  recordsOf: (sprite: Sprite) => Array<CostumeRecord | SoundRecord>
): ArchiveFile[] {
  const targets = targetId ? [runtime.getTargetById(targetId)!] : runtime.targets;
  const sprites = new Set(targets.map(target => target.sprite));
  return [...sprites].flatMap(recordsOf).flatMap(({broken, asset}) => {
    // In place of what stands in for a damaged file, the file itself if it ever came.
    const stored = broken ? broken.asset : asset;
    return stored?.assetId ? [{fileName: `${stored.assetId}.${stored.dataFormat}`, fileContent: stored.data}] : [];
  });
}
