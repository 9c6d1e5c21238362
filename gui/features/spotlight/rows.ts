/*
 * Puts together what the search shows for a text. An empty text leads to recent choices and
 * suggestions. Otherwise the sections' items are ranked and cut first, then the blocks from ask
 * are ranked and appended below them, and last the text is tried as a calculation or conversion.
 * Recent choices raise the scores in both rankings as long as there are sections; without sections
 * the list has blocks alone.
 */
import {withoutFullWidth} from '../../../common/full-width';
import {normalizeSearchText} from '../../../common/search-text';
import {pageText} from '../../../ui/locales/page-text';
import type {Editor} from '../../base/commands/command';
import {evaluateCalculation} from './calculator';
import {readActions, type Item, type Section} from './items';
import type {Answer, Reading} from './querier';
import {rankItems, scoreOf, scoreOfItem} from './ranking';
import {recentBonus, recents, type Recent} from './recent';
import {convertUnits} from './units';

export type Row = {kind: 'header'; text: string} | {kind: 'item'; item: Item} | {kind: 'block'; reading: Reading};

export interface Results {
  rows: Row[];
  /** The row that Enter takes, if there is one. */
  first: number;
  /** How what was typed goes on to something that cannot be made. */
  completion: string | null;
  isLimited: boolean;
  /** Of a calculation or conversion. */
  result: {kind: 'math' | 'conversion'; text: string} | null;
}

const MOST_BLOCKS = 32;
const MOST_ITEMS = 8;
/** With fewer recent rows than this, others are suggested. */
const FEW = 4;
/**
 * Shown in this order. A key must equal the recent key of an action, or it is left out silently.
 */
const suggested = ['green-flag', 'open-settings', 'open-extensions', 'open-help'];

function section(text: string, rows: Row[]): Row[] {
  return rows.length ? [{kind: 'header', text}, ...rows] : [];
}
export const recentTitle = (): string => pageText({id: 'middle-click-popup/recent', defaultMessage: 'Recent'});
const itemRow = (item: Item): Row => ({kind: 'item', item});
const blockRow = (reading: Reading): Row => ({kind: 'block', reading});

/** What the search lists: blocks, and what is in the sections, if there are any. */
export function buildRows(
  query: string,
  ask: (text: string) => Answer,
  editor: Editor,
  sections: (() => readonly Section[]) | null
): Results {
  const recent = recents.get();
  const wanted = normalizeSearchText(query);
  if (!wanted) {
    const rows = sections ? firstRows(recent, ask, editor) : [];
    // Row 0 is a header, so the first row to take is 1. With no rows at all, 1 points past the
    // end.
    return {rows, first: 1, completion: null, isLimited: false, result: null};
  }
  const answer = ask(query);
  let isLimited = answer.isLimited || answer.readings.length > MOST_BLOCKS;
  const rows = !sections
    ? []
    : sections().flatMap(({title, items}) => {
        // The bonus goes to items that fit already, so a recent choice that does not match stays
        // out.
        const found = rankItems(
          items,
          ({name, words}) => scoreOfItem(name, words, wanted),
          ({recent: {kind, key}}) => recentBonus(recent, kind, key)
        );
        // Other kinds are cut at eight without a notice. The length is tested first, so found[0]
        // exists.
        isLimited ||= found.length > MOST_ITEMS && found[0].recent.kind === 'asset';
        return section(title, found.slice(0, MOST_ITEMS).map(itemRow));
      });
  // Scores of long texts can fall below zero. Raised to 1 they are equal, and the stable sort
  // leaves such blocks in the order that ask gave them.
  const scoreOfBlock = ({text}: Reading): number =>
    Math.max(1, scoreOf(text, wanted)) + (sections ? recentBonus(recent, 'block', text) : 0);
  const readings = answer.readings
    .map(reading => ({reading, score: scoreOfBlock(reading)}))
    .sort((a, b) => b.score - a.score)
    .slice(0, MOST_BLOCKS)
    .map(({reading}) => reading);
  // "say" means the block, although there is help about a score that stays.
  const isCalledSo = (name = ''): boolean => normalizeSearchText(name).startsWith(wanted);
  const isBlockMeant =
    isCalledSo(readings[0]?.text) && !rows.some(row => row.kind === 'item' && isCalledSo(row.item.name));
  // Has to be worked out before the blocks are appended: with 6 rows so far, their header becomes
  // row 6 and the best block row 7.
  const first = isBlockMeant ? rows.length + 1 : 1;
  rows.push(...section(pageText({id: 'middle-click-popup/blocks', defaultMessage: 'Blocks'}), readings.map(blockRow)));
  return {rows, first, completion: answer.completion, isLimited, result: solve(withoutFullWidth(query))};
}

function solve(query: string): Results['result'] {
  // Compared with null, so that a result of 0 counts too.
  const sum = evaluateCalculation(query);
  if (sum !== null) return {kind: 'math', text: `= ${sum}`};
  const converted = convertUnits(query);
  return converted === null ? null : {kind: 'conversion', text: `= ${converted}`};
}

function firstRows(recent: readonly Recent[], ask: (text: string) => Answer, editor: Editor): Row[] {
  const actions = readActions(editor);
  const action = (wanted: string): Item | undefined => actions.find(item => item.recent.key === wanted);
  const rows = recent
    .flatMap(({kind, key}): Row[] => {
      // An action that the editor does not offer now is skipped. Of a block just the text was
      // stored, so it is read again and its best reading taken; recent assets give no row.
      if (kind === 'action') return [action(key)].flatMap(item => (item ? [itemRow(item)] : []));
      return kind === 'block' ? ask(key).readings.slice(0, 1).map(blockRow) : [];
    })
    .slice(0, MOST_ITEMS);
  // What stands under the recent rows already is not suggested a second time.
  const others = suggested.filter(key => !recent.some(entry => entry.kind === 'action' && entry.key === key));
  return [
    ...section(recentTitle(), rows),
    ...(rows.length >= FEW
      ? []
      : section(
          pageText({id: 'middle-click-popup/suggested', defaultMessage: 'Suggested'}),
          others.flatMap(key => action(key) ?? []).map(itemRow)
        ))
  ];
}
