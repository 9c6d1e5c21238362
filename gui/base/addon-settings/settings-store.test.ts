/*
 * Runs the store against three made-up addons, with a Map in place of localStorage and a plain
 * object in place of window. Before each test the Map is emptied, the page is wide and without a
 * frame again, and a new plugin list and store go into the shared variables. A test opens a store
 * on some stored document, acts through its methods, and looks at the saved JSON or the events it
 * heard. One plugin test adds a second list and store, which play another page.
 */
import {beforeEach, describe, expect, it, vi} from 'vitest';
import {CustomPlugins} from './custom-plugins';
import {SettingsStore, type AddonStore, type ExportedSettings} from './settings-store';

// Vitest hoists this call above the imports, so the store module already meets these manifests
// while it loads.
vi.mock('./addon-manifests', () => ({
  addonManifests: new Map<string, object>([
    [
      'hide-flyout',
      {
        name: 'Flyout',
        description: '',
        tags: [],
        dynamicDisable: true,
        settings: [
          {
            id: 'toggle',
            name: 'Toggle',
            type: 'select',
            default: 'cathover',
            dynamic: true,
            potentialValues: [
              {id: 'hover', name: ''},
              {id: 'cathover', name: ''},
              {id: 'category', name: ''}
            ]
          }
        ]
      }
    ],
    [
      'fullscreen',
      {
        name: 'Screen',
        description: '',
        tags: [],
        enabledByDefault: true,
        settings: [
          {id: 'toolbar', name: 'Toolbar', type: 'string', default: 'show'},
          {id: 'size', name: 'Size', type: 'integer', default: 3, max: 100},
          {id: 'color', name: 'Colour', type: 'color', default: '#ffffff'}
        ],
        presets: [{id: 'small', name: '', values: {size: 1}}]
      }
    ],
    ['gone', {name: 'Gone', description: '', tags: [], unsupported: true, enabledByDefault: true}]
  ])
}));

const storage = new Map<string, string>();
/**
 * The store reads window at each question about defaults, so a test may change this object after
 * the store exists.
 */
const page = {innerWidth: 1200, frameElement: null as object | null, parent: {innerWidth: 1200}};
let plugins: CustomPlugins;
let store: SettingsStore;
const saved = (): any => JSON.parse(storage.get('zp:addons') ?? 'null');
/**
 * Replaces the shared store. Without an argument it reads what storage holds already, as a reload
 * of the page would.
 */
const open = (stored?: object): SettingsStore => {
  if (stored) storage.set('zp:addons', JSON.stringify(stored));
  store = new SettingsStore(plugins);
  store.readLocalStorage();
  return store;
};

beforeEach(() => {
  storage.clear();
  Object.assign(page, {innerWidth: 1200, frameElement: null});
  vi.stubGlobal('window', page);
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, text: string) => void storage.set(key, text)
  });
  plugins = new CustomPlugins();
  open();
});

it('brings stored settings of every version into the form of today', () => {
  // Version 4 lacks only the last migration step: hideToolbar with hoverToolbar false becomes
  // 'hide'.
  expect(
    open({_: 4, fullscreen: {enabled: true, hideToolbar: true, hoverToolbar: false}}).getAddonSetting(
      'fullscreen',
      'toolbar'
    )
  ).toBe('hide');
  // An absent hoverToolbar is not false, so the result is 'hover'.
  expect(open({_: 4, fullscreen: {hideToolbar: true}}).getAddonSetting('fullscreen', 'toolbar')).toBe('hover');
  expect(open({_: 2, 'hide-flyout': {enabled: true}}).getAddonSetting('hide-flyout', 'toggle')).toBe('hover');
  expect(
    open({_: 2, 'hide-flyout': {enabled: true, toggle: 'category'}}).getAddonSetting('hide-flyout', 'toggle')
  ).toBe('category');
  // Without a version no step runs, and the manifest's default answers.
  expect(open({'hide-flyout': {enabled: true}}).getAddonSetting('hide-flyout', 'toggle')).toBe('cathover');
});

it('keeps what it does not know until everything is reset', () => {
  // Below version 2 an enabled zp-project-info also yields block-count. None of these ids is known
  // to the store, so they are set aside, even the 5 that is no record.
  open({_: 1, 'zp-project-info': {enabled: true}, 'custom-abcdefgh': {enabled: true}, later: 5});
  store.setAddonEnabled('hide-flyout', true);
  expect(saved()).toEqual({
    _: 5,
    'hide-flyout': {enabled: true},
    'zp-project-info': {enabled: true},
    'block-count': {enabled: true},
    'custom-abcdefgh': {enabled: true},
    later: 5
  });
  store.resetAllAddons();
  expect(saved()).toEqual({_: 5});
});

it('takes ids and names from files as they are', () => {
  // Written as text, because __proto__ in an object literal would set the prototype, while
  // JSON.parse makes it an ordinary key.
  storage.set('zp:addons', '{"_":5,"__proto__":{"enabled":true},"constructor":{"enabled":true}}');
  open();
  expect([store.getAddonEnabled('__proto__'), store.getAddonEnabled('constructor'), ({} as any).enabled]).toEqual([
    false,
    false,
    undefined
  ]);
  // As an addon id __proto__ is skipped; as a setting id it is unknown, and its error does not
  // keep size from being applied.
  store.import({
    addons: JSON.parse(
      '{"__proto__":{"enabled":true,"settings":{}},"fullscreen":{"settings":{"__proto__":1,"size":7}}}'
    )
  } as any);
  expect(store.getAddonSetting('fullscreen', 'size')).toBe(7);
});

it('opens the palette of narrow editors on demand, also as the page in a frame sees it', () => {
  const flyout = (): unknown[] => [
    store.getAddonEnabled('hide-flyout'),
    store.getAddonSetting('hide-flyout', 'toggle')
  ];
  expect(flyout()).toEqual([false, 'cathover']);
  // One pixel below the limit of 900.
  page.innerWidth = 899;
  expect(flyout()).toEqual([true, 'category']);
  // In a frame the parent's width counts, which is still 1200.
  page.frameElement = {};
  expect(flyout()).toEqual([false, 'cathover']);
  expect(store.getAddonEnabled('gone')).toBe(false);
});

it('checks values, and tells of changes alone', () => {
  const changes: unknown[] = [];
  store.listen('setting-changed', ({settingId, value, reloadRequired}) =>
    changes.push([settingId, value, reloadRequired])
  );
  for (const value of ['7', NaN, Infinity])
    expect(() => store.setAddonSetting('fullscreen', 'size', value)).toThrow('Setting value is invalid.');
  expect(() => store.setAddonSetting('fullscreen', 'color', '#12345')).toThrow('Color value is invalid format.');
  expect(() => store.setAddonSetting('fullscreen', 'other', 1)).toThrow('Unknown setting: other');
  expect(() => store.applyAddonPreset('fullscreen', 'large')).toThrow('Unknown preset: large');
  // checkSetting does not look at max, so 5000 is stored. The same value again causes no event.
  store.setAddonSetting('fullscreen', 'size', 5000);
  store.setAddonSetting('fullscreen', 'size', 5000);
  store.setAddonSetting('fullscreen', 'color', '#12345678');
  store.setAddonEnabled('fullscreen', false);
  // The preset names only size. The other settings go back to their defaults: color changes from
  // #123456 to #ffffff, while toolbar was 'show' already and stays silent.
  store.applyAddonPreset('fullscreen', 'small');
  expect(changes).toEqual([
    ['size', 5000, true],
    ['color', '#123456', true],
    ['enabled', false, true],
    ['size', 1, true],
    ['color', '#ffffff', true]
  ]);
});

it('exports what an empty store can import', () => {
  store.setAddonSetting('fullscreen', 'size', 9);
  store.setAddonEnabled('hide-flyout', true);
  const exported = JSON.parse(JSON.stringify(store.export({theme: {isDark: () => true}})));
  storage.clear();
  open().import(exported);
  expect(store.export({theme: {isDark: () => true}})).toEqual(exported);
});

it('says what a damaged file lacks, and keeps what stands before', () => {
  const read = (file: unknown) => () => store.import(file as ExportedSettings);
  for (const file of [{}, {addons: null}]) expect(read(file)).toThrow('The file holds no addon settings.');
  // hide-flyout stands first, so it is applied and saved before fullscreen fails for want of
  // settings. Its unknown setting gone is skipped without an error.
  const half = {addons: {'hide-flyout': {enabled: true, settings: {toggle: 'hover', gone: 1}}, fullscreen: {}}};
  expect(read(half)).toThrow('The settings of “fullscreen” are missing.');
  expect(saved()).toEqual({_: 5, 'hide-flyout': {enabled: true, toggle: 'hover'}});
});

describe('plugins', () => {
  const manifest = {name: 'Snow', settings: [{id: 'flakes', type: 'integer', default: 3, dynamic: true}]};

  it('are set, reset and deleted like addons, with their events on other pages', async () => {
    const id = await plugins.add(manifest, 'code', true);
    expect(id).toMatch(/^custom-[\w-]{8}$/);
    const others = new CustomPlugins();
    await others.refreshFromDB();
    const editor = new SettingsStore(others);
    const heard: unknown[] = [];
    // Asks the store inside the listener, to show that the new state is in place before the event
    // goes out.
    editor.listen('addon-changed', change => heard.push([change.dynamicEnable, editor.getAddonEnabled(id)]));
    // The list is refreshed first, because setStore decides by it which plugins exist. The JSON
    // copy shares no objects with the sender.
    const send = async (): Promise<void> => {
      await others.refreshFromDB();
      editor.setStore(JSON.parse(JSON.stringify(store.store)) as AddonStore);
    };
    store.setAddonEnabled(id, true);
    store.setAddonSetting(id, 'flakes', 8);
    await send();
    expect(editor.getAddonSetting(id, 'flakes')).toBe(8);
    store.resetAllAddons();
    await send();
    store.setAddonEnabled(id, true);
    await send();
    await plugins.remove(id);
    await send();
    expect(heard).toEqual([
      [true, true],
      [false, false],
      [true, true],
      [false, false]
    ]);
    expect(saved()).toEqual({_: 5});
  });

  it('can be shown whatever their manifest says', async () => {
    const id = await plugins.add(
      {
        name: {},
        credits: [{name: {}}, 'Ana'],
        info: [{text: []}],
        settings: [
          null,
          {id: 'a', type: 'select', potentialValues: ['x', {id: 'y'}]},
          {id: 'enabled', type: 'boolean'}
        ],
        presets: [{id: 'x'}]
      },
      'code',
      true
    );
    // Parts of the wrong kind are dropped or replaced, such as the null setting, the option 'x'
    // and both credits. The setting called enabled goes too, since an entry keeps the addon's
    // switch under that key.
    expect(plugins.getManifest(id)).toMatchObject({
      name: 'Plugin',
      credits: [],
      info: [],
      settings: [{id: 'a', name: 'a', potentialValues: [{id: 'y', name: 'y'}]}],
      presets: []
    });
    // An unknown setting makes the condition false; getAddonSetting would have thrown for it.
    expect(store.evaluateCondition(id, {settings: {unknown: true}})).toBe(false);
  });

  it('are refused when there is no room to store them', async () => {
    const kept = await plugins.add(manifest, 'code', true);
    // Takes texts of up to 1000 characters: the first plugin is stored already, and the next has
    // 1000 characters of code alone.
    vi.stubGlobal('localStorage', {
      getItem: (key: string) => storage.get(key) ?? null,
      setItem(key: string, text: string) {
        if (text.length > 1000) throw new Error('QuotaExceededError');
        storage.set(key, text);
      }
    });
    await expect(plugins.add(manifest, 'x'.repeat(1000), true)).rejects.toThrow('There is no room left to store it.');
    expect(plugins.getIds()).toEqual([kept]);
  });

  it('keep their settings while their list has not been read', async () => {
    const id = await plugins.add(manifest, 'code', true);
    store.setAddonEnabled(id, true);
    // The new list has not been read, so the plugin's id is unknown and its entry has to survive a
    // save among the set-aside records.
    plugins = new CustomPlugins();
    open().setAddonEnabled('hide-flyout', true);
    await plugins.refreshFromDB();
    store.readLocalStorage();
    expect(store.getAddonEnabled(id)).toBe(true);
  });
});
