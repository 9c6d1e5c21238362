import {expect, test} from 'vitest';
import './testing/sandbox';
import {openSettings} from './settings';
import {chooseUpdate, isUpdateCheckerAllowed} from './update-check';

const versions = {latest: '2.2.0', latest_unstable: '2.3.0-beta', oldest_safe: '2.0.5'};
const normal = (version: string) => ({version, security: false});

test.each([
  [{updateChecker: 'stable'}, '2.1.0', normal('2.2.0')],
  [{updateChecker: 'nonsense'}, '2.1.0', normal('2.2.0')],
  [{updateChecker: 'unstable'}, '2.2.0', normal('2.3.0-beta')],
  [{updateChecker: 'stable'}, '2.2.0', undefined],
  [{updateChecker: 'security'}, '2.1.0', undefined],
  [
    {updateChecker: 'security', ignoredUpdate: '2.2.0', ignoredUpdateUntil: 100},
    '2.0.4',
    {version: '2.2.0', security: true}
  ],
  [{ignoredUpdate: '2.2.0', ignoredUpdateUntil: 100}, '2.1.0', undefined],
  [{ignoredUpdate: '2.2.0', ignoredUpdateUntil: 50}, '2.1.0', normal('2.2.0')],
  [{ignoredUpdate: '2.1.5', ignoredUpdateUntil: 100}, '2.1.0', normal('2.2.0')]
])('with %j version %s is offered %j', (settings, current, update) => {
  expect(chooseUpdate(versions, current, Object.assign(openSettings('/nowhere'), settings), 60_000)).toEqual(update);
});

test('builds and users may forbid the check', () => {
  expect(isUpdateCheckerAllowed({}, true)).toBe(true);
  expect(isUpdateCheckerAllowed({ZP_DISABLE_UPDATE_CHECKER: '0'}, true)).toBe(false);
  expect(isUpdateCheckerAllowed({}, false)).toBe(false);
});
