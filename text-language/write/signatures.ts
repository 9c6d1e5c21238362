import {defaultProccode} from '../emit/emit-script';
import {ParseError} from '../parser/parse-error';
import {SourceParser} from '../parser/source-parser';
import {parseSignature, parseStatement} from '../parser/statements';
import type {ProcDef} from '../parser/syntax';

/** How a source calls a custom block and its inputs. */
export interface Signature extends Pick<ProcDef, 'ident' | 'params'> {
  /** What the block shows. */
  proccode: string;
}

/** The custom blocks that a source defines. Their scripts are not read, which would take much longer. */
export function signaturesIn(text: string): Signature[] {
  const source = new SourceParser(text, parseStatement, false);
  return Array.from(text.matchAll(/^[ \t]*def(?=\s*@)/gm)).flatMap(({0: word, index}) => {
    source.restore(index + word.length);
    try {
      const {ident, params, proccode} = parseSignature(source);
      return {ident, params, proccode: proccode ?? defaultProccode(ident, params.length)};
    } catch (error) {
      if (error instanceof ParseError) return [];
      throw error;
    }
  });
}
