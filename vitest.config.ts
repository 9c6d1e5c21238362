import {defineConfig} from 'vitest/config';
import {scopedClassName} from './vite.config';

const exclude = ['**/node_modules/**', '**/dist/**', '**/.cache/**'];
const shared = {css: {modules: {generateScopedName: scopedClassName}}};

/**
 * unit: *.test.ts, plain Node. browser: *.browser.test.ts, modules loaded into a real page (testing/browser.ts).
 * app: tests/*.app.test.ts, the built application driven as its user would.
 */
export default defineConfig({
  test: {
    projects: [
      {...shared, test: {name: 'unit', include: ['**/*.test.{ts,tsx}'],
        exclude: [...exclude, '**/*.browser.test.ts', '**/*.app.test.ts'], testTimeout: 60_000}},
      {...shared, test: {name: 'browser', include: ['**/*.browser.test.ts'], exclude,
        testTimeout: 120_000, hookTimeout: 120_000, maxWorkers: 3}},
      {...shared, test: {name: 'app', include: ['**/*.app.test.ts'], exclude,
        testTimeout: 180_000, hookTimeout: 180_000, maxWorkers: 2}}
    ]
  }
});
