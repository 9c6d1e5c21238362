/** Holds when every part that is there holds. */
export interface Condition {
  /** At least one of these addons is on. */
  addonEnabled?: string | readonly string[];
  /** Settings of the same addon have this value, or one of these. */
  settings?: Readonly<Record<string, unknown>>;
}

export type SettingType = 'boolean' | 'integer' | 'positive_integer' | 'string' | 'untranslated' | 'color' | 'select';

export interface AddonSetting {
  id: string;
  name: string;
  type: SettingType;
  default: unknown;
  /** Bounds of the field. The store does not know them. */
  min?: number;
  max?: number;
  /** Of a "select". */
  potentialValues?: ReadonlyArray<{id: string; name: string}>;
  /** A change needs no reload. */
  dynamic?: boolean;
  /** The setting is shown only while this holds. */
  if?: Condition;
  allowTransparency?: boolean;
}

export interface AddonFile {
  url: string;
  if?: Condition;
}

/** How a style variable comes from the settings. */
export type CssValue =
  | {type: 'settingValue'; settingId: string}
  | {type: 'map'; source: CssValue; options: Readonly<Record<string, string>>}
  | {type: 'textColor'; source: CssValue; black?: string; white?: string}
  | {type: 'multiply'; source: CssValue; r?: number; g?: number; b?: number};

export interface AddonPreset {
  id: string;
  name: string;
  description?: string;
  values: Readonly<Record<string, unknown>>;
}

/** What an addon tells of itself. A plugin's source holds the same. */
export interface AddonManifest {
  name: string;
  description: string;
  tags: readonly string[];
  credits?: ReadonlyArray<{name: string; link?: string}>;
  info?: ReadonlyArray<{id: string; text: string; type?: 'notice' | 'warning'}>;
  /** By their names in the addon's resources. */
  userscripts?: readonly AddonFile[];
  userstyles?: readonly AddonFile[];
  settings?: readonly AddonSetting[];
  presets?: readonly AddonPreset[];
  customCssVariables?: ReadonlyArray<{name: string; value: CssValue}>;
  enabledByDefault?: boolean;
  /** Can be switched off without a reload. */
  dynamicDisable?: boolean;
  editorOnly?: boolean;
  /** Cannot run here, so it is always off. */
  unsupported?: boolean;
  noCompiler?: boolean;
  /** Style sheet of a plugin. */
  css?: string;
}
