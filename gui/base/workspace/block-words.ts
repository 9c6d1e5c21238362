/*
 * Names the pictures on blocks in the user's language; each name is a function, so `pageText` is
 * asked at every call.
 */
import {pageText} from '../../../ui/locales/page-text';

/** Pictures on blocks, as one would say them. */
export const greenFlagWord = (): string => pageText({id: '_general/blocks/green-flag', defaultMessage: 'green flag'});
export const clockwiseWord = (): string => pageText({id: '_general/blocks/clockwise', defaultMessage: 'clockwise'});
export const anticlockwiseWord = (): string =>
  pageText({id: '_general/blocks/anticlockwise', defaultMessage: 'anticlockwise'});
