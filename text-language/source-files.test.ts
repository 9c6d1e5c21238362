/*
 * Runs the search for sources and the reading of headers against texts held in memory. Each case
 * of the search adds its import lists to the same tree and names the paths it expects, in order.
 */
import {expect, it} from 'vitest';
import {collectSourceFiles, readFileHeader} from './source-files';

/** A file system of texts by path. */
function filesOf(texts: Record<string, string>) {
  // Paths get the root /p in front, which slice(3) in readFile takes off again.
  const paths = Object.keys(texts).map(path => `/p/${path}`);
  // Folders exist through the files beneath them, so an empty one cannot occur.
  const isFolder = (path: string): boolean => paths.some(other => other.startsWith(`${path}/`));
  return {
    readFile: async (path: string) => texts[path.slice(3)] as any,
    readdir: async (folder: string) => [
      ...new Set(
        paths.filter(path => path.startsWith(`${folder}/`)).map(path => path.slice(folder.length + 1).split('/')[0])
      )
    ],
    exists: async (path: string) => paths.includes(path) || isFolder(path),
    isDirectory: async (path: string) => isFolder(path)
  };
}

/**
 * late.plinken stays a source because its marker begins behind the first 512 characters, where the
 * search for it ends. The marker in notes.plinken lies within them.
 */
const scripts = {
  'Stage/main.plinken': '',
  'Sprite1/main.plinken': '',
  'Sprite1/events/when_flag.plinken': '',
  'Sprite1/old.ignore.plinken': '',
  'Sprite1/.old/x.plinken': '',
  'Sprite1/notes.plinken': '// plinken:ignore',
  'Sprite1/late.plinken': `${' '.repeat(513)}// plinken:ignore`,
  'assets/x.plinken': '',
  '.git/x.plinken': '',
  'alone.plinken': ''
};

// In the third case the commented line does not match, the project's own list has been read
// already when the sprite imports it, and ../../out.plinken resolves to a path outside /p.
it.each([
  [
    'all sources in folders of targets',
    {},
    null,
    ['Sprite1/events/when_flag', 'Sprite1/late', 'Sprite1/main', 'Stage/main']
  ],
  ['only folders of known targets', {}, {targets: [{name: 'Stage', isStage: true}]}, ['Stage/main']],
  [
    'what import lists name, in their order and each once',
    {
      'index.plinken': `import 'Sprite1/index.plinken';\n// import "Stage/main.plinken"\nimport "Stage/main.plinken"`,
      'Sprite1/index.plinken': 'import "late.plinken";\nimport "../index.plinken"\nimport "../../out.plinken"'
    },
    null,
    ['Sprite1/late', 'Stage/main']
  ],
  [
    'what the lists of targets name, where the project has none',
    {'Sprite1/index.plinken': 'import "main.plinken"'},
    null,
    ['Sprite1/main']
  ]
])('finds %s', async (_, lists, manifest, expected) => {
  const {files, fromIndex} = await collectSourceFiles(filesOf({...scripts, ...lists}), '/p', manifest as any);
  expect(files.map(({fPath}) => fPath)).toEqual(expected.map(path => `/p/${path}.plinken`));
  expect(fromIndex).toBe(Object.keys(lists).length > 0);
  const inFolder = files.find(({sourceRel}) => sourceRel.startsWith('events'));
  if (inFolder) expect(inFolder).toMatchObject({targetDir: 'Sprite1', hatDir: 'events'});
});

it('reads what the header says of the first script', () => {
  // topBlockId stands behind the first end of a comment and is not read.
  expect(readFileHeader('/**\n * target: A: b\n * hatOpcode : x_y\n * pos: -40,120\n */\n * topBlockId: z')).toEqual({
    hatOpcode: 'x_y',
    topBlockId: undefined,
    x: -40,
    y: 120
  });
  // A blank after the comma does not fit the pattern of pos, so neither number is taken.
  expect(readFileHeader('/**\n * pos: 10, 20\n */')).toMatchObject({x: null, y: null});
  expect(readFileHeader(' /** * pos: 1,2 */')).toBeNull();
});
