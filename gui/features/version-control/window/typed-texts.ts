import {Listeners} from '../../../../common/listeners';

/** What is typed and chosen on the pages, for as long as the window is open. */
export interface TypedTexts {
  get(name: string): string | undefined;
  set(name: string, text: string): void;
  subscribe(listener: () => void): () => void;
}

export function makeTypedTexts(): TypedTexts {
  const texts = new Map<string, string>();
  const listeners = new Listeners();
  return {
    get: name => texts.get(name),
    set(name, text) {
      texts.set(name, text);
      listeners.tell();
    },
    subscribe: listeners.subscribe
  };
}
