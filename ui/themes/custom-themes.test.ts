/*
 * Checks how accents are derived and read back, how a custom theme survives its record, and how
 * the library treats its storage. The first two groups work on values alone. The last runs the
 * library against a Map in place of localStorage, loads it anew for each test, and can pretend
 * that the storage is full.
 */
import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {CustomTheme} from './custom-theme';
import {createGradientAccent, createLinearGradient, createPlainAccent, readLinearGradient} from './gradients';
import {Theme} from './theme';

/**
 * Six digits, in order and evenly spaced, so that reading them back can give exactly the same
 * list.
 */
const stops = [
  {color: '#ff6b6b', position: 0},
  {color: '#feca57', position: 50},
  {color: '#ff9ff3', position: 100}
];

describe('gradients', () => {
  it('makes the colours of an accent from one', () => {
    // #ff6b6b is 0 degrees, 100% and 71%. Lightness 86 gives #ffb8b8, 101 is cut to 100 and gives
    // white, 56 gives #ff1f1f, and 61 the border.
    expect(createPlainAccent('#ff6b6b')).toMatchObject({
      guiColors: {
        'motion-primary': '#ff6b6b',
        'extensions-primary': '#ffb8b8',
        'extensions-tertiary': '#ffffff',
        'motion-tertiary': '#ff1f1f'
      },
      blockColors: {checkboxActiveBorder: '#ff3838'}
    });
    // The stops go in backwards and must come out by position.
    expect(createLinearGradient([stops[1], stops[0]])).toBe('linear-gradient(90deg, #ff6b6b 0%, #feca57 50%)');
  });

  it('finds the stops in every form that a style sheet has them in', () => {
    // Each stop is written as a mixture of 80%, which must not be mistaken for its position. The
    // direction goes in as a number and comes back as text.
    const written = createGradientAccent(stops, '#ff6b6b', {direction: 45}).guiColors['menu-bar-background-image'];
    expect(readLinearGradient(written)).toEqual({stops, direction: '45'});
    // With neither positions nor an angle, the two stops are spread to 0 and 100 and the direction
    // is '90'. Both alphas are dropped.
    expect(readLinearGradient('linear-gradient(rgba(255, 107, 107, 0.8), oklab(0.6279 0.2249 0.1258 / 0.5))')).toEqual({
      stops: [
        {color: '#ff6b6b', position: 0},
        {color: '#ff0000', position: 100}
      ],
      direction: '90'
    });
    expect(readLinearGradient('none')).toBeNull();
  });
});

describe('a custom theme', () => {
  // The primary differs from the first stop, so losing it on the way would show.
  const gradient = {colors: stops, direction: '135', primaryColor: '#4ecdc4'};

  it('comes back from its record as it was, and keeps its colours through changes', () => {
    const own = {guiColors: {'looks-secondary': '#123456'}, blockColors: {}};
    // One accent of each form: a gradient, own colours and an id.
    for (const accent of [gradient, own, 'blue']) {
      const theme = new CustomTheme({name: 'Reef', accent, gui: 'dark', menuBarForeground: '#112233'});
      const record = theme.export();
      // Going through JSON text does what storing does, where members that are undefined would
      // vanish.
      expect(CustomTheme.import(JSON.parse(JSON.stringify(record))).export()).toEqual(record);
      const changed = theme.set('menuBarAlign', 'left') as CustomTheme;
      // Apart from the alignment just the id may differ, so the creation date has to be carried
      // over too.
      expect(changed.export()).toEqual({...record, menuBarAlign: 'left', uuid: changed.uuid});
      expect(changed.uuid).not.toBe(theme.uuid);
      // An id has no colours of the theme's own, and without them the constructor drops the
      // foreground.
      expect(changed.getMenuBarForeground()).toBe(accent === 'blue' ? null : '#112233');
    }
    // With an id in place of the gradient, customAccent is null and the base class answers, so no
    // trace of the old image may remain.
    const plain = new CustomTheme({name: 'Reef', accent: gradient}).set('accent', 'pink');
    expect(plain.getGuiColors()['menu-bar-background-image']).toBe('none');
  });

  it('takes nothing but texts, numbers and colours from outside', () => {
    // Nearly every member has the wrong type or holds text that would end a style rule. Name, gui
    // and blocks are texts, since anything else would be refused outright.
    const odd = CustomTheme.import({
      name: 'Odd',
      gui: 'none',
      blocks: 'three',
      description: 7,
      menuBarForeground: 'red;}',
      accent: {
        colors: [{color: 'url(x)'}, {color: '#fff', position: '200'}, 5, {color: 'rgb(0 0 0)', position: NaN}],
        direction: '9;}'
      },
      wallpaper: {url: {}, opacity: '0.5);}', darkness: [], gridVisible: 0, history: 'x'},
      fonts: {google: 'Lato', system: [5, '"}body{', '']},
      appearance: 'x'
    });
    // 'url(x)' and 5 fall out, '200' is cut to 100 and NaN becomes 0. The stops keep the order in
    // which they were given, so white stands first.
    expect(odd.export()).toMatchObject({
      description: '',
      menuBarForeground: null,
      gui: 'light',
      accent: {
        colors: [
          {color: '#ffffff', position: 100},
          {color: '#000000', position: 0}
        ],
        direction: '90'
      },
      wallpaper: {url: '', opacity: 0.5, darkness: 0, gridVisible: true, history: []},
      fonts: {google: [], system: ['"}body{']},
      appearance: {}
    });
    // Here blocks is missing; null fails earlier, as it is no record.
    expect(() => CustomTheme.import({name: 'Odd', gui: 'light'})).toThrow('Missing required theme properties');
    expect(() => CustomTheme.import(null)).toThrow('Invalid theme data');
  });
});

describe('what is stored', () => {
  const storage = new Map<string, string>();
  // Read at the time of each write, so a test can fill the storage midway.
  let isFull = false;
  beforeEach(() => {
    storage.clear();
    isFull = false;
    // Makes the dynamic import in each test run the library's code again, so no state of the
    // module passes from one test to the next. Classes loaded along with it are then not those
    // imported above, and instanceof between them fails.
    vi.resetModules();
    vi.stubGlobal('localStorage', {
      getItem: (key: string) => storage.get(key) ?? null,
      setItem(key: string, value: string) {
        // The name is the one that browsers give the error when there is no room left.
        if (isFull) throw new DOMException('full', 'QuotaExceededError');
        storage.set(key, value);
      },
      removeItem: (key: string) => storage.delete(key)
    });
    // A bare event target is enough to add listeners and to dispatch events.
    vi.stubGlobal('window', new EventTarget());
  });
  afterEach(() => vi.unstubAllGlobals());

  it('the library of another page is never lost, nor the old one when the storage is full', async () => {
    // Imported here and not at the top, so that the globals are already replaced when the module
    // runs.
    const library = await import('./theme-library');
    const names = (): string[] => library.customThemes.get().map(({name}) => name);
    const first = library.createFromCurrentTheme(Theme.defaults.dark, ' Night ');
    const elsewhere = JSON.parse(storage.get('zp:custom-themes')!);
    // Written past the library, as another page would do it. The last entry has neither gui nor
    // blocks and cannot be read.
    storage.set(
      'zp:custom-themes',
      JSON.stringify([...elsewhere, {...elsewhere[0], uuid: 'other', name: 'Other'}, {name: 'broken'}])
    );
    // The update has to take in what the storage holds by now, or 'Other' would be overwritten.
    // The empty name leaves 'Night' in place.
    library.updateTheme(first.uuid, {name: '', description: 'Dark'});
    expect(names()).toEqual(['Night', 'Other']);
    expect(() => library.createFromCurrentTheme(Theme.defaults.dark, 'Night')).toThrow('already exists');
    expect(() => library.updateTheme(first.uuid, {name: 'Other'})).toThrow('already exists');
    expect(() => library.createFromCurrentTheme(Theme.defaults.dark, ' ')).toThrow('Theme name is required');
    // From here on writes fail; the removal must report that and leave both themes in the list.
    isFull = true;
    expect(() => library.removeTheme('other')).toThrow('Storage quota exceeded');
    expect(names()).toEqual(['Night', 'Other']);
  });

  it('imports themes beside those that are there', async () => {
    const {customThemes, importThemes, removeTheme} = await import('./theme-library');
    const record = new CustomTheme({name: 'Reef', accent: 'blue'}).export();
    // The same record twice counts once as imported and once as skipped, and the faulty third does
    // not stop the others.
    expect(importThemes({themes: [record, record, {name: 'No'}]})).toEqual({
      imported: 1,
      skipped: 1,
      errors: ['Failed to import theme "No": Missing required theme properties']
    });
    // The kept one has been renamed since the file was written.
    expect(importThemes({themes: [{...record, name: 'Old name'}]}).imported).toBe(1);
    expect(customThemes.get().map(({name}) => name)).toEqual(['Reef', 'Old name']);
    // A flat form with the colours at the top level. A single stop is refused while isGradient is
    // true; with false the primary colour makes a plain accent.
    const flat = {name: 'Flat', primaryColor: '#102030', isGradient: true, gradient: {colors: [{color: '#fff'}]}};
    expect(importThemes(flat).errors[0]).toContain('Gradient themes must have at least 2 color stops');
    expect(importThemes([{...flat, isGradient: false}]).imported).toBe(1);
    expect(customThemes.get()[2].getGuiColors()['looks-secondary']).toBe('#102030');
    expect(() => importThemes(5)).toThrow('Invalid import data format');
    // Removing the last theme must delete the key, not leave an empty list behind.
    for (const {uuid} of customThemes.get()) removeTheme(uuid);
    expect(storage.has('zp:custom-themes')).toBe(false);
  });
});
