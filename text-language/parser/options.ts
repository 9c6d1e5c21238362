import type {SourceParser} from './source-parser';

/** What may follow a word, each with what it does. */
type Options = Record<string, (source: SourceParser) => void>;

/** Takes options in any order until something else comes. */
export function parseOptions(source: SourceParser, options: Options): void {
  for (;;) {
    const saved = source.snapshot();
    const word = source.tryIdentifier();
    if (word === null || !Object.hasOwn(options, word)) {
      source.restore(saved);
      return;
    }
    options[word](source);
  }
}
