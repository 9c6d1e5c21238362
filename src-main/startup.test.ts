import {describe, expect, test} from 'vitest';
import './testing/sandbox';
import {parseCommandLine} from './command-line';
import {en} from './l10n/en';
import {fillIn, loadTranslations, tranlateOrNull, translate} from './l10n/translate';
import {zhCn} from './l10n/zh-cn';
import {getDist, getPlatform} from './platform-facts';
import {shownAddress} from './shown-address';
import {getRendererHeapLimit, getStartupSwitches} from './startup-switches';
import {compareVersions} from './versions';

test.each([
  [['node', 'main.js'], {files: [], fullscreen: false}],
  [['node', '--inspect', 'main.js', '-psn_0_12345', 'a.sb3', '--fullscreen'], {files: ['a.sb3'], fullscreen: true}],
  [
    ['node', 'main.js', 'a.sb3', '--plinken-live', 'http://localhost/b.sb3'],
    {files: ['a.sb3'], live: 'http://localhost/b.sb3', fullscreen: false}
  ],
  [['node', 'main.js', '--plinken-live', 'a.sb3'], {files: ['a.sb3'], fullscreen: false}],
  [['node', 'main.js', '-x', 'two words.sb3', '--fullscreen=1'], {files: ['-x', 'two words.sb3'], fullscreen: false}]
])('the command line %j', (argv, options) => expect(parseCommandLine(argv)).toEqual(options));

test.each([
  [4, undefined, 2048],
  [8, undefined, 2457],
  [12, undefined, 3686],
  [16, undefined, 4096],
  [8, '3000', 3000],
  [8, '9000', 4096],
  [8, '1500', 2457],
  [8, 'abc', 2457],
  [64, '2048', 2048],
  [64, '2047', 4096]
])('with %i GB and "%s" a page may use %i MB', (gigabytes, wanted, limit) => {
  expect(getRendererHeapLimit(gigabytes * 2 ** 30, wanted)).toBe(limit);
});

test('switches follow the settings', () => {
  const names = (forceGpuFlags: boolean, backgroundThrottling: boolean, manager = ''): string =>
    getStartupSwitches({forceGpuFlags, backgroundThrottling}, manager)
      .map(s => s.join('='))
      .join(' ')
      .replace(/js-flags=\S+/, 'heap');
  expect(names(false, true)).toBe('disable-features=CalculateNativeWinOcclusion enable-unsafe-swiftshader heap');
  expect(names(true, false, 'link.test')).toBe(
    'host-resolver-rules=MAP link.test 127.0.0.1 ' +
      'disable-features=CalculateNativeWinOcclusion enable-unsafe-swiftshader ' +
      'ignore-gpu-blocklist enable-gpu-rasterization enable-zero-copy force_high_performance_gpu heap ' +
      'disable-renderer-backgrounding disable-background-timer-throttling disable-backgrounding-occluded-windows'
  );
});

describe('texts', () => {
  test('a language without a table of exactly that name is English', () => {
    expect(loadTranslations('zh-cn')['menu.reload']).toBe('重新载入');
    expect(loadTranslations('zh-cn')['files.html']).toBe('HTML File');
    const others = ['zh-tw', 'zh-CN', 'constructor'].map(locale => loadTranslations(locale)['menu.reload']);
    expect(others).toEqual(['Reload', 'Reload', 'Reload']);
  });

  test('the Chinese table is whole and holds the same names in braces', () => {
    const names = (text: string): string[] => [...text.matchAll(/\{\w+\}/g)].map(m => m[0]).toSorted();
    const missing = Object.keys(en).filter(key => !(key in zhCn));
    expect(missing).toEqual(['files.html']);
    for (const [key, text] of Object.entries(zhCn)) expect(names(text), key).toEqual(names(en[key as keyof typeof en]));
  });

  test('a sentence about an address goes when there is none', () => {
    expect(translate('migrate.continue-anyways-afterword', {email: ''})).toBe('');
    expect(fillIn(`${en['migrate.error']}{email}`, {email: ''})).toMatch(/^There was an error [^:]+ correctly\.$/);
    for (const table of [en, zhCn]) {
      const texts = fillIn(table['downgrade-warning.message']!, {website: ''});
      expect(texts).toMatch(/^[^\n]+\{APP_NAME\}[^.。]*[.。]\n\n/);
    }
  });

  test('missing texts show their key', () => {
    expect(translate('nothing' as never)).toBe('nothing');
    expect(tranlateOrNull('nothing')).toBeNull();
    expect(translate('unsafe-path.details', {APP_NAME: 'A', file: '$&{APP_NAME}'})).toContain(
      '($&{APP_NAME}) is in a folder used internally by A.'
    );
  });
});

test('platform and distribution', () => {
  expect(getPlatform({FLATPAK_ID: 'x', SNAP: 'y'}, 'linux')).toBe('linux-flatpak');
  expect(getPlatform({SNAP: 'y'}, 'linux')).toBe('linux-snap');
  expect(getPlatform({FLATPAK_ID: 'x'}, 'win32')).toBe('win32');
  expect(getDist({ZP_DIST_ID: 'portable'})).toBe('portable-env');
});

test('versions compare as semantic versions', () => {
  const inOrder = [
    '0.0.0',
    '1.9.0',
    '1.10.0',
    '2.1.0-alpha',
    '2.1.0-alpha.1',
    '2.1.0-alpha.beta',
    '2.1.0-beta.2',
    '2.1.0-beta.11',
    '2.1.0'
  ];
  expect(inOrder.toReversed().toSorted(compareVersions)).toEqual(inOrder);
  expect(() => compareVersions('1.0.0', 'new')).toThrow('Invalid version');
});

test('addresses are shown without secrets', () => {
  expect(shownAddress('https://me:secret@a.test/b?token=1#c')).toBe('https://a.test/b');
  expect(shownAddress('data:text/html;base64,AAAA')).toBe('data:text/html');
});
