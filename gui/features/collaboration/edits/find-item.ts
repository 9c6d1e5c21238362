import type {DrawableTarget} from '../../../../project/drawable-target';
import type {CostumeRecord, SoundRecord} from '../../../../project/records';

export type Item = CostumeRecord | SoundRecord;
export type ItemKind = 'costume' | 'sound';

export const itemsOf = (target: DrawableTarget | null | undefined, kind: ItemKind): readonly Item[] =>
  (kind === 'costume' ? target?.getCostumes() : target?.getSounds()) ?? [];

/** Where a costume or sound stands now. Its name decides, for others may have moved in the list since. */
export function findItem(items: ReadonlyArray<{name: string}>, index: number, name?: string): number {
  if (name === undefined || items[index]?.name === name) return index < items.length ? index : -1;
  return items.findIndex(item => item.name === name);
}
