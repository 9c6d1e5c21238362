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

/** Finer rules inside what the table allows. */
const ONLY_PARTLY = {
  'addons-page': [
    {regex: '^(\\.\\./)+gui/([^/]+$|[^a]|addons/[^/]+/)'},
    {
      group: [
        '**/gui/addons/*',
        '!**/gui/addons/{addon-manifests,addon-texts,custom-plugins,manifest,parse-plugin,settings-store}'
      ]
    }
  ].map(pattern => ({
    ...pattern,
    message: 'Of gui, this page shares only the catalogue, the settings and the plugins.'
  }))
};

const folders = Object.keys(MAY_IMPORT);
const layers = Object.entries(MAY_IMPORT).map(([folder, allowed]) => {
  const forbidden = folders.filter(other => other !== folder && !allowed.split(' ').includes(other));
  const layer = {
    regex: `^(\\.\\./)+(${forbidden.join('|')})/`,
    message: `${folder} may import only ${allowed || 'itself'}: see oxlint.config.mjs.`
  };
  return {
    files: [`${folder}/**`],
    rules: {'no-restricted-imports': ['error', {patterns: [layer, ...(ONLY_PARTLY[folder] ?? [])]}]}
  };
});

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
