/*
 * Decides whether a value fits an addon setting of a given type, and returns it in the form the
 * store keeps.
 */
import type {AddonSetting} from './manifest';

const isColor = /^#[0-9a-f]{6}$/i;

/** The value as it is stored. Throws when it is none of the setting's. */
export function checkSetting({type, potentialValues = []}: AddonSetting, value: unknown): unknown {
  const demand = (isValid: boolean, message = 'Setting value is invalid.'): void => {
    if (!isValid) throw new Error(message);
  };
  switch (type) {
    case 'boolean':
      demand(typeof value === 'boolean');
      return value;
    case 'integer':
    case 'positive_integer':
      // Number.isFinite converts nothing, so the string '7' fails as NaN and Infinity do.
      demand(Number.isFinite(value));
      return value;
    case 'string':
    case 'untranslated':
      return value;
    case 'select':
      // Without potentialValues the list is empty and no value passes.
      demand(potentialValues.some(({id}) => id === value));
      return value;
    case 'color': {
      if (typeof value !== 'string') throw new Error('Color value is not a string.');
      // Without its transparency.
      const color = value.length === 9 ? value.slice(0, 7) : value;
      // Runs on the shortened form: '#12345678' becomes '#123456' and passes, while '#12345'
      // fails.
      demand(isColor.test(color), 'Color value is invalid format.');
      return color;
    }
    default:
      throw new Error('Setting object is of unknown type');
  }
}
