/**
 * Input methods for Chinese and Japanese can write letters, digits and signs as wide as their characters. This gives the
 * usual ones, of the same length.
 */
export const withoutFullWidth = (text: string): string =>
  text.replace(/[\uff01-\uff5e]/g, sign => String.fromCharCode(sign.charCodeAt(0) - 0xfee0));
