import type {Messages} from '../../ui/locales/catalogue';

let english: Messages = {};

/** The editor's English texts stand where they are shown. Only addons ask for them by their ids. */
export async function loadEnglishMessages(): Promise<void> {
  english = (await import('english-messages')).default;
}

/** `messages` are those of the editor's language. */
export const editorMessage = (messages: Messages, id: string): string => messages[id] ?? english[id] ?? '';
