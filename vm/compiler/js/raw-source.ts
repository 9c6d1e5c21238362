/**
 * Text that a project's author wrote runs when its block does, and not before. A text that closes the function around
 * it would run as soon as the project loads, so only one that is whole by itself gets into a script.
 */

const GeneratorFunction = function* () {}.constructor as FunctionConstructor;

export function isExpression(source: string, inGenerator: boolean): boolean {
  // No text closes both kinds of bracket.
  return parses(`return (${source}\n)`, inGenerator) && parses(`return [${source}\n]`, inGenerator);
}

export function isStatements(source: string, inGenerator: boolean): boolean {
  return parses(source, inGenerator);
}

function parses(body: string, inGenerator: boolean): boolean {
  try {
    return Boolean(new (inGenerator ? GeneratorFunction : Function)(body));
  } catch {
    return false;
  }
}
