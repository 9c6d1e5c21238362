import {localeLoaders, type Messages} from '../../../ui/locales/catalogue';

let english: Messages = {};

/** Only addons ask for texts by their ids. */
export async function loadEnglishMessages(): Promise<void> {
  english = await localeLoaders.en();
}

/** `messages` are those of the editor's language. */
export const editorMessage = (messages: Messages, id: string): string => messages[id] ?? english[id] ?? '';
