import {vmLog} from './logger';

const entities: Record<string, string> = {'<': '&lt;', '>': '&gt;', '&': '&amp;', "'": '&apos;', '"': '&quot;'};

/** Control characters, half surrogate pairs and the like come with pasted text, and make any XML unreadable. */
// oxlint-disable-next-line no-control-regex
const unwritable = /[\0-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff\p{Surrogate}]/gu;
export const dropUnwritable = (text: string): string => text.replace(unwritable, '');

/**
 * Text for XML content and attributes, without what XML cannot hold. A list is joined by commas first; any other value
 * comes back unchanged.
 */
export function xmlEscape(value: string | readonly unknown[]): string;
export function xmlEscape(value: unknown): unknown;
export function xmlEscape(value: unknown): unknown {
  const text = Array.isArray(value) ? String(value) : value;
  if (typeof text !== 'string') {
    vmLog.error('Unexpected input received in xmlEscape');
    return text;
  }
  const writable = dropUnwritable(text);
  return /[<>&'"]/.test(writable) ? writable.replace(/[<>&'"]/g, c => entities[c]) : writable;
}
