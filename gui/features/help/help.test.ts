/*
 * Checks the search and the language fallback of the topic functions, and then the real topic list
 * itself, so editing a help text can make these tests fail.
 */
import {expect, it} from 'vitest';
import {findTopics, textsOf, type Topic} from '../../base/topic';
import {topics} from './topics';

it('finds topics by English words, and in Chinese by Chinese ones too', () => {
  const find = (query: string, locale: string): string[] => findTopics(topics, query, locale).map(({id}) => id);
  // Spaces around the query and its case do not matter, and the results come in the order of the
  // topic list.
  expect(find(' SCORE ', 'en')).toEqual(['variables', 'high-score']);
  expect(find('得分', 'zh-cn')).toEqual(['variables', 'high-score']);
  // English words still find topics in a Chinese locale, here through the English keyword of
  // high-score.
  expect(find('cloud variable', 'zh-cn')).toEqual(['high-score']);
  // The locale "lzh" is not treated as Chinese, so Chinese words find nothing there. The keyword
  // "drag" does not match the longer query "dragon".
  expect([find('得分', 'lzh'), find('dragon', 'en')]).toEqual([[], []]);
  expect(find('', 'en')).toHaveLength(topics.length);
});

it('shows in English what a topic lacks in Chinese', () => {
  const topic: Topic = {
    id: 'x',
    category: 'Editor',
    title: 'Title',
    short: 'Short',
    howTo: ['Step'],
    chinese: {title: '标题', howTo: []}
  };
  // Both a missing text and an empty list of steps fall back to English: short is absent and howTo
  // is empty here.
  expect(textsOf(topic, 'zh-cn')).toEqual({title: '标题', short: 'Short', howTo: ['Step']});
  expect(textsOf(topic, 'lzh').title).toBe('Title');
});

it('has topics in both languages, each with an id of its own', () => {
  // A Set drops duplicates, so its size falls below the length of the list as soon as two topics
  // share an id.
  expect(new Set(topics.map(({id}) => id)).size).toBe(topics.length);
  expect(topics.map(({id}) => id)).toContain('blocks-palette');
  // Collects the topics that lack a Chinese title or whose step counts differ, so a failure prints
  // the offending topics themselves. A topic without any Chinese part is caught by the first
  // condition, before its steps are read.
  expect(topics.filter(({howTo, chinese}) => !chinese?.title || chinese.howTo?.length !== howTo.length)).toEqual([]);
});
