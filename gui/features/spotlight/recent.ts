/*
 * Keeps the twelve latest choices in a stored setting, without duplicates, and turns a place in
 * that list into extra points for ranking.
 */
import {jsonSetting} from '../../../ui/preferences/setting';

export interface Recent {
  kind: 'action' | 'asset' | 'block';
  key: string;
}

const MOST = 12;
const BONUS = 30;

const isRecent = (entry: any): entry is Recent => Boolean(entry?.kind && entry.key);

/** What the user chose, the newest first. */
export const recents = jsonSetting<Recent[]>('vn:spotlight-recents', [], stored =>
  Array.isArray(stored) ? stored.filter(isRecent) : []
);

export function addRecent(added: Recent): void {
  const others = recents.get().filter(({kind, key}) => kind !== added.kind || key !== added.key);
  recents.set([added, ...others].slice(0, MOST));
}

/** Lifts in a list what was chosen lately. */
export function recentBonus(list: readonly Recent[], kind: Recent['kind'], key: string): number {
  const at = key ? list.findIndex(entry => entry.kind === kind && entry.key === key) : -1;
  // The newest gets 30 * 12 = 360, the twelfth 30, and what is not in the list nothing.
  return at < 0 ? 0 : BONUS * (MOST - at);
}
