import type {Userscript} from '../../api';
import {typeInto} from '../../type-into';
import {addDecimals, readAmount} from './decimals';

const amounts: Record<string, string> = {none: '0', hundredth: '0.01', tenth: '0.1', one: '1', ten: '10'};
/** Those of blocks show what is typed at once; the others take a number when they are left. */
const BLOCK_INPUT = '.blocklyHtmlInput';
const FIELDS = `${BLOCK_INPUT}, input.field-number, input[type="number"]`;
/** After the last press the number counts; and after some of a long row. */
const PAUSE = 300;
const MOST = 6;

const run: Userscript = ({addon}) => {
  const {get} = addon.settings;
  const amountOf = ({shiftKey, altKey}: KeyboardEvent): string | null => {
    const setting = shiftKey ? 'shift' : altKey ? 'alt' : 'regular';
    return get('useCustom') ? readAmount(get(`${setting}Custom`)) : amounts[get(setting)];
  };
  let presses = 0;
  let timer = 0;
  const commit = (field: HTMLInputElement): void => {
    clearTimeout(timer);
    presses = 0;
    field.dispatchEvent(new FocusEvent('focusout', {bubbles: true}));
  };
  const press = (event: KeyboardEvent): void => {
    const sign = {ArrowUp: '', ArrowDown: '-'}[event.key];
    const field = document.activeElement;
    if (sign === undefined || !(field instanceof HTMLInputElement) || !field.matches(FIELDS)) return;
    if (addDecimals(field.value, '0') === null) return;
    event.preventDefault();
    const amount = amountOf(event);
    if (amount === null) return;
    const sum = addDecimals(field.value, amount === '0' ? amount : sign + amount)!;
    typeInto(field, sum);
    if (!field.matches('.field-number')) return;
    clearTimeout(timer);
    if (++presses >= MOST) {
      commit(field);
      // The field is about to show the number from before until the editor has this one. The next press goes on from it.
      queueMicrotask(() => typeInto(field, sum));
    }
    timer = window.setTimeout(commit, PAUSE, field);
  };
  addon.self.whileOn(() => {
    document.body.addEventListener('keydown', press, true);
    return () => document.body.removeEventListener('keydown', press, true);
  });
};

export const resources = {'userscript.js': run};
