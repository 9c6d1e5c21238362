/*
 * Checks the table of packages from three sides: names are resolved through a file's imports, the
 * definitions found by pattern match those the parser reads, and a project that uses packages
 * returns to imports when written as text.
 */
import {expect, it} from 'vitest';
import {parseSource} from '../parser/parse-source';
import {writeProjectToPlinkenTree} from '..';
import {MemoryFiles} from '../memory-files';
import {buildProjectFiles} from '../pack/build-sb3';
import {orderPackageImports, resolvePackageCall, stdlibPackages, stdlibProcedureIndex} from './packages';

it('Packages are found by the name under which a file imports them', () => {
  const imports = new Map([
    ['data', 'plinken/json'],
    ['other', 'my/package']
  ]);
  expect(resolvePackageCall(imports, 'data', 'get_from')).toEqual({
    moduleId: 'plinken/json',
    ident: 'plinken_json_get_from'
  });
  expect(resolvePackageCall(imports, 'data', 'nope')).toEqual({moduleId: 'plinken/json', ident: null});
  // The package's own name does not count here, because this file imports it as data.
  expect(resolvePackageCall(imports, 'json', 'get_from')).toBeNull();
  expect(resolvePackageCall(imports, 'other', 'x')).toBeNull();
  expect(stdlibProcedureIndex.get('plinken_strings_join')).toEqual({namespace: 'strings', method: 'join'});
  expect(orderPackageImports(['plinken/strings', 'unknown', 'plinken/strings'])).toEqual(['plinken/strings']);
});

it('Every definition of the packages is read', () => {
  // The parser's names must equal those of the index in order too. A call that defines nothing
  // would put false into the list and fail the test.
  const found = [...stdlibPackages.values()].flatMap(({source}) => {
    const {errors, scripts} = parseSource(source, {attachLineComments: false});
    expect(errors).toEqual([]);
    return scripts.flatMap(({calls}) => calls.map(call => call.type === 'procDef' && call.ident));
  });
  expect(found).toEqual([...stdlibProcedureIndex.keys()]);
});

it('Copied definitions become an import again, and nothing else', async () => {
  const text = 'import "plinken/json"\nimport "plinken/strings"\nsay json.set("a", strings.chr(65), "{}")';
  const files = await buildProjectFiles({fs: new MemoryFiles({'/p/Cat/main.plinken': text}), dir: '/p'});
  const tree = new MemoryFiles();
  await writeProjectToPlinkenTree({files, fs: tree, dir: '/p'});
  const written = tree.files.get('/p/Cat/main.plinken') as string;
  expect(written).toContain('import "plinken/json";\nimport "plinken/strings";\n');
  // The pattern runs to the end of the text, so a copied definition left behind the script would
  // not match; the count below covers those before it.
  expect(written).toMatch(/\n\nscript at 0,0 \{\n {2}say json\.set\("a", strings\.chr\(65\), \{\}\);\n\}\n$/);
  expect(written.match(/^(script|def) /gm)).toHaveLength(1);
});
