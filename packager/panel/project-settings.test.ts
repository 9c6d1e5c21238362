/*
 * Checks how stored settings and the project's present extensions are brought together, and which
 * addresses count as unknown. The first test opens settings several times over one in-memory
 * storage, so its steps depend on their order. The second calls a function on plain data and needs
 * no storage.
 */
import {expect, test, vi} from 'vitest';
import {unknownAnalysis} from '../project/analyse-project';
import {toWebUrl} from '../../platform/desktop-runtime/addresses';
import {DEFAULT_OPTIONS} from '../options';
import {ProjectSettings, refusedExtensions, unknownExtensions, type ProjectRecord} from './project-settings';

test('an extension that came into the project after its settings were stored is packaged too', () => {
  const items = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => items.get(key) ?? null,
    setItem: (key: string, value: string) => items.set(key, value)
  });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const recordOf = (extensions: string[], refused: string[] = []): ProjectRecord => {
    // Each address is its own id here, so the ids from refusedExtensions can be compared with
    // addresses.
    const extensionURLs = Object.fromEntries(extensions.map(url => [url, url]));
    const project = {
      title: '',
      type: 'sb3',
      arrayBuffer: new ArrayBuffer(),
      analysis: {...unknownAnalysis(), extensionURLs, refused}
    };
    return {projectId: null, uniqueId: '@game.sb3', title: 'game.sb3', project} as never;
  };
  const open = (...project: Parameters<typeof recordOf>): ProjectSettings =>
    new ProjectSettings(recordOf(...project), () => {});
  // Stores ['a', 'b'] as the project's extensions too, which later shows that 'a' was taken out.
  open(['a', 'b']).set('extensions', ['b', 'own']);
  expect(open(['a', 'b']).options.get().extensions).toEqual(['b', 'own']);
  expect(open(['a', 'b', 'new']).options.get().extensions).toEqual(['b', 'own', 'new']);
  // What the user does not let run in the editor is not for the game either.
  const settings = open(['a', 'b', 'new'], ['b', 'new']);
  // 'new' is refused and so not among the defaults; 'b' comes from storage and is filtered out
  // afterwards.
  expect(settings.options.get().extensions).toEqual(['own']);
  expect(refusedExtensions(settings.record, settings.options.get())).toEqual(['b', 'new']);

  // While the window is open, too. What was refused and is wanted here all the same stays.
  settings.set('extensions', ['own', 'b']);
  // Only 'own' is newly refused, so it goes; 'b' was refused before and stays; 'newer' joins from
  // the defaults.
  settings.renew(recordOf(['a', 'b', 'new', 'newer'], ['b', 'new', 'own']));
  expect(settings.options.get().extensions).toEqual(['b', 'newer']);
});

test('an address that only the project names is unknown, but for the application’s own copies of galleries', () => {
  const urls = ['https://stranger.test/a.js', toWebUrl('ov-extensions://./clock.js')];
  const analysis = {...unknownAnalysis(), extensionURLs: {...urls}};
  const options = {...DEFAULT_OPTIONS(), extensions: urls};
  // The analysis has null for refused; a list there, even an empty one, would make the result
  // empty.
  expect(unknownExtensions({project: {analysis}} as never, options)).toEqual([urls[0]]);
});
