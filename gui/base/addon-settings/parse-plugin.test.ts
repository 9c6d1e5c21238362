/*
 * Checks that `parsePluginSource` finds the two declarations in a plugin's source, evaluates these
 * alone, and explains in words what is wrong with a faulty source.
 */
import {expect, it} from 'vitest';
import {parsePluginSource} from './parse-plugin';

const parse = (manifest: string, entry: string) =>
  parsePluginSource(`export const manifest = ${manifest}\nexport default ${entry}`);

it('reads the manifest and the entry function, and runs nothing else', () => {
  // Full of traps for a search by text: the declarations also stand in a comment, "export default"
  // is a name in the manifest, and braces occur in regular expressions and a template.
  const {manifest, entry} = parsePluginSource(`
    // The form is: export const manifest = {…}; export default function () {}
    import something from 'nowhere';
    globalThis.wasRun = true;
    export  const manifest={name: 'export default', sign: /[}]/.source};
    const between = 1;
    export default async ({addon}) => { const brace = /}/; return \`\${'}'}\` + brace.source + addon; }
    export const other = 5;`);
  expect(manifest).toEqual({name: 'export default', sign: '[}]'});
  // The assignment stands between no two words that are looked for, so it must not have run.
  expect((globalThis as any).wasRun).toBeUndefined();
  // The template gives "}", the regular expression's source another, and the argument "!". The
  // entry is async, so the expectation is returned for the test to wait for it.
  return expect(entry({addon: '!'})).resolves.toBe('}}!');
});

it.each([
  ['a function without parentheses', '{}', 'x => { return x; }'],
  ['a named function', '{};', 'function named() {}']
])('takes %s', (_, manifest, entry) => {
  expect(parse(manifest, entry).entry).toBeTypeOf('function');
});

it.each([
  ['export default function () {}', 'There is no "export const manifest = {...}"'],
  ['export const manifest = {}', 'There is no entry function "export default"'],
  [
    'export const manifest = {a: missing.b}; export default () => {}',
    'The manifest cannot be read: missing is not defined'
  ],
  ['export const manifest = null; export default () => {}', 'The manifest must be an object'],
  [
    'export const manifest = {}; export default function () {',
    'The entry function cannot be read: Unexpected token (1:56)'
  ],
  ['export const manifest = {}; export default 5', 'The default export must be a function']
])('says what is wrong with %s', (source, message) => {
  expect(() => parsePluginSource(source)).toThrow(message);
});
