/*
 * Turns what a plugin declares into a manifest of known shape. Lists lose the entries that cannot
 * be used, missing names are filled in and switches become booleans, so readers need no checks of
 * their own. It runs when a plugin is added and again when the stored list is read. `declared`
 * itself must not be null or undefined.
 */
import {isRecord} from '../../../common/empty-record';
import type {AddonManifest} from './manifest';

const settingTypes = new Set<unknown>([
  'boolean',
  'integer',
  'positive_integer',
  'string',
  'untranslated',
  'color',
  'select'
]);

/** Whatever the source declares, everybody can read and show the result as a manifest. */
export function normaliseManifest(declared: any): AddonManifest {
  const {tags, css, enabledByDefault, dynamicDisable, unsupported, noCompiler} = declared;
  // Files are not taken from the declaration: there is always one script, and one style sheet if
  // `css` holds text. Switches need a real `true`, so `enabledByDefault: 1` gives false. A setting
  // {id: 'size', type: 'integer'} gets the name "size" and an empty list of options.
  return {
    name: textOf(declared.name) || 'Plugin',
    description: textOf(declared.description),
    tags: Array.isArray(tags) ? tags.filter(tag => typeof tag === 'string') : [],
    settings: recordsOf(declared.settings)
      .filter(isSetting)
      .map(setting => ({...named(setting), potentialValues: recordsOf(setting.potentialValues).map(named)})),
    credits: recordsOf(declared.credits).filter(({name}) => textOf(name)),
    info: recordsOf(declared.info).filter(({text}) => textOf(text)),
    presets: recordsOf(declared.presets)
      .filter(({values}) => isRecord(values))
      .map(preset => ({...named(preset), description: textOf(preset.description)})),
    customCssVariables: recordsOf(declared.customCssVariables).filter(({name, value}) => name && isRecord(value)),
    userscripts: [{url: 'userscript.js'}],
    ...(css && typeof css === 'string' && {css, userstyles: [{url: 'style.css'}]}),
    enabledByDefault: enabledByDefault === true,
    dynamicDisable: dynamicDisable === true,
    unsupported: unsupported === true,
    noCompiler: noCompiler === true
  };
}

/**
 * Anything but a list counts as an empty one.
 */
const recordsOf = (list: unknown): any[] => (Array.isArray(list) ? list.filter(isRecord) : []);
const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');
/** What has no name shows its id. */
const named = (declared: any): any => ({...declared, name: textOf(declared.name) || String(declared.id)});

/**
 * Runs before `named`, so each setting that is kept has a text as its id. A "select" without a
 * list of options is dropped, while other types may lack one. The id "enabled" is refused.
 */
const isSetting = ({id, type, potentialValues}: any): boolean =>
  typeof id === 'string' &&
  id !== 'enabled' &&
  settingTypes.has(type) &&
  (type !== 'select' || Array.isArray(potentialValues));
