import {defineConfig} from 'oxlint';

/** What may import what: each folder, and the folders below it that it may use. A new folder is a new line. */
const MAY_IMPORT = {
  common: '',
  platform: 'common',
  project: 'common platform',
  'costume-image': 'common platform',
  ui: 'common',
  storage: 'common platform project costume-image',
  serialization: 'common platform project costume-image storage',
  'text-language': 'common platform project costume-image storage serialization',
  vm: 'common platform project costume-image storage serialization',
  player: 'common platform project costume-image storage serialization vm ui',
  paint: 'common platform costume-image ui',
  gui: 'common platform project costume-image storage serialization text-language vm player ui paint',
  packager: 'common platform project costume-image storage serialization vm player ui',
  settings: 'common ui',
  'addons-page': 'common ui gui',
  'src-main': 'common platform',
  'src-bridges': 'common',
  'src-renderer':
    'common platform project costume-image storage serialization vm player ui gui packager settings addons-page src-bridges'
};

/** The floors of the editor page, from the ground up. Each may use those below it. */
const FLOORS = ['base', 'opening-and-saving', 'panes', 'features', 'page'];

/** Relative imports of folders: static ones, `import()` and types. */
const forbid = (folders, message) => ({regex: `^(\\.\\./)+(${folders.join('|')})/`, message});
const only = (files, ...patterns) => ({files: [files], rules: {'no-restricted-imports': ['error', {patterns}]}});

const folders = Object.keys(MAY_IMPORT);
const layerOf = folder => {
  const allowed = MAY_IMPORT[folder];
  const forbidden = folders.filter(other => other !== folder && !allowed.split(' ').includes(other));
  return forbid(forbidden, `${folder} may import only ${allowed || 'itself'}: see oxlint.config.mjs.`);
};
const layers = [
  ...folders.map(folder => only(`${folder}/**`, layerOf(folder))),
  // The rule for a floor takes the place of the one for its folder.
  ...FLOORS.slice(0, -1).map((floor, i) =>
    only(
      `gui/${floor}/**`,
      layerOf('gui'),
      forbid(FLOORS.slice(i + 1), `${floor} may import only what stands below it: see oxlint.config.mjs.`)
    )
  ),
  only('addons-page/**', layerOf('addons-page'), {
    group: ['**/gui/**', '!**/gui/base/addon-settings/*'],
    message: 'Of gui, this page shares only the settings of the addons.'
  })
];

export default defineConfig({
  plugins: ['typescript', 'import', 'react', 'unicorn', 'oxc'],
  categories: {correctness: 'error'},
  ignorePatterns: ['dist', 'node_modules', '.cache'],
  rules: {
    'import/no-cycle': ['error', {ignoreTypes: true}],
    'typescript/no-explicit-any': 'off',
    eqeqeq: ['error', 'always', {null: 'ignore'}],
    'no-unused-vars': ['error', {args: 'none', caughtErrors: 'none', varsIgnorePattern: '^_$'}],
    'no-unused-private-class-members': 'off',
    'react/incompatible-library': 'off',
    'typescript/no-this-alias': 'off',
    'unicorn/no-useless-spread': 'off',
    'unicorn/no-unnecessary-await': 'off'
  },
  overrides: [...layers, {files: ['**/*.app.test.ts', '**/*.bench.ts'], rules: {'no-restricted-imports': 'off'}}]
});
