import {IntlMessageFormat} from 'intl-messageformat';

/** A message by its id, with the text to show where no translation has it. */
export interface MessageDescriptor {
  id: string;
  default: string;
  description?: string;
}

let currentLocale = 'en';
let translations: Record<string, string> = {};

/** Sets the language of all later texts. */
export function setMessages(locale: string, messages: Record<string, string>): void {
  currentLocale = locale;
  translations = messages;
}

export function getMessageLocale(): string {
  return currentLocale;
}

/** The text of a message descriptor; anything else comes back unchanged. */
export function formatIfDescriptor(
  message: unknown,
  values: Record<string, unknown> = {},
  locale = currentLocale
): any {
  if (!isDescriptor(message)) return message;
  const text = Object.hasOwn(translations, message.id) ? translations[message.id] : message.default;
  try {
    return String(
      new IntlMessageFormat(text, locale.toLowerCase(), undefined, {ignoreTag: true}).format(
        values as Record<string, string>
      )
    );
  } catch {
    // A broken translation, or a value that the caller leaves out.
    return text;
  }
}

function isDescriptor(message: unknown): message is MessageDescriptor {
  const {id, default: text} = (message ?? {}) as Partial<MessageDescriptor>;
  return typeof message === 'object' && Boolean(id) && Boolean(text);
}
