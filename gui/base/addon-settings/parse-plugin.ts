import {parseExpressionAt, tokenizer, type Options} from 'acorn';
import {errorText} from '../../../common/error-text';
import {pageText} from '../../../ui/locales/page-text';

export interface ParsedPlugin {
  manifest: Record<string, unknown>;
  entry: (...args: unknown[]) => unknown;
}

const options: Options = {ecmaVersion: 'latest', sourceType: 'module'};

/**
 * Reads "export const manifest = {…}" and "export default function …" of a plugin's source. Only these two expressions
 * are evaluated; everything else is ignored. Errors are written for the user.
 */
export function parsePluginSource(source: string): ParsedPlugin {
  const declaration = findAfter(source, 0, ['export', 'const', 'manifest', '=']);
  if (declaration === null) {
    throw new Error(
      pageText({id: 'vn.plugins.noManifest', defaultMessage: 'There is no "export const manifest = {...}"'})
    );
  }
  const [manifest, end] = evaluate(source, declaration, message =>
    pageText({id: 'vn.plugins.badManifest', defaultMessage: 'The manifest cannot be read: {message}'}, {message})
  );
  if (typeof manifest !== 'object' || manifest === null) {
    throw new Error(pageText({id: 'vn.plugins.manifestIsNoObject', defaultMessage: 'The manifest must be an object'}));
  }
  const start = findAfter(source, end, ['export', 'default']);
  if (start === null) {
    throw new Error(
      pageText({id: 'vn.plugins.noEntry', defaultMessage: 'There is no entry function "export default"'})
    );
  }
  const [entry] = evaluate(source, start, message =>
    pageText({id: 'vn.plugins.badEntry', defaultMessage: 'The entry function cannot be read: {message}'}, {message})
  );
  if (typeof entry !== 'function') {
    throw new Error(
      pageText({id: 'vn.plugins.entryIsNoFunction', defaultMessage: 'The default export must be a function'})
    );
  }
  return {manifest: manifest as Record<string, unknown>, entry: entry as ParsedPlugin['entry']};
}

/** The place behind these words. Comments and texts may hold them too. */
function findAfter(source: string, from: number, words: readonly string[]): number | null {
  let met = 0;
  try {
    for (const {start, end} of tokenizer(source.slice(from), options)) {
      const word = source.slice(from + start, from + end);
      met = word === words[met] ? met + 1 : word === words[0] ? 1 : 0;
      if (met === words.length) return from + end;
    }
  } catch {
    // What is no code holds no declaration.
  }
  return null;
}

/** The value of the expression that begins there, and where it ends. */
function evaluate(source: string, from: number, explain: (message: string) => string): [value: unknown, end: number] {
  try {
    const {start, end} = parseExpressionAt(source, from, options);
    return [new Function(`"use strict"; return (${source.slice(start, end)}\n);`)(), end];
  } catch (error) {
    throw new Error(explain(errorText(error)), {cause: error});
  }
}
