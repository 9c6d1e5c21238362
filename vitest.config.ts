import {defineConfig} from 'vitest/config';
import type {Reporter} from 'vitest/node';
import {scopedClassName} from './vite.config';

const exclude = ['**/node_modules/**', '**/dist/**', '**/.cache/**'];
const shared = {css: {modules: {generateScopedName: scopedClassName}}};
/** On a busy machine everything comes, only later. Waits are as long as Playwright's own. */
const patient = {expect: {poll: {timeout: 30_000}}, testTimeout: 300_000, hookTimeout: 120_000};
/** Real browsers stumble at times. What passes only at the second try is named, as it wants mending, too. */
const withBrowser = {exclude, globalSetup: 'testing/browser.ts', retry: 1};
const unsteady: Reporter = {
  onTestCaseResult(test) {
    if (test.diagnostic()?.flaky)
      console.log(`Only at the second try: ${test.module.relativeModuleId}, ${test.fullName}`);
  }
};

/**
 * unit: *.test.ts, plain Node. browser: *.browser.test.ts, modules loaded into a real page (testing/browser.ts).
 * app: *.app.test.ts, the built application driven as its user would.
 */
export default defineConfig({
  test: {
    reporters: ['default', unsteady],
    projects: [
      {
        ...shared,
        test: {
          ...patient,
          name: 'unit',
          include: ['**/*.test.{ts,tsx}'],
          exclude: [...exclude, '**/*.browser.test.ts', '**/*.app.test.ts']
        }
      },
      {
        ...shared,
        test: {...patient, ...withBrowser, name: 'browser', include: ['**/*.browser.test.ts'], maxWorkers: 3}
      },
      {...shared, test: {...patient, ...withBrowser, name: 'app', include: ['**/*.app.test.ts'], maxWorkers: 2}}
    ]
  }
});
