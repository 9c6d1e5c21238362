/*
 * Checks which way `saveSmart` takes for a signed-in user: with a project of their own, with one
 * that may not be remixed, and when a quiet save fails. Current project, agreement and platform
 * save are mocked, so the outcome does not hang on a service. Each test sets `shown.project`
 * before it saves.
 */
import {expect, it, vi} from 'vitest';
import {setOpenText} from '../../base/open-text';
import {guiInitialState} from '../../base/reducers/root-reducer';
import {createGuiStore} from '../../testing/gui-store';
import {saveSmart} from './save-smart';

vi.mock('../../../ui/accounts/service', async original => ({...(await original<object>()), hasAccounts: true}));
/**
 * Hoisted, since vitest moves the `vi.mock` calls above the imports and their factories refer to
 * it.
 */
const shown = vi.hoisted(() => ({project: {}}));
vi.mock('../../opening-and-saving/current-project', async original => ({
  ...(await original<object>()),
  getCurrentProject: () => shown.project
}));
vi.mock('./platform-api', () => ({platformApi: {agreement: async () => null}}));
const save = vi.hoisted(() => vi.fn(async () => ({isCurrent: true})));
vi.mock('./platform-save', () => ({saveToPlatform: save}));

const {zp, talvo} = guiInitialState;
const store = createGuiStore({}, {zp: {...zp, fileHandle: {} as never}, talvo: {...talvo, username: 'ann'}});

it('what is typed as text gets into the file, not only to the platform', async () => {
  const steps: string[] = [];
  setOpenText({isWaiting: () => false, apply: async () => steps.push('apply')} as never);
  shown.project = {id: 'maze', isOwner: true};
  // `push` answers the new length, so this notes the step and reports success.
  const saveToLastFile = async () => steps.push('save') > 0;
  expect(await saveSmart(store, {saveToLastFile} as never)).toBe(true);
  expect(steps).toEqual(['apply', 'save']);
});

it("another user's project that may not be remixed is saved to a file", async () => {
  shown.project = {id: 'maze', isOwner: false, canRemix: false};
  // Only `smartSave` is given: any other way would throw or answer false.
  expect(await saveSmart(store, {smartSave: async () => true} as never)).toBe(true);
});

it('a save that nobody has asked for says why it has failed in words that people understand', async () => {
  shown.project = {id: 'maze', isOwner: true};
  save.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  // Given no file handle, as a quiet save with one goes to the file instead.
  const other = createGuiStore({}, {talvo: {...talvo, username: 'ann'}});
  expect(await saveSmart(other, {} as never, {isQuiet: true})).toBe(false);
  expect(JSON.stringify(other.getState().scratchGui.alerts)).toContain('Ovelt does not answer');
});
