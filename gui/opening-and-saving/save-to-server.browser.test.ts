/*
 * Drives the editor in a real browser while a route handler plays the server, noting each request
 * that is not a GET. The tests share one page and depend on their order: the first turns `game1`
 * into `copy1`, which the later ones expect. Each check of `requests` empties the list with
 * `splice(0)`, so the next sees just what came after it.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {defaultProject} from '../../storage/default-project';
import {startBrowserBench, type BrowserBench} from '../../testing/browser';

declare const bench: typeof import('../testing/editor-page');
const HOST = 'https://projects.test';
let browser: BrowserBench;
let page: Page;
/** What the server was asked to keep, without the project itself. */
const requests: string[] = [];
/**
 * Read anew at each answer, so a test can make the server refuse from then on.
 */
let status = 200;

beforeAll(async () => {
  browser = await startBrowserBench();
  page = await browser.open('gui/testing/editor-page.tsx');
  await page.route(`${HOST}/**`, route => {
    const request = route.request();
    // Browsers do not accept `*` as the allowed origin of a request with credentials, so the
    // page's own is named.
    const headers = {
      'access-control-allow-origin': new URL(browser.url).origin,
      'access-control-allow-headers': '*',
      'access-control-allow-credentials': 'true',
      'access-control-allow-methods': '*'
    };
    if (request.method() === 'GET') return route.fulfill({headers, json: defaultProject()});
    requests.push(`${request.method()} ${request.url().slice(HOST.length)}`);
    return route.fulfill({headers, status, json: {status: 'ok', 'content-name': 'copy1'}});
  });
  await page.evaluate(host => {
    history.replaceState(null, '', '?token=secret');
    // One second between a change and its save, in place of the default of 600.
    const server = {projectId: 'game1', projectHost: host, assetHost: host, autoSaveIntervalSecs: 1};
    bench.showEditor({canSave: true, canShare: true, ...server});
  }, HOST);
  await page.waitForFunction(
    () => window.ReduxStore?.getState().scratchGui.projectState.loadingState === 'SHOWING_WITH_ID',
    undefined,
    {timeout: 60_000}
  );
  // The load's own changes are announced a moment later.
  await page.evaluate(() => new Promise(resolve => setTimeout(resolve, 50)));
});
afterAll(() => browser.close());

const change = () => page.evaluate(() => window.vm!.runtime.emitProjectChanged());
const dispatch = (action: string) =>
  page.evaluate(type => void window.ReduxStore!.dispatch({type: `scratch-gui/project-state/${type}`}), action);
const state = () =>
  page.evaluate(() => {
    const {projectChanged, projectState} = window.ReduxStore!.getState().scratchGui;
    return [projectState.projectId, projectState.loadingState, projectChanged];
  });

it('saves by itself after a change, and makes copies', async () => {
  await change();
  // Adds no second PUT: while a timer is pending, no other one is set.
  await change();
  await page.getByText('Project saved.').waitFor();
  expect(requests.splice(0)).toEqual(['PUT /game1']);
  expect(await state()).toEqual(['game1', 'SHOWING_WITH_ID', false]);
  await dispatch('START_UPDATING_BEFORE_CREATING_COPY');
  await page.getByText('Project saved as a copy.').waitFor();
  // The original is saved under its own id first, then the copy is created. The `content-name` of
  // the answer, `copy1`, becomes the project's id.
  expect(requests.splice(0)).toEqual(['PUT /game1', 'POST /?original_id=game1&is_copy=1&title=Project']);
  expect(await state()).toEqual(['copy1', 'SHOWING_WITH_ID', false]);
});

it('is up to date there when the user shares it, who then sees it as others do', async () => {
  await page.getByRole('button', {name: 'Share', exact: true}).click();
  await page.waitForFunction(() => window.ReduxStore!.getState().scratchGui.mode.isPlayerOnly);
  // The PUT goes out although nothing has changed since the copy was made.
  expect(requests.splice(0)).toEqual(['PUT /copy1']);
  // Back from the player to the editor, for the next test on the same page.
  await page.evaluate(
    () => void window.ReduxStore!.dispatch({type: 'scratch-gui/mode/SET_PLAYER', isPlayerOnly: false})
  );
});

it('says when the server does not take the project, which stays changed', async () => {
  status = 500;
  await change();
  await page.getByText('Project could not save.').waitFor();
  // The failed save has left the saving state, but `projectChanged` stays true, so another attempt
  // can follow.
  expect(await state()).toEqual(['copy1', 'SHOWING_WITH_ID', true]);
});
