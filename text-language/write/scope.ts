import type {BlockEntry} from '../../serialization/sb3/format';
import {functionWords, isOpcode, keywords, listMethods} from '../words';
import type {ScriptContext} from './context';
import {isFreeName, isIdentifier, isReserved, quote} from './names';

const functionNames = new Set([...functionWords.map(({word}) => word), 'min', 'max']);

/** How variables, lists and blocks are called in one script, so that the reader finds the same ones. */
export class Scope {
  constructor(private readonly context: ScriptContext) {}

  private isParameter(name: string): boolean {
    return this.context.parameters.some(({ident}) => ident === name);
  }

  /** Whether a bare name would mean this variable and nothing else. */
  private isBare(name: string, asValue: boolean): boolean {
    const {taken, ownNames, lists} = this.context;
    if (!isFreeName(name) || taken.has(name) || ownNames.has(name)) return false;
    return !asValue || !(lists.has(name) || this.isParameter(name));
  }

  /** Whether the name alone leads to the variable or list. Ids that lead nowhere go by the name, too. */
  isKnown(kind: 'variables' | 'lists', name: unknown, id: unknown): name is string {
    const {ids, [kind]: known} = this.context;
    return typeof name === 'string' && (!ids.has(id as string) || known.get(name) === id);
  }

  /** The script's own name of a variable that belongs to it. */
  private ownName(name: string): string | undefined {
    const local = this.context.locals.get(name);
    return local !== undefined && this.context.ownNames.has(local) ? local : undefined;
  }

  /** A variable as a value. */
  variable(name: string, id: unknown): string {
    const local = this.ownName(name);
    if (local !== undefined) return local;
    if (!this.isKnown('variables', name, id)) return `var(${quote(name)}, ${quote(String(id))})`;
    return this.isBare(name, true) ? name : `vars[${quote(name)}]`;
  }

  /** A variable that gets a value; null when its name would lead to another one. */
  assigned({fields}: BlockEntry): {text: string; local?: string} | null {
    const [name, id] = fields?.VARIABLE ?? [];
    const local = this.ownName(name);
    if (local !== undefined) return {text: local, local};
    if (!this.isKnown('variables', name, id)) return null;
    return {text: this.isBare(name, false) ? name : `vars[${quote(name)}]`};
  }

  /** The list of the block's one list field; null when the name would lead to another list. */
  list({fields}: BlockEntry): string | null {
    const [name, id] = fields?.LIST ?? [];
    if (!this.isKnown('lists', name, id)) return null;
    return isFreeName(name) ? name : `lists[${quote(name)}]`;
  }

  /** A block's name in front of its arguments; null when it would be read as something else. */
  callee(opcode: string): string | null {
    const [, prefix, rest] = /^([A-Za-z][A-Za-z0-9]*)_(\w+)$/.exec(opcode) ?? [];
    if (prefix === undefined || !isIdentifier(rest)) {
      const isWord = keywords.has(opcode) || isReserved(opcode) || functionNames.has(opcode);
      return isIdentifier(opcode) && isOpcode(opcode) && !isWord ? opcode : null;
    }
    // "sound" begins a statement only in front of a quoted name.
    const isWord = isReserved(prefix) || (keywords.has(prefix) && prefix !== 'sound');
    return isWord || this.isMethod(prefix, rest) ? null : `${prefix}.${rest}`;
  }

  /** As in `items.add(…)`, `text.letter(…)` and `json.get(…)`. */
  private isMethod(name: string, method: string): boolean {
    const {lists, variables, ownNames, taken} = this.context;
    if (taken.has(name) || (lists.has(name) && listMethods.has(method))) return true;
    return method === 'letter' && (variables.has(name) || ownNames.has(name) || this.isParameter(name));
  }
}
