import {vmLog} from './logger';

const entities: Record<string, string> = {'<': '&lt;', '>': '&gt;', '&': '&amp;', "'": '&apos;', '"': '&quot;'};

/** Text for XML content and attributes. A list is joined by commas first; any other value comes back unchanged. */
export function xmlEscape(value: string | readonly unknown[]): string;
export function xmlEscape(value: unknown): unknown;
export function xmlEscape(value: unknown): unknown {
  const text = Array.isArray(value) ? String(value) : value;
  if (typeof text !== 'string') {
    vmLog.error('Unexpected input received in xmlEscape');
    return text;
  }
  return /[<>&'"]/.test(text) ? text.replace(/[<>&'"]/g, c => entities[c]) : text;
}
