/**
 * Input methods for Chinese and Japanese can write letters, digits and signs as wide as their characters. This gives the
 * usual ones, of the same length.
 */
export const withoutFullWidth = (text: string): string =>
  text.replace(/[\uff01-\uff5e]/g, sign => String.fromCharCode(sign.charCodeAt(0) - 0xfee0));

/** What a number was typed as. The full stop of Chinese is on the key of the decimal point. */
export const withUsualSigns = (text: string): string => withoutFullWidth(text).replaceAll('\u3002', '.');
