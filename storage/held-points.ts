import {holdLock} from '../common/hold-lock';

const PREFIX = 'vn:restore-point-';

/** No window prunes the point until the answer is called, or this page goes. Several windows may need the same one. */
export const holdPoint = async (id: number): Promise<() => void> => (await holdLock(PREFIX + id, {mode: 'shared'}))!;

export async function heldPoints(): Promise<ReadonlySet<number>> {
  const {held = []} = await navigator.locks.query();
  return new Set(held.flatMap(({name}) => (name?.startsWith(PREFIX) ? Number(name.slice(PREFIX.length)) : [])));
}

let releaseNewest = (): void => {};

/** For the newest point that this window has made: others may have projects of the same title. */
export async function holdNewestPoint(id: number): Promise<void> {
  const release = await holdPoint(id);
  releaseNewest();
  releaseNewest = release;
}
