/*
 * Drives the sound tab in a real page and checks the outcome mostly in the VM: names and sample
 * counts, the saved project, and sometimes single samples. The tests share one started build, but
 * each opens its own page and closes it, so edits do not carry over. Because effects and decoding
 * end at some later time, results are polled rather than read once. Expected lengths follow from
 * the sample rate and the factor of each effect.
 */
import {afterAll, beforeAll, expect, it} from 'vitest';
import type {Page} from 'playwright-core';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';
import {pressLoggedText} from '../../testing/logged-text';

let built: BuiltPage;
beforeAll(async () => {
  built = await startBuiltPage();
});
afterAll(() => built.close());

/**
 * Only the beginning of the class name is matched, as the rest of it is generated.
 */
const panelOf = (page: Page) => page.locator('[class^="asset-panel_wrapper_"]');
const press = (page: Page, name: string) => page.getByRole('button', {name, exact: true}).click();
/** Name and length of every sound. */
const sounds = (page: Page) =>
  page.evaluate(() => window.vm!.editingTarget!.getSounds().map(({name, sampleCount}) => [name, sampleCount]));
/**
 * Compares the whole list, in order, so a sound too many fails as well.
 */
const become = (page: Page, list: unknown[]) => expect.poll(() => sounds(page)).toEqual(list);

async function openSounds(options = {}): Promise<Page> {
  const page = await built.open(options);
  await page.getByRole('tab', {name: 'Sounds'}).click();
  // The copy button belongs to the editor, so once it is there the sound can be edited.
  await panelOf(page).getByRole('button', {name: 'Copy', exact: true}).waitFor();
  return page;
}

/** Gives the first sound so many seconds of a tone. */
const makeLong = (page: Page, seconds: number) =>
  page.evaluate(length => {
    // At 20000 samples a second, one second is 20000 samples, which keeps the expected counts
    // below easy to follow.
    const buffer = new AudioBuffer({length: length * 20000, sampleRate: 20000, numberOfChannels: 1});
    buffer.copyToChannel(
      buffer.getChannelData(0).map((_, i) => Math.sin(i / 9) / 2),
      0
    );
    window.vm!.updateSoundBuffer(0, buffer);
  }, seconds);

const file = (name: string, mimeType: string, content: string, encoding: BufferEncoding = 'utf8') => ({
  name,
  mimeType,
  buffer: Buffer.from(content, encoding)
});
/** A tenth of a second. */
const ogg =
  'T2dnUwACAAAAAAAAAAAAAAAAAAAAAAIotXIBE09wdXNIZWFkAQE4AYC7AAAAAABPZ2dTAAAAAAAAAAAAAAAAAAABAAAASZW+VAEu' +
  'T3B1c1RhZ3MGAAAAZmZtcGVnAQAAABQAAABlbmNvZGVyPUxhdmMgbGlib3B1c09nZ1MABPgTAAAAAAAAAAAAAAIAAAB2ZY0EBhcX' +
  'ERITFwiC4jRFRViat+CIYZ6h6NaH6eEDslqgCKNA6AM8NKIzSXGtsrmd44YAkSi2hlAInVXw5F373AQqhHdzHL1k+AidX7B3MqpX' +
  'PgECbRazmSkPDAidX7B3MqpeWCLnpbuPIDqJ0YAIgw+ZD90fIWFfw5hQJUaFEUsNQVO9IA==';

it('adds sound files that can be read, and nothing for the others', async () => {
  const page = await openSounds();
  await panelOf(page)
    .locator('input[type=file]')
    .setInputFiles([
      file('text.wav', 'audio/wav', 'no sound'),
      file('text.mp3', 'audio/mpeg', 'no sound'),
      file('drum.loop.ogg', 'audio/ogg', ogg, 'base64')
    ]);
  // The two unreadable files leave no entry. The name ends at the first dot, so drum.loop.ogg
  // becomes drum, and its tenth of a second has 4800 samples, which is a rate of 48000.
  await become(page, [
    ['pop', 1764],
    ['drum', 4800]
  ]);
  // The added sound is also the one selected.
  await panelOf(page).getByRole('button', {name: 'drum', pressed: true}).waitFor();
  await page.close();
});

it('takes edits back and makes them again, by keys too, and the saved project has them', async () => {
  const page = await openSounds();
  await makeLong(page, 1);
  // While the project moves, the page hears of its changes only now and then.
  await page.evaluate(() => {
    // Changes the sprite about every 5 ms for the rest of the test, so the edits have to get
    // through amid constant updates.
    const move = (): void => {
      window.vm!.postSpriteInfo({x: Math.random() * 100});
      setTimeout(move, 5);
    };
    move();
  });
  await press(page, 'Faster');
  // Faster raises the pitch by 4 of 12 steps of an octave: 20000 / 2^(4/12) is 15874 when rounded
  // down.
  await become(page, [['pop', 15874]]);
  await press(page, 'Echo');
  // The echo needs 0.75 seconds to fade, which is 15000 samples on top of the 15874.
  const echoed = Math.floor((15874 / 20000 + 0.75) * 20000);
  await become(page, [['pop', echoed]]);
  // One step back by key and one by button must walk through the same history: from the echo to
  // the faster sound, then to the first one.
  await page.keyboard.press('Control+z');
  await become(page, [['pop', 15874]]);
  await press(page, 'Undo');
  await become(page, [['pop', 20000]]);
  // The key makes Faster again and the button makes Echo again, so the echoed length shows that
  // both have worked.
  await page.keyboard.press('Control+Shift+z');
  await press(page, 'Redo');
  await become(page, [['pop', echoed]]);

  // Without a selection there is nothing to delete.
  await page.keyboard.press('Delete');
  await page.keyboard.press('Shift+Delete');
  // Everything is copied, then Escape clears the selection, so that pasting adds the copy to the
  // sound and doubles its length.
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Control+c');
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+v');
  await become(page, [['pop', 2 * echoed]]);
  await press(page, 'Copy to New');
  await become(page, [
    ['pop', 2 * echoed],
    ['pop2', 2 * echoed]
  ]);
  const name = page.getByRole('textbox', {name: 'Sound'});
  await name.fill('horn');
  // In a text field this key belongs to the typing. Had it reached the sound, the length checked
  // below would no longer be twice the echoed one.
  await name.press('Control+z');
  await name.fill('bell');
  await name.press('Enter');
  // Saving and loading again proves that the name and the edited samples are in the project file,
  // not just in the editor.
  await page.evaluate(async () => window.vm!.loadProject(await window.vm!.saveProjectSb3('arraybuffer')));
  await become(page, [
    ['bell', 2 * echoed],
    ['pop2', 2 * echoed]
  ]);
  await page.close();
});

it('brings a long sound back at its own rate, and leaves keys to a game and to what a window shows', async () => {
  const page = await openSounds();
  await makeLong(page, 260);
  await press(page, 'Reverse');
  // The edited sound has a rate of 22050, so 260 seconds become 5,733,000 samples. Undo must bring
  // back the 5,200,000 at the rate of 20000, not a converted copy.
  await become(page, [['pop', 260 * 22050]]);
  await press(page, 'Undo');
  await become(page, [['pop', 260 * 20000]]);
  // With all selected, a Delete that wrongly reached the sound would change its length.
  await page.keyboard.press('Control+a');
  await page.getByRole('button', {name: 'Go', exact: true}).click();
  await page.keyboard.press('Delete');
  await pressLoggedText(page);
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
  // Nothing is meant to happen, which cannot be polled for, so a wrong edit gets half a second to
  // show itself.
  await page.waitForTimeout(500);
  expect(await sounds(page)).toEqual([['pop', 260 * 20000]]);
  await page.close();
});

it('an effect that ends late changes the sound that it began with', async () => {
  const page = await openSounds();
  await press(page, 'Copy to New');
  await become(page, [
    ['pop', 1764],
    ['pop2', 1764]
  ]);
  await makeLong(page, 60);
  // The editor must have taken up the new buffer before the effect is pressed, or the effect would
  // begin with the short sound.
  await expect.poll(() => panelOf(page).textContent()).toContain('01:00.00');
  // Both clicks happen in one call inside the page, which leaves no time between them for the
  // effect to end.
  await page.evaluate(() => {
    const find = (text: string) =>
      [...document.querySelectorAll<HTMLElement>('button, [role="button"]')].find(
        ({textContent, ariaLabel}) => textContent === text || ariaLabel === text
      )!;
    find('Slower').click();
    find('pop2').click();
  });
  // Slower makes 1,200,000 samples into 1,511,905, by the factor 2^(4/12). The change belongs in
  // pop, although pop2 is shown by then.
  await become(page, [
    ['pop', Math.floor(1_200_000 * 2 ** (4 / 12))],
    ['pop2', 1764]
  ]);
  await panelOf(page).getByRole('button', {name: 'pop2', pressed: true}).waitFor();
  // The late effect must not turn up in the history of the sound now shown.
  expect(await page.getByRole('button', {name: 'Undo'}).isDisabled()).toBe(true);
  await page.close();
});

it('mixes both channels of a stereo sound into the one that it edits, and gives its own file back', async () => {
  const page = await openSounds();
  await page.evaluate(() => {
    const vm = window.vm!;
    const buffer = new AudioBuffer({length: 20000, sampleRate: 20000, numberOfChannels: 2});
    // The first channel stays silent and the second is 0.5 throughout, so their mean is 0.25 at
    // each sample.
    buffer.copyToChannel(new Float32Array(20000).fill(0.5), 1);
    vm.updateSoundBuffer(0, buffer);
    // The second update gives the sound an asset and a format of its own, which a plain new buffer
    // would not keep apart from an edited one.
    const asset = Object.assign(vm.editingTarget!.getSounds()[0].asset!, {dataFormat: 'mp3'});
    vm.updateSoundBuffer(0, buffer, {asset, format: 'adpcm'});
  });
  const saved = () =>
    page.evaluate(() => {
      // Besides the project's JSON, the names of the stored files are compared, so the old file
      // itself has to come back. Target 0 is the stage and 1 the sprite.
      const {'project.json': json, ...files} = window.vm!.saveProjectSb3DontZip();
      const project = JSON.parse(new TextDecoder().decode(json));
      return [window.vm!.getSoundBuffer(0)!.numberOfChannels, project.targets[1].sounds, Object.keys(files)];
    });
  const before = await saved();
  expect(before[1]).toMatchObject([{dataFormat: 'mp3', format: 'adpcm'}]);
  await panelOf(page).getByText('Stereo').first().waitFor();
  await press(page, 'Reverse');
  const middle = () =>
    page.evaluate(() => {
      const buffer = window.vm!.getSoundBuffer(0)!;
      // A sample from the middle is enough, since reversing a constant sound leaves it as it was.
      // The comparison with two digits allows a difference below 0.005.
      return [buffer.numberOfChannels, buffer.getChannelData(0)[10000]];
    });
  await expect.poll(middle).toEqual([1, expect.closeTo(0.25, 2)]);
  await press(page, 'Undo');
  // Undo has to restore both channels, the data format and the file, not just something that
  // sounds alike.
  await expect.poll(saved).toEqual(before);
  await press(page, 'Redo');
  await expect.poll(middle).toEqual([1, expect.closeTo(0.25, 2)]);
  await press(page, 'Undo');
  await expect.poll(saved).toEqual(before);
  await page.close();
});

it('begins anew when somebody else has changed the sound', async () => {
  const page = await openSounds();
  await press(page, 'Reverse');
  await expect.poll(() => page.getByRole('button', {name: 'Undo'}).isEnabled()).toBe(true);
  // This goes straight to the VM and past the editor, whose history no longer fits the sound and
  // has to go.
  await makeLong(page, 2);
  await expect.poll(() => page.getByRole('button', {name: 'Undo'}).isDisabled()).toBe(true);
  await press(page, 'Faster');
  // The effect works on the new two seconds: 40000 / 2^(4/12) is 31748 when rounded down.
  await become(page, [['pop', Math.floor(40000 / 2 ** (4 / 12))]]);
  await page.close();
});

const openRecorder = async (page: Page): Promise<void> => {
  // The record button is in a menu that opens when the pointer is over this one.
  await panelOf(page).getByRole('button', {name: 'Choose a Sound'}).last().hover();
  await panelOf(page).getByRole('button', {name: 'Record', exact: true}).click();
};

it('records, trims and saves a sound', async () => {
  const page = await openSounds({
    before: () => {
      // Stands in for the microphone with a steady tone, so the test needs neither a device nor a
      // permission.
      navigator.mediaDevices.getUserMedia = async () => {
        const context = new AudioContext();
        const heard = context.createMediaStreamDestination();
        const tone = context.createOscillator();
        tone.connect(heard);
        tone.start();
        return heard.stream;
      };
    }
  });
  await openRecorder(page);
  const recorder = page.getByRole('dialog');
  await recorder.getByText('The microphone is on').waitFor();
  // Changes the project behind the open recorder; the new name is looked for after saving.
  await page.evaluate(() => window.vm!.renameSprite(window.vm!.editingTarget!.id, 'Singer'));
  const isHeld = () =>
    page.evaluate(() => {
      // An unsaved project could hold the page as well. Marking it unchanged first leaves the
      // recorder as the one to answer.
      window.ReduxStore!.dispatch({type: 'scratch-gui/project-changed/SET_PROJECT_CHANGED', changed: false});
      // dispatchEvent returns false when a listener has cancelled the event, so the negation is
      // true while the page is held.
      return !window.dispatchEvent(new Event('beforeunload', {cancelable: true}));
    });
  expect(await isHeld()).toBe(false);
  await recorder.getByRole('button', {name: 'Record'}).click();
  await page.waitForTimeout(1500);
  await recorder.getByRole('button', {name: 'Stop'}).click();
  await recorder.getByRole('button', {name: 'Save'}).waitFor();
  await page.keyboard.press('Escape');
  // Escape must only raise the question, and keeping the recording leaves it in the window and the
  // page held.
  await press(page, 'Keep it');
  expect(await isHeld()).toBe(true);
  const [start, end] = await recorder.getByRole('slider').all();
  const pull = async (handle: typeof start, by: number): Promise<void> => {
    const {x, y} = (await handle.boundingBox())!;
    // The pointer goes a little inside the handle's box, so that the press lands on it.
    await page.mouse.move(x + 14, y + 20);
    await page.mouse.down();
    await page.mouse.move(x + 14 + by, y + 20, {steps: 4});
    await page.mouse.up();
  };
  // Beyond the edge and back again, also where both handles meet.
  for (const by of [999, 999, -20]) await pull(end, by);
  for (const by of [999, -200]) await pull(start, by);
  // The start was pulled up to the end and 200 pixels back, without taking the end along.
  expect(Number(await start.getAttribute('aria-valuenow'))).toBeLessThan(60);
  expect(Number(await end.getAttribute('aria-valuenow'))).toBe(96);
  await end.press('ArrowLeft');
  await recorder.getByRole('button', {name: 'Save'}).click();
  await panelOf(page).getByRole('button', {name: 'recording1', pressed: true}).waitFor();
  // The editor rests while the recorder is open, and then shows what has changed.
  await page.getByRole('button', {name: 'Singer', exact: true}).waitFor();
  // Once saved, the recording no longer holds the page.
  expect(await isHeld()).toBe(false);
  const [, [, length]] = await sounds(page);
  expect(length).toBeGreaterThan(8192);
  expect(Number(length) % 8192).not.toBe(0);
  await page.close();
});

it('says so when there is no microphone, and its window closes', async () => {
  const page = await openSounds({
    before: () => {
      // Rejects as a browser does when access to the microphone is refused.
      navigator.mediaDevices.getUserMedia = async () => {
        throw new DOMException('Permission denied', 'NotAllowedError');
      };
    }
  });
  await openRecorder(page);
  await page.getByText('Check that a microphone is connected').waitFor();
  await press(page, 'OK');
  // Nothing was recorded, so the window closes without asking, which the store then confirms.
  await page.getByRole('dialog', {name: 'Record Sound'}).getByRole('button', {name: 'Close'}).click();
  await page.waitForFunction(() => !window.ReduxStore!.getState().scratchGui.modals.soundRecorder);
  await page.close();
});
