import {expect, test, vi} from 'vitest';
import {unknownAnalysis} from '../project/analyse-project';
import {ProjectSettings} from './project-settings';

test('an extension that came into the project after its settings were stored is packaged too', () => {
  const items = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => items.get(key) ?? null,
    setItem: (key: string, value: string) => items.set(key, value)
  });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const open = (...extensions: string[]): ProjectSettings => {
    const project = {
      title: '',
      type: 'sb3',
      arrayBuffer: new ArrayBuffer(),
      analysis: {...unknownAnalysis(), extensions}
    };
    return new ProjectSettings({projectId: null, uniqueId: '@game.sb3', title: 'game.sb3', project} as never, () => {});
  };
  open('a', 'b').set('extensions', ['b', 'own']);
  expect(open('a', 'b').options.get().extensions).toEqual(['b', 'own']);
  expect(open('a', 'b', 'new').options.get().extensions).toEqual(['b', 'own', 'new']);
});
