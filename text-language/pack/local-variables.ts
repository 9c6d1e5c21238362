import type {Stack} from './project-build';

/**
 * For each script, the names that it declares with `local` → the full names of the variables behind them. Scripts that
 * were copied with such a variable share it, and it is `isTaken` for all others.
 */
export function nameLocalVariables(
  stacks: readonly Stack[],
  isTaken: (name: string) => boolean
): Array<Map<string, string>> {
  const prefixes = stacks.some(({locals}) => locals.size) ? stackPrefixes(stacks) : [];
  const fullName = (prefix: string, name: string): string => {
    const full = `!local_${prefix}_${name}`;
    return isTaken(full) ? fullName(`${prefix}x`, name) : full;
  };
  return stacks.map(({locals}, i) => new Map(Array.from(locals, name => [name, fullName(prefixes[i], name)])));
}

/** A short name for each script, such as "flagclicked" or "flagclicked2". */
function stackPrefixes(stacks: readonly Stack[]): string[] {
  const bases = stacks.map(baseName);
  const uses = new Map<string, number>();
  for (const base of bases) {
    for (let end = 1; end <= base.length; end++) {
      const beginning = base.slice(0, end);
      uses.set(beginning, (uses.get(beginning) ?? 0) + 1);
    }
  }
  const taken = new Map<string, number>();
  return bases.map(base => {
    let end = 1;
    while (end < base.length && uses.get(base.slice(0, end))! > 1) end++;
    const prefix = base.slice(0, end);
    const count = (taken.get(prefix) ?? 0) + 1;
    taken.set(prefix, count);
    return count === 1 ? prefix : prefix + count;
  });
}

function baseName({calls, hatOpcode}: Stack): string {
  const first = calls.find(({type}) => type !== 'commentDecl');
  let name = hatOpcode ?? 'script';
  if (first?.type === 'procDef') name = first.ident;
  else if (!hatOpcode && first?.type === 'call' && first.callee.type === 'opcode') name = first.callee.name;
  return name.replace(/^(event_when|control_)/, '').replace(/[^A-Za-z0-9]/g, '') || 'script';
}
