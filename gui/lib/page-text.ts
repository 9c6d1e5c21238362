import type {MessageDescriptor} from 'react-intl';
import {AddonHooks} from '../addons/hooks';

type Values = Record<string, unknown>;

/** Puts the values into their places; plurals and choices stay as they are written. */
export function fillText(text: string, values: Values = {}): string {
  return Object.entries(values).reduce((filled, [name, value]) => filled.replaceAll(`{${name}}`, String(value)), text);
}

/** A message in the page's language, for code outside the component tree. */
export function pageText({id, defaultMessage}: MessageDescriptor, values?: Values): string {
  const messages = AddonHooks.appStateStore?.getState().locales.messages ?? {};
  return fillText(messages[id!] ?? defaultMessage ?? id, values);
}
