import {defineCommand, type Bash} from 'just-bash/browser';

/**
 * The shell's own `read` and `mapfile` take each byte for a letter, and Chinese has three of them: what they have read does not
 * match anything. Lines with them call these functions in their place.
 */
const NAMES: Record<string, string> = {read: '__read', mapfile: '__mapfile', readarray: '__mapfile'};
const FUNCTIONS = [
  '__read() { builtin read "$@"; __decode $?; }',
  // Lists can only be reached from the shell.
  '__decode_list() { eval "for __i in \\"\\${!$1[@]}\\"; do __v=\\${$1[__i]}; __decode 0; $1[__i]=\\$__v; done"; unset __i __v; }',
  '__read_list() { builtin read "$@"; __decode $?; local s=$?; while [ $# -gt 1 ]; do [[ $1 == -*a ]] && __decode_list "$2"; shift; done; return $s; }',
  '__mapfile() { builtin mapfile "$@" || return; [[ $# -gt 0 && ${!#} == [A-Za-z_]* ]] || set MAPFILE; __decode_list "${!#}"; }'
]
  .map(text => `${text}; `)
  .join('');

const decoder = new TextDecoder('utf-8', {fatal: true});

function decode(value: string): string {
  if (!/[\u0080-\u00ff]/.test(value) || /[^\0-\u00ff]/.test(value)) return value;
  try {
    return decoder.decode(Uint8Array.from(value, character => character.charCodeAt(0)));
  } catch {
    return value;
  }
}

/** Ends with the status that it is given. */
export const decodeCommand = defineCommand('__decode', async ([status], {env}) => {
  for (const [name, value] of env) if (decode(value) !== value) env.set(name, decode(value));
  return {stdout: '', stderr: '', exitCode: Number(status)};
});

function renameCommands(node: any): void {
  if (typeof node !== 'object' || node === null) return;
  const word = node.type === 'SimpleCommand' ? node.name?.parts[0] : null;
  if (word && node.name.parts.length === 1 && Object.hasOwn(NAMES, word.value)) {
    const isList = word.value === 'read' && node.args.some(({parts}: any) => /^-\w*a$/.test(parts[0]?.value));
    word.value = isList ? '__read_list' : NAMES[word.value];
  }
  Object.values(node).forEach(renameCommands);
}

/** The line as the shell has to run it. */
export function withTextReaders(shell: Bash, line: string): string {
  if (!/\b(read|mapfile|readarray)\b/.test(line)) return line;
  shell.registerTransformPlugin({
    name: 'text readers',
    transform({ast}) {
      renameCommands(ast);
      return {ast};
    }
  });
  return FUNCTIONS + line;
}
