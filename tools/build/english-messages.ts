import type {Plugin} from 'vite';
// @ts-expect-error A tool without types.
import {collectMessages} from '../messages.mjs';

const name = 'english-messages';

/** `import messages from 'english-messages'` gives all English texts by their ids. Elsewhere they stand where they are shown. */
export function englishMessages(): Plugin {
  return {
    name,
    resolveId: id => (id === name ? `\0${name}` : null),
    load(id) {
      if (id !== `\0${name}`) return null;
      const messages: Map<string, {text: string}> = collectMessages();
      return `export default ${JSON.stringify(Object.fromEntries(Array.from(messages, ([key, {text}]) => [key, text])))};`;
    }
  };
}
