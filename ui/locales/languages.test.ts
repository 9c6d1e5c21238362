/*
 * Checks which language `detectLocale` picks from the stored choice, the page address and the
 * browser.
 */
import {afterEach, expect, it, vi} from 'vitest';
import {stubPage} from '../../testing/stub-page';
import {detectLocale} from './languages';

afterEach(() => vi.unstubAllGlobals());

// `locale` is read before `lang`, so an unsupported `fr` there hides the `zh-cn` behind it. A
// stored code must match exactly, while those from the address and browser are lowercased first.
it.each([
  [{'zp:language': 'zh-cn'}, {search: '?locale=en'}, 'zh-cn'],
  [{}, {language: 'zh-CN'}, 'zh-cn'],
  [{}, {language: 'zh-TW'}, 'zh-cn'],
  [{}, {language: 'en-GB'}, 'en'],
  [{}, {language: 'fr'}, 'en'],
  [{}, {search: '?lang=LZH'}, 'lzh'],
  [{}, {search: '?locale=fr&lang=zh-cn'}, 'en'],
  [{'zp:language': 'ZH-CN'}, {}, 'en']
])('detects the language: %j %j gives %s', (stored, page, locale) => {
  stubPage(stored as Record<string, string>, page);
  expect(detectLocale(['en', 'zh-cn', 'lzh'])).toBe(locale);
});
