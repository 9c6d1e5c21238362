/*
 * Drives the video recorder in the built page, from the menu bar button to the downloaded file.
 * The tests share one page and build on each other: the first leaves the window open, the second
 * switches the microphone option, and the third turns off the waiting for the flag. They therefore
 * have to run in this order, and each must end on the options page.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';

let built: BuiltPage;
let page: Page;
beforeAll(async () => {
  built = await startBuiltPage();
  page = await built.open({
    before: () => {
      localStorage.setItem('vn:menu-bar:show_media_recorder', 'true');
      // With the microphone refused, the second test can expect a recording that goes on without
      // it.
      navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('No', 'NotAllowedError'));
    }
  });
});
afterAll(() => built.close());

const press = (name: string) => page.getByRole('button', {name, exact: true}).click();

it('"Discard" takes the flag\'s meaning back', async () => {
  await press('Record');
  await press('Start recording');
  await page.getByText('Recording will begin when the project starts.').waitFor();
  await press('Discard');
  // A recorder that still listened for the flag would start now and leave the options page.
  await press('Go');
  await page.getByText('Capture the stage').waitFor();
});

it('a still stage gives a whole video, which the flag does not end and the stop button does', async () => {
  await page.getByLabel('Include microphone audio').click();
  await press('Start recording');
  await press('Go');
  await page.getByText('Recording the stage').waitFor();
  await page.getByText('Recording will continue without it.').waitFor();
  await page.waitForTimeout(1500);
  await press('Go');
  await page.waitForTimeout(1000);
  await page.getByText('Recording the stage').waitFor();
  // The waiting begins before the press, or the download could come unnoticed.
  const [download] = await Promise.all([page.waitForEvent('download'), press('Stop')]);
  expect(download.suggestedFilename()).toBe('Project.webm');
  const video = Buffer.concat(await (await download.createReadStream()).toArray()).toString('base64');
  const facts = await page.evaluate(async text => {
    const player = document.createElement('video');
    player.src = `data:video/webm;base64,${text}`;
    const reach = (event: string) =>
      new Promise(resolve => {
        player.addEventListener(event, resolve, {once: true});
      });
    await reach('loadeddata');
    player.currentTime = 2;
    await reach('seeked');
    return {length: player.duration, at: player.currentTime, width: player.videoWidth};
  }, video);
  expect(facts).toMatchObject({at: 2, width: 480});
  // The two fixed waits alone come to 1.5 + 1 = 2.5 seconds, so the bound leaves a small margin.
  expect(facts.length).toBeGreaterThan(2.4);
  await page.getByText('Capture the stage').waitFor();
  // Nobody learns whether the user has cancelled saving.
  const [again] = await Promise.all([page.waitForEvent('download'), press('Save again')]);
  expect(again.suggestedFilename()).toBe('Project.webm');
});

it('holds the page while it records', async () => {
  // dispatchEvent returns false when a listener has prevented the default, which is how a page
  // asks before it is left.
  const isHeld = () => page.evaluate(() => !window.dispatchEvent(new Event('beforeunload', {cancelable: true})));
  const before = await isHeld();
  await page.getByLabel('Wait for the green flag').click();
  await press('Start recording');
  await page.getByText('Recording the stage').waitFor();
  const during = await isHeld();
  await press('Discard');
  await page.getByText('Capture the stage').waitFor();
  expect([before, during]).toEqual([false, true]);
  await expect.poll(isHeld).toBe(false);
});
