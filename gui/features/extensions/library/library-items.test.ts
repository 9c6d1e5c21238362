/*
 * Checks how library entries are listed, grouped, tagged and searched, against the real catalogue
 * and a small made-up gallery state. The expected lists name catalogue entries in order, so adding
 * or moving one there changes them.
 */
import {createIntl} from 'react-intl';
import {expect, it, vi} from 'vitest';
import type {GalleryState} from '../galleries/gallery-loader';
import {arrange, filterItems, listItems, listTags} from './library-items';

// `vi.hoisted` runs ahead of the imports, so `window` exists by the time the tested modules load.
vi.hoisted(() => Object.assign(globalThis, {window: {EditorPreload: {addresses: {}}}}));

const intl = createIntl({locale: 'en'});
const robot = {
  extensionId: 'robot',
  name: 'Robot',
  nameTranslations: {'zh-cn': '机器人'},
  iconURL: '',
  extensionURL: 'x'
};
/**
 * Two sources share the id `robot`, which shows that entries are kept apart by source. The
 * `faceSensing` entry must not appear, since `listItems` leaves it out of what galleries give.
 */
const galleries: GalleryState = {
  gallery: [
    {...robot, source: 'ovelt', tags: ['ovelt']},
    {...robot, source: 'custom_1', tags: ['custom_1']},
    {...robot, extensionId: 'faceSensing', source: 'ovelt', tags: ['ovelt']}
  ],
  sourceStatuses: {ovelt: 'loaded', custom_1: 'error'},
  customSources: [{id: 'custom_1', name: 'Club', url: 'x', unsandboxed: false}]
};
const ids = (items: Array<{extensionId: string}>): string => items.map(({extensionId}) => extensionId).join(' ');

it('shows what can be used here, by where it comes from', () => {
  const items = listItems(galleries, false, 'en', intl);
  expect(arrange(items, galleries).map(({label, items: shown}) => [label, ids(shown)])).toEqual([
    [undefined, 'zp custom_extension custom_extension_gallery'],
    ['Scratch', 'music pen videoSensing text2speech translate makeymakey microbit ev3 boost wedo2 gdxfor'],
    ['Pelmora', 'patching'],
    ['Ovelt', 'robot'],
    ['Club', 'robot']
  ]);
  // With one section left, `arrange` returns the list without a heading.
  const vanilla = listItems(galleries, true, 'en', intl);
  expect(arrange(vanilla, galleries).map(({label, items: shown}) => [label, ids(shown)])).toEqual([
    [undefined, 'music pen videoSensing text2speech translate makeymakey microbit ev3 boost wedo2 gdxfor']
  ]);
});

it('says that nothing is translated while there is no service for it', () => {
  const {description} = listItems(galleries, false, 'en', intl).find(({extensionId}) => extensionId === 'translate')!;
  expect(description).toContain('no translation service');
});

it('a gallery that is nowhere has a tag only for what comes with the editor', () => {
  expect(listTags(galleries).map(({label, status}) => [label, status])).toEqual([
    ['Scratch', 'local'],
    ['Zepharion', 'local'],
    ['Pelmora', 'local'],
    ['Ovelt', 'loaded'],
    ['Club', 'error']
  ]);
});

// Covers trimming and case, a translated name found in both sources, a tag without a query, and a
// tag that rules out a hit from elsewhere.
it.each([
  ['all', ' PEN ', 'en', 'pen'],
  ['all', '机器', 'zh-cn', 'robot robot'],
  ['custom_1', '', 'en', 'robot'],
  ['ovelt', 'pen', 'en', '']
])('searches %s for "%s" in %s', (tag, query, locale, found) => {
  expect(ids(filterItems(listItems(galleries, false, locale, intl), tag, query))).toBe(found);
});
