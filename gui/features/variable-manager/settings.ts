/*
 * Defines the preferences of the window, each with its default and a reader that turns stored text
 * into a valid value. Other modules import the single settings and ask them for their value, while
 * the page of settings goes through the definitions at the end, which add label, help and control
 * type. Limits of numbers stand both in the reader and in the definition, so the two have to be
 * changed together.
 */
import {defineMessages, type MessageDescriptor} from 'react-intl';
import {clamp} from '../../../common/numbers';
import {setting, switchSetting, type Setting} from '../../../ui/preferences/setting';

const messages = defineMessages({
  view: {id: 'vn.variableManager.defaultFilter', defaultMessage: 'Default view'},
  viewHelp: {
    id: 'vn.variableManager.defaultFilterHelp',
    defaultMessage: 'Which category the Variable Manager shows when it opens.'
  },
  live: {id: 'vn.variableManager.liveUpdate', defaultMessage: 'Live update'},
  liveHelp: {
    id: 'vn.variableManager.liveUpdateHelp',
    defaultMessage:
      'Continuously refresh variable and list values while the project is running. Turning this off can ' +
      'improve performance for large projects.'
  },
  interval: {id: 'vn.variableManager.updateThrottle', defaultMessage: 'Update interval (ms)'},
  intervalHelp: {
    id: 'vn.variableManager.updateThrottleHelp',
    defaultMessage: 'Minimum time between live value refreshes. Higher values reduce CPU usage.'
  },
  variableLimit: {id: 'vn.variableManager.variableMaxLength', defaultMessage: 'Variable display limit'},
  variableLimitHelp: {
    id: 'vn.variableManager.variableMaxLengthHelp',
    defaultMessage: 'Of longer values, only the beginning is shown, so that the editor stays quick.'
  },
  listLimit: {id: 'vn.variableManager.listMaxLength', defaultMessage: 'List display limit'},
  listLimitHelp: {
    id: 'vn.variableManager.listMaxLengthHelp',
    defaultMessage: 'Lists with more characters than this cannot be edited here, so that the editor stays quick.'
  },
  all: {id: 'vn.variableManager.all', defaultMessage: 'All'},
  variables: {id: 'vn.variableManager.variables', defaultMessage: 'Variables'},
  lists: {id: 'vn.variableManager.lists', defaultMessage: 'Lists'},
  cloud: {id: 'vn.variableManager.cloud', defaultMessage: 'Cloud'}
});

/**
 * The order here is the order in the menu. Each value is also used as a key of `messages`, so a
 * new category needs a message of the same name.
 */
export const categories = ['all', 'variables', 'lists', 'cloud'] as const;
export type Category = (typeof categories)[number];

const key = (id: string): string => `vn:varmanager:${id}`;

/**
 * A number setting that is held between `min` and `max` when its text is read.
 */
const number = (id: string, initial: number, min: number, max: number): Setting<number> =>
  setting({
    key: key(id),
    default: initial,
    // Blank text is tested first because `Number('')` is 0, which would be clamped to `min`
    // instead of giving the default. For the update interval, '5' gives 16, and both 'abc' and
    // 'Infinity' give 50.
    read: text => (text.trim() && Number.isFinite(Number(text)) ? clamp(Number(text), min, max) : initial)
  });

export const defaultFilter = setting<Category>({
  key: key('default_filter'),
  default: 'all',
  // Text that is not one of the categories falls back to 'all', so callers can rely on the type.
  read: text => categories.find(category => category === text) ?? 'all'
});
export const liveUpdate = switchSetting(key('live_update'), true);
/**
 * The timer in `useRecords` waits at least 100 ms whatever is set here, so values from 16 to 100
 * act alike there.
 */
export const updateThrottle = number('update_throttle', 50, 16, 2000);
export const variableMaxLength = number('variable_max_length', 1e6, 1000, 1e8);
export const listMaxLength = number('list_max_length', 5e6, 1000, 1e8);

interface Texts {
  label: MessageDescriptor;
  help: MessageDescriptor;
}
/**
 * The `type` decides which other fields exist: options for a menu, limits and a step for a number.
 * Checking it lets the page use them without further tests.
 */
export type SettingDefinition = Texts &
  (
    | {type: 'select'; setting: Setting<Category>; options: ReadonlyArray<{value: Category; label: MessageDescriptor}>}
    | {type: 'boolean'; setting: Setting<boolean>}
    | {type: 'number'; setting: Setting<number>; min: number; max: number; step: number}
  );

/**
 * The same range as in the readers of the two length settings above. With another range here, the
 * field would offer numbers that the reader then clamps.
 */
const LENGTHS = {min: 1000, max: 1e8, step: 1000};

/** As the page of settings offers them. */
export const variableManagerSettingDefinitions: readonly SettingDefinition[] = [
  {
    type: 'select',
    setting: defaultFilter,
    label: messages.view,
    help: messages.viewHelp,
    options: categories.map(value => ({value, label: messages[value]}))
  },
  {type: 'boolean', setting: liveUpdate, label: messages.live, help: messages.liveHelp},
  {
    type: 'number',
    setting: updateThrottle,
    min: 16,
    max: 2000,
    step: 1,
    label: messages.interval,
    help: messages.intervalHelp
  },
  {
    type: 'number',
    setting: variableMaxLength,
    ...LENGTHS,
    label: messages.variableLimit,
    help: messages.variableLimitHelp
  },
  {type: 'number', setting: listMaxLength, ...LENGTHS, label: messages.listLimit, help: messages.listLimitHelp}
];
