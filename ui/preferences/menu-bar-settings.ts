/*
 * Describes the menu bar's settings as data and builds one stored setting from each description.
 * Stored text, values from former addons and values set by callers all pass through coerce, so the
 * same types, ranges and options hold on each path. Subscribing joins two sources, the window
 * event for changes made here and the settings' own subscriptions for the others.
 */
import {clamp} from '../../common/numbers';
import {getLocalStorageItem} from './local-storage';
import {setting} from './setting';

interface Texts {
  label: string;
  labelId: string;
}
/**
 * The type decides which further fields exist, which lets coerce reach min and max or the options
 * after its switch.
 */
export type MenuBarSettingDefinition = Texts & {id: MenuBarSettingId} & (
    | {type: 'boolean'; default: boolean}
    | {type: 'number'; default: number; min: number; max: number}
    | {type: 'select'; default: string; options: Array<Texts & {value: string}>}
  );

export interface MenuBarSettings {
  menu_labels: 'both' | 'icons' | 'labels';
  show_block_count: boolean;
  show_costume_count: boolean;
  show_sound_count: boolean;
  show_complexity_score: boolean;
  show_media_recorder: boolean;
  autosave_enabled: boolean;
  /** Minutes. */
  autosave_interval: number;
  autosave_notifications: boolean;
  autosave_only_when_changed: boolean;
}
export type MenuBarSettingId = keyof MenuBarSettings;

export const menuBarSettingDefinitions: MenuBarSettingDefinition[] = [
  {
    id: 'menu_labels',
    type: 'select',
    default: 'both',
    label: 'Menu item labels',
    labelId: 'vn.settings.menuBar.itemLabels',
    options: [
      {value: 'both', label: 'Icons and labels', labelId: 'vn.settings.menuBar.itemLabels.both'},
      {value: 'icons', label: 'Icons only', labelId: 'vn.settings.menuBar.itemLabels.icons'},
      {value: 'labels', label: 'Labels only', labelId: 'vn.settings.menuBar.itemLabels.labels'}
    ]
  },
  {
    id: 'show_block_count',
    type: 'boolean',
    default: true,
    label: 'Show block count',
    labelId: 'vn.settings.menuBar.showBlockCount'
  },
  {
    id: 'show_costume_count',
    type: 'boolean',
    default: false,
    label: 'Show costume count',
    labelId: 'vn.settings.menuBar.showCostumeCount'
  },
  {
    id: 'show_sound_count',
    type: 'boolean',
    default: false,
    label: 'Show sound count',
    labelId: 'vn.settings.menuBar.showSoundCount'
  },
  {
    id: 'show_complexity_score',
    type: 'boolean',
    default: false,
    label: 'Show complexity score',
    labelId: 'vn.settings.menuBar.showComplexityScore'
  },
  {
    id: 'show_media_recorder',
    type: 'boolean',
    default: false,
    label: 'Show project video recorder',
    labelId: 'vn.settings.menuBar.showVideoRecorder'
  },
  {
    id: 'autosave_enabled',
    type: 'boolean',
    default: false,
    label: 'Enable autosave',
    labelId: 'vn.settings.menuBar.enableAutosave'
  },
  {
    id: 'autosave_interval',
    type: 'number',
    default: 5,
    min: 1,
    max: 60,
    label: 'Autosave interval (minutes)',
    labelId: 'vn.settings.menuBar.autosaveInterval'
  },
  {
    id: 'autosave_notifications',
    type: 'boolean',
    default: true,
    label: 'Show autosave notifications',
    labelId: 'vn.settings.menuBar.showAutosaveNotifications'
  },
  {
    id: 'autosave_only_when_changed',
    type: 'boolean',
    default: true,
    label: 'Only autosave changed projects',
    labelId: 'vn.settings.menuBar.onlyAutosaveChanged'
  }
];

const CHANGED = 'vn-menu-bar-settings-changed';
/**
 * The id is part of the storage key, so renaming one leaves the value stored under the old name
 * unread.
 */
export const menuBarSettingKey = (id: MenuBarSettingId): string => `vn:menu-bar:${id}`;

/**
 * Built once at load. Ids must be unique among the definitions, as a later entry would replace an
 * earlier one.
 */
const settings = new Map(
  menuBarSettingDefinitions.map(definition => [
    definition.id as string,
    setting({
      key: menuBarSettingKey(definition.id),
      default: definition.default,
      earlier() {
        const value = legacyValue(definition.id);
        // A missing value must not reach coerce, which would turn it into false for a boolean, and
        // so overrule a default of true such as that of show_block_count.
        return value == null ? undefined : coerce(definition, value);
      },
      read: text => coerce(definition, text),
      isCarried: true,
      event: CHANGED,
      detail: value => ({id: definition.id, value})
    })
  ])
);

/** Null for an id that there is no setting of. */
export const getMenuBarSetting = <K extends MenuBarSettingId>(id: K): MenuBarSettings[K] =>
  (settings.get(id)?.get() ?? null) as MenuBarSettings[K];

export const getAllMenuBarSettings = (): MenuBarSettings =>
  Object.fromEntries(menuBarSettingDefinitions.map(({id}) => [id, getMenuBarSetting(id)])) as never;

export function setMenuBarSetting(id: MenuBarSettingId, value: unknown): void {
  // An unknown id is ignored. A value out of range is corrected before it is set: an interval of
  // 999 becomes 60.
  const definition = menuBarSettingDefinitions.find(one => one.id === id);
  if (definition) settings.get(id)!.set(coerce(definition, value));
}

/** Others announce changes without saying which, so a listener reads again what it needs. */
export function subscribeMenuBarSettings(listener: () => void): () => void {
  const ends = [...settings.values()].map(one =>
    one.subscribe((_, isOwn) => {
      // Own changes arrive through the window event below; passing them on here too would call the
      // listener twice.
      if (!isOwn) listener();
    })
  );
  window.addEventListener(CHANGED, listener);
  return () => {
    window.removeEventListener(CHANGED, listener);
    for (const end of ends) end();
  };
}

/**
 * Takes both stored text and typed values, and falls back to something valid where the value does
 * not fit.
 */
function coerce(definition: MenuBarSettingDefinition, value: unknown): boolean | number | string {
  switch (definition.type) {
    case 'boolean':
      // Any other text is false and does not bring back the default: '1' turns show_block_count
      // off although its default is true.
      return value === true || value === 'true';
    case 'number': {
      const number = Number(value);
      // For the interval, '999' gives 60 and '0' gives 1, while 'abc' is not a number and gives
      // the default 5.
      return Number.isFinite(number) ? clamp(number, definition.min, definition.max) : definition.default;
    }
    default:
      // The comparison minds upper and lower case, so 'Icons' is no option and gives 'both'.
      return definition.options.some(option => option.value === value) ? String(value) : definition.default;
  }
}

/** These settings once belonged to addons; what was chosen there holds until it is set here. */
function legacyValue(id: MenuBarSettingId): unknown {
  const addons = storedAddons();
  const menuBar = addons['custom-menu-bar'];
  // The second addon is consulted only when the first has no record at all, not when a single
  // field is missing from it.
  const counts = addons['block-count'] ?? addons['zp-project-info'];
  const autosave = addons.autosave;
  switch (id) {
    case 'menu_labels':
      // The labels chosen in an addon that was not switched on do not count.
      return menuBar?.enabled === true ? menuBar['menu-labels'] : undefined;
    case 'show_block_count':
      // Without a record this is undefined, meaning no earlier choice. A record counts as on
      // unless it says otherwise: {} gives true, {enabled: false} gives false.
      return counts && counts.enabled !== false && counts.hide_block_count !== true;
    case 'show_costume_count':
    case 'show_sound_count':
    case 'show_complexity_score':
      // Works because these three ids are also the names of the addon's fields.
      return counts?.[id];
    case 'show_media_recorder': {
      const isOn = addons.mediarecorder?.enabled;
      return typeof isOn === 'boolean' ? isOn : undefined;
    }
    case 'autosave_enabled':
      // Stricter than the block count: enabled must be true itself, so {} gives false. A missing
      // autosaveEnabled counts as on, so {enabled: true} is enough.
      return autosave && autosave.enabled === true && autosave.autosaveEnabled !== false;
    case 'autosave_interval':
      return autosave?.interval;
    case 'autosave_notifications':
      return autosave?.showNotifications;
    case 'autosave_only_when_changed':
      return autosave?.saveOnlyWhenChanged;
  }
}

function storedAddons(): Record<string, any> {
  try {
    // The last fallback is for the stored text "null", which parses without an error but could not
    // be indexed by legacyValue. Broken text ends in the catch and counts as no addons.
    return JSON.parse(getLocalStorageItem('zp:addons') || '{}') ?? {};
  } catch {
    return {};
  }
}
