/*
 * Gives a monitor its label and category, and a category its colours. `monitorLabel` asks the
 * runtime first and turns to `opcodeLabels` only when that has no answer, then puts the sprite's
 * name in front. `getLabel` derives a message key from the opcode, and for some opcodes from the
 * block's parameters, and passes the message to the current translator. That translator is one
 * variable of the module, so setting it changes the labels of all later calls, not those already
 * handed out.
 */
import type {MessageDescriptor} from 'react-intl';
import type {CategoryColours} from '../../common/block-colours';
import type {MonitorFields} from '../../project/monitor-record';
import type {VM} from '../../vm/virtual-machine';

/**
 * The keys are opcodes, or what `keyByParams` makes of them, such as `looks_costumename`. A menu
 * value without an entry here gets an empty label.
 */
const opcodeLabelMessages = {
  motion_direction: {id: 'gui.opcodeLabels.direction', defaultMessage: 'direction'},
  motion_xposition: {id: 'gui.opcodeLabels.xposition', defaultMessage: 'x position'},
  motion_yposition: {id: 'gui.opcodeLabels.yposition', defaultMessage: 'y position'},
  looks_size: {id: 'gui.opcodeLabels.size', defaultMessage: 'size'},
  looks_costumes: {id: 'gui.opcodeLabels.costumes', defaultMessage: 'costumes'},
  looks_costumename: {id: 'gui.opcodeLabels.costumename', defaultMessage: 'costume name'},
  looks_costumenumber: {id: 'gui.opcodeLabels.costumenumber', defaultMessage: 'costume number'},
  looks_backdropname: {id: 'gui.opcodeLabels.backdropname', defaultMessage: 'backdrop name'},
  looks_backdropnumber: {id: 'gui.opcodeLabels.backdropnumber', defaultMessage: 'backdrop number'},
  sound_volume: {id: 'gui.opcodeLabels.volume', defaultMessage: 'volume'},
  sound_tempo: {id: 'gui.opcodeLabels.tempo', defaultMessage: 'tempo'},
  sensing_answer: {id: 'gui.opcodeLabels.answer', defaultMessage: 'answer'},
  sensing_mousedown: {id: 'zp.opcode.mousedown', defaultMessage: 'mouse down?'},
  sensing_mousex: {id: 'zp.opcode.mousex', defaultMessage: 'mouse x'},
  sensing_mousey: {id: 'zp.opcode.mousey', defaultMessage: 'mouse y'},
  sensing_loudness: {id: 'gui.opcodeLabels.loudness', defaultMessage: 'loudness'},
  sensing_online: {id: 'gui.opcodeLabels.online', defaultMessage: 'online'},
  sensing_username: {id: 'gui.opcodeLabels.username', defaultMessage: 'username'},
  sensing_current_year: {id: 'gui.opcodeLabels.year', defaultMessage: 'year'},
  sensing_current_month: {id: 'gui.opcodeLabels.month', defaultMessage: 'month'},
  sensing_current_date: {id: 'gui.opcodeLabels.date', defaultMessage: 'date'},
  sensing_current_dayofweek: {id: 'gui.opcodeLabels.dayofweek', defaultMessage: 'day of week'},
  sensing_current_hour: {id: 'gui.opcodeLabels.hour', defaultMessage: 'hour'},
  sensing_current_minute: {id: 'gui.opcodeLabels.minute', defaultMessage: 'minute'},
  sensing_current_second: {id: 'gui.opcodeLabels.second', defaultMessage: 'second'},
  sensing_timer: {id: 'gui.opcodeLabels.timer', defaultMessage: 'timer'},
  sensing_dayssince2000: {id: 'zp.opcode.2000', defaultMessage: 'days since 2000'}
} satisfies Record<string, MessageDescriptor>;

/** Whose colours of the stage's block theme a category takes. */
const MONITOR_CATEGORY_COLOR_KEYS = {
  data: 'data',
  sensing: 'sensing',
  sound: 'sounds',
  looks: 'looks',
  motion: 'motion',
  list: 'data_lists',
  extension: 'pen'
} as const;
/**
 * Taken from the table's keys, so a new category cannot be named without saying whose colours it
 * has.
 */
export type MonitorCategory = keyof typeof MONITOR_CATEGORY_COLOR_KEYS;
export interface CategoryColor {
  background: string;
  text: string;
}
export interface MonitorLabel {
  category: MonitorCategory;
  label: string;
}

type Params = Record<string, any>;
type Translator = (message: MessageDescriptor) => string;
/**
 * Until a translator is set, labels are the default messages above.
 */
let translate: Translator = message => String(message.defaultMessage);

/** Of opcodes whose label depends on how the block's menus are set: the message's key. */
const keyByParams: Record<string, (params: Params) => string> = {
  // Anything but 'number', even a missing parameter, gives the name.
  looks_costumenumbername: ({NUMBER_NAME}) => (NUMBER_NAME === 'number' ? 'looks_costumenumber' : 'looks_costumename'),
  looks_backdropnumbername: ({NUMBER_NAME}) =>
    NUMBER_NAME === 'number' ? 'looks_backdropnumber' : 'looks_backdropname',
  // The menu's values are in capitals while the keys are not: 'DAYOFWEEK' becomes
  // `sensing_current_dayofweek`.
  sensing_current: ({CURRENTMENU}) => `sensing_current_${String(CURRENTMENU).toLowerCase()}`
};

/** The names of reporters on the stage, in the page's language. */
export const opcodeLabels = {
  setTranslatorFunction(translator: Translator): void {
    translate = translator;
  },

  // Variables and lists are labelled with their own names, which are not translated.
  getLabel(opcode: string, params: Params = {}): MonitorLabel {
    if (opcode === 'data_variable') return {category: 'data', label: params.VARIABLE};
    if (opcode === 'data_listcontents') return {category: 'list', label: params.LIST};
    // Looks only at own properties, because an opcode such as "constructor" would otherwise find
    // what every object inherits.
    const key = Object.hasOwn(keyByParams, opcode) ? keyByParams[opcode](params) : opcode;
    // A key that differs from the opcode came from `keyByParams`, so the opcode is known even if
    // its menu value has no message.
    const isKnown = key !== opcode || Object.hasOwn(opcodeLabelMessages, opcode);
    // Unknown opcodes show themselves as the label, in the colours of 'extension'.
    if (!isKnown) return {category: 'extension', label: opcode};
    // The cast names one key only to satisfy the type checker; at run time the key may be missing
    // from the table, hence the `undefined`.
    const message: MessageDescriptor | undefined = opcodeLabelMessages[key as 'looks_size'];
    // The part before the first underscore is the category: `sound_volume` gives 'sound'. The cast
    // holds because the opcodes that get this far begin with motion, looks, sound or sensing.
    return {category: opcode.split('_')[0] as MonitorCategory, label: message ? translate(message) : ''};
  }
};

/** What stands beside a value, behind the name of the sprite that has it. */
export function monitorLabel(
  {runtime}: VM,
  {opcode, params, spriteName}: Pick<MonitorFields, 'opcode' | 'params' | 'spriteName'>
): MonitorLabel {
  const {category, label}: MonitorLabel =
    runtime.getLabelForOpcode(opcode!) ?? opcodeLabels.getLabel(opcode!, params ?? {});
  // For a sprite named Cat, "size" becomes "Cat: size"; without a name the label stands alone.
  return {category, label: spriteName ? `${spriteName}: ${label}` : label};
}

/** Of a block theme's colours. */
export function categoryColor(colors: Record<string, any>, category: MonitorCategory): CategoryColor {
  // The theme must have an entry under the mapped key, as 'data_lists' for 'list', since taking
  // `primary` from undefined throws. The text colour is the same for all categories.
  const {primary}: CategoryColours = colors[MONITOR_CATEGORY_COLOR_KEYS[category]];
  return {background: primary, text: colors.text};
}
