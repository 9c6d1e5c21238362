import type {EmitOptions} from '../emit/emitted';
import {didYouMean} from '../parser/suggest-name';
import type {Call} from '../parser/syntax';
import {functionWords, isOpcode, statementWords} from '../words';
import type {Stack} from './project-build';
import {visitStatements} from './visit-syntax';

const words = [...new Set([...statementWords, ...functionWords].map(({word}) => word))];

/**
 * Finds what was typed wrong, such as `mvoe 10`. It is built as it stands, since old versions must open, but its blocks do
 * nothing. The project itself never writes these forms.
 */
export function findUnknownWords(
  {calls}: Stack,
  {identToProccode, proceduresMapForTarget}: EmitOptions,
  procedures: readonly string[],
  report: (message: string, line: number | undefined) => void
): void {
  const callNames = procedures.map(name => `@${name}`);
  let lastLine: number | undefined;
  const reportWord = (word: string, line: number | undefined): void => {
    // What stands behind such a word counts as further statements.
    if (line !== lastLine)
      report(`'${word}' is no block${didYouMean(word, [...words, ...callNames], name => name)}`, line);
    lastLine = line;
  };
  const [first, second] = calls.filter(({type}) => type !== 'commentDecl');
  visitStatements(calls, {
    statement(call) {
      // A block with a value may lie beside the scripts.
      const word = loneWord(call) ?? (call === first && !second ? null : subtractedWord(call));
      if (word !== null) reportWord(word, call.line);
    },
    call({callee, args}) {
      if (callee.type === 'opcode' && callee.line !== undefined && !isOpcode(callee.name)) {
        reportWord(callee.name, callee.line);
      }
      if (callee.type !== 'procedureCall') return;
      const {name, line} = callee;
      const count = proceduresMapForTarget!.get(identToProccode!.get(name) ?? '')?.length;
      if (count === undefined) {
        report(`no sprite defines '@${name}'${didYouMean(`@${name}`, callNames, other => other)}`, line);
      } else if (args.length > count) {
        report(`too many arguments for '@${name}': ${args.length} instead of ${count}`, line);
      }
    }
  });
}

/** What stands there in place of a statement. */
function loneWord({callee, args: [value]}: Call): string | null {
  if (callee.type !== 'opcode' || callee.name !== '__bare_value' || callee.line !== undefined) return null;
  const [name] = value.kind === 'keyed' && value.value?.type === 'array' ? value.value.value : [''];
  return String(name);
}

/** `mvoe -10` reads as a difference. */
function subtractedWord({callee, args: [left]}: Call): string | null {
  const isDifference = callee.type === 'opcode' && callee.name === 'operator_subtract' && callee.line === undefined;
  return isDifference && left.kind === 'keyed' && left.value?.type === 'ident' ? left.value.name : null;
}
