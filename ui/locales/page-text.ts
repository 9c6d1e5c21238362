import type {MessageDescriptor} from 'react-intl';
import type {Messages} from './catalogue';

type Values = Record<string, unknown>;

let getMessages = (): Messages => ({});

/** The page says where the texts of its language stand. */
export function setPageMessages(messages: () => Messages): void {
  getMessages = messages;
}

/** Puts the values into their places; plurals and choices stay as they are written. */
export function fillText(text: string, values: Values = {}): string {
  return text.replace(/\{(\w+)\}/g, (place, name) => (Object.hasOwn(values, name) ? String(values[name]) : place));
}

/** A message in the page's language, for code outside the component tree. */
export function pageText({id, defaultMessage}: MessageDescriptor, values?: Values): string {
  return fillText(getMessages()[id!] ?? defaultMessage ?? id, values);
}
