/*
 * Checks the names derived from a project's file name, and which settings count as able to run
 * foreign code.
 */
import {expect, test} from 'vitest';
import {
  DEFAULT_OPTIONS,
  getDefaultPackageNameFromFileName,
  getWindowTitleFromFileName,
  usesUnsafeOptions,
  type PackagerOptions
} from './options';

// The package name ends at the first dot, the title at the last one. A title in another script
// gets a digest, even if a hyphen is left over as in "游戏 - 2". The last row writes one letter in
// two ways, which must give one name.
test.each([
  ['My Game 2.sb3', 'my-game', 'My Game 2'],
  ['a.b.sb3', 'a', 'a.b'],
  ['', 'packaged-project', 'Packaged Project'],
  ['   .sb3', 'packaged-project', 'Packaged Project'],
  ['2024.sb3', 'packaged-project', '2024'],
  ['游戏 A.sb3', 'a', '游戏 A'],
  ['游戏.sb3', 'packaged-project-ba08216f', '游戏'],
  ['游戏 - 2.sb3', 'packaged-project-12e4a1c6', '游戏 - 2'],
  ['が.sb3', getDefaultPackageNameFromFileName('か\u3099'), 'が']
])('the file %j gives the package %j and the title %j', (file, packageName, title) => {
  expect(getDefaultPackageNameFromFileName(file)).toBe(packageName);
  expect(getWindowTitleFromFileName(file)).toBe(title);
});

// Any departure from the default counts, whatever it contains, so even an emptied policy is
// reported.
test.each<[string, boolean, (options: PackagerOptions) => void]>([
  ['nothing', false, () => {}],
  ['looks and target', false, options => Object.assign(options, {turbo: true, target: 'zip'})],
  ['a style sheet', true, options => (options.custom.css = 'b {}')],
  ['a script', true, options => (options.custom.js = 'run()')],
  ['a policy', true, options => (options.custom.csp = '')],
  ['an extension', true, options => options.extensions.push('https://example.org/a.js')],
  ['cloud variables that run code', true, options => (options.cloudVariables.unsafeCloudBehaviors = true)]
])('settings that change %s can run foreign code: %s', (_, unsafe, change) => {
  const options = DEFAULT_OPTIONS();
  change(options);
  expect(usesUnsafeOptions(options)).toBe(unsafe);
  // The change above must not reach the next record of defaults through a shared nested object.
  expect(usesUnsafeOptions(DEFAULT_OPTIONS())).toBe(false);
});
