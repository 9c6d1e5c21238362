/*
 * Turns the text of one file into scripts, declarations and errors. The header is blanked first,
 * then SourceParser reads a flat list of statements, line comments move to their statements, and
 * `assemble` sorts the rest. The comments have to move before sorting, because `withComments`
 * reads them from their owners. Errors that were survived gather in the SourceParser, and the
 * result holds that same array.
 */
import {headerEnd} from './bracket-check';
import {ParseError} from './parse-error';
import {SourceParser} from './source-parser';
import {parseStatement} from './statements';
import type {Declaration, ParsedSource, Statement} from './syntax';

type ScriptStatement = Exclude<Statement, Declaration>;

/**
 * The type guard `isDeclaration` rests on this set, and the compiler does not notice a missing
 * entry. Such a declaration would end up among the statements of a script.
 */
const DECLARATIONS = new Set<Statement['type']>([
  'useDecl',
  'importDecl',
  'varDecl',
  'watchDecl',
  'commentDecl',
  'platformDecl',
  'spriteDecl',
  'assetDecl'
]);

/**
 * Reads one source file. What cannot be read is left out and stands in `errors`; only an `import` outside of all braces
 * that is not finished makes the whole file fail. Without `attachLineComments`, `// text` is passed over.
 */
export function parseSource(
  text: string | null | undefined,
  {attachLineComments = true}: {attachLineComments?: boolean} = {}
): ParsedSource {
  const source = new SourceParser(withoutHeader(text ?? ''), parseStatement, attachLineComments);
  try {
    const statements = source.parseStatementList();
    return assemble(attachComments(statements), source);
  } catch (error) {
    if (!(error instanceof ParseError)) throw error;
    // The cursor still stands where reading stopped, which gives the error its place. Other kinds
    // of errors pass unchanged.
    const at = source.snapshot();
    throw new ParseError(error.message, error.hint, {line: source.lineAt(at), col: source.colAt(at)});
  }
}

/** The header is for the packer. Its line breaks stay, so that lines keep their numbers. */
function withoutHeader(text: string): string {
  const end = headerEnd(text);
  return text.slice(0, end).replace(/[^\n]+/g, '') + text.slice(end);
}

/** Hands comments that were written with "//" outside of all braces to the statement that they stand at. */
function attachComments(statements: Statement[]): Statement[] {
  const following: Array<Statement | null> = [];
  // Runs backwards so that each position learns the nearest statement below it that is no comment.
  // Several comments in a row get the same owner.
  for (let i = statements.length - 1, next = null; i >= 0; i--) {
    following[i] = next;
    if (statements[i].type !== 'commentDecl') next = statements[i];
  }
  let previous: Statement | null = null;
  return statements.filter((statement, i) => {
    if (statement.type !== 'commentDecl') {
      previous = statement;
      return true;
    }
    const owner = statement.anchor === 'next' ? following[i] : previous;
    // A comment stays a declaration if it was written as a `comment` statement, has no neighbour
    // on its side, or stands at a declaration, which has no place in a script.
    if (!statement.fromLineComment || !owner || isDeclaration(owner)) return true;
    const side = statement.anchor === 'next' ? 'leadingComments' : 'trailingComments';
    (owner[side] ??= []).push(statement);
    return false;
  });
}

function isDeclaration(statement: Statement): statement is Declaration {
  return DECLARATIONS.has(statement.type);
}

function assemble(statements: Statement[], source: SourceParser): ParsedSource {
  const result: ParsedSource = {
    calls: [],
    scripts: [],
    assets: {costumes: [], sounds: []},
    uses: [],
    imports: [],
    importNamespaces: new Map(),
    varDecls: [],
    watches: [],
    comments: [],
    platform: null,
    spriteProps: null,
    errors: source.errors
  };
  /** The statements outside of all braces that make up one script. */
  let loose: Statement[] = [];
  const closeLooseScript = () => {
    if (loose.length) result.scripts.push({kind: 'implicit', calls: loose, x: null, y: null});
    // A new array is needed, as the old one now belongs to the script.
    loose = [];
  };
  for (const statement of statements) {
    // Declarations do not end a loose script: in `move 10`, `var x = 1`, `show`, both blocks stay
    // together.
    if (isDeclaration(statement)) {
      addDeclaration(result, statement);
      continue;
    }
    const calls = withComments(statement);
    if (statement.type === 'procDef' || statement.type === 'whenScript' || statement.type === 'chainScript') {
      // Closing first keeps the scripts in the order of the text.
      closeLooseScript();
      const {x, y} = statement;
      result.scripts.push({kind: statement.type === 'procDef' ? 'def' : 'explicit', calls, x, y});
    } else {
      loose.push(...calls);
    }
  }
  closeLooseScript();
  result.calls = result.scripts.length === 1 ? result.scripts[0].calls : result.scripts.flatMap(({calls}) => calls);
  return result;
}

/** A statement, or what its braces hold, between its comments. */
function withComments(statement: ScriptStatement): Statement[] {
  const {leadingComments = [], trailingComments = []} = statement;
  // A definition stays one step with its body inside. A `when` script is unrolled into its hat and
  // body, and a `script` block into its body alone.
  let steps: Statement[] = [statement];
  if (statement.type === 'whenScript') steps = [statement.hat, ...statement.body];
  if (statement.type === 'chainScript') steps = statement.body;
  return leadingComments.length || trailingComments.length
    ? [...leadingComments, ...steps, ...trailingComments]
    : steps;
}

function addDeclaration(result: ParsedSource, declaration: Declaration): void {
  switch (declaration.type) {
    case 'useDecl':
      result.uses.push(declaration);
      break;
    case 'importDecl': {
      const {id, alias} = declaration;
      result.imports.push(id);
      // `plinken/json` gets the namespace `json` unless an alias is given. An id without a slash
      // is taken whole, since -1 + 1 is 0. If two imports share a namespace, the later one holds
      // it, but both stay in `imports`.
      result.importNamespaces.set(alias ?? id.slice(id.lastIndexOf('/') + 1), id);
      break;
    }
    case 'varDecl':
      result.varDecls.push(declaration);
      break;
    case 'watchDecl':
      result.watches.push(declaration);
      break;
    case 'commentDecl':
      result.comments.push(declaration);
      break;
    case 'platformDecl':
      result.platform = declaration;
      break;
    case 'spriteDecl':
      // Several sprite declarations add up, and the later one wins where both set a property.
      result.spriteProps = {...result.spriteProps, ...declaration.props};
      break;
    case 'assetDecl':
      result.assets[`${declaration.kind}s`].push(declaration.value);
  }
}
