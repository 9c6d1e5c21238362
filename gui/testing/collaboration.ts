/*
 * Brings several editors into one live collaboration room and reads out what they hold.
 * `openMeetingPlace` starts the signalling server and one built page for its editors; a test then
 * hosts in one page and joins from another through the visible window, and can compare their
 * `contentsOf`. To break connections, open the page with `openWithLines`, since `setCut` works on
 * the globals set there.
 */
import type {Page} from 'playwright-core';
import {startSignalling} from '../../testing/signalling';
import {startBuiltPage, type OpenOptions} from './built-page';

declare global {
  interface Window {
    /** Connections that this page has called others by. */
    lines: RTCDataChannel[];
    isCut: boolean;
  }
}

/** Editors that can meet. */
export interface MeetingPlace {
  open(username: string, options?: OpenOptions): Promise<Page>;
  close(): Promise<void>;
}

export async function openMeetingPlace(): Promise<MeetingPlace> {
  const {address, stop} = await startSignalling();
  const built = await startBuiltPage();
  return {
    async open(username, options = {}) {
      // The function runs in the page, so the address has to stand in its text.
      const before = new Function(`window.PackagerPreload = {addresses: {collaborationServer: '${address}'}}`);
      // `before` stands after the caller's options, so one given by the caller is replaced.
      const page = await built.open({...options, before: before as () => void});
      await setUsername(page, username);
      return page;
    },
    async close() {
      await built.close();
      stop();
    }
  };
}

export const setUsername = (page: Page, username: string): Promise<unknown> =>
  page.evaluate(name => window.ReduxStore!.dispatch({type: 'zp/SET_USERNAME', username: name}), username);

export async function openRoomWindow(page: Page): Promise<void> {
  await page.getByRole('button', {name: 'Tools'}).click();
  await page.getByRole('menuitem', {name: 'Live Collaboration'}).click();
}

/** A call that gets lost is made once more, which takes half a minute. */
const PATIENCE = {timeout: 90_000};

export async function host(page: Page, code: string): Promise<void> {
  await openRoomWindow(page);
  await page.getByLabel('Room ID').fill(code);
  await page.getByRole('button', {name: `Host room "${code}"`}).click();
  await page.getByText(`Room: ${code}`).waitFor(PATIENCE);
}

/** Resolves when the room's project is there. */
export async function join(page: Page, code: string, timeout?: number): Promise<void> {
  await openRoomWindow(page);
  await page.getByLabel('Room ID').fill(code);
  await page.getByRole('button', {name: 'Join Room'}).click();
  await page.getByText(`Room: ${code}`).waitFor(PATIENCE);
  // Runs in the page, where nothing of this module exists, so the code is passed as an argument.
  // The title has to equal that code and loading has to be over.
  const isShown = (name: string): boolean => {
    const {projectTitle, collaboration} = window.ReduxStore!.getState().scratchGui;
    return projectTitle === name && !collaboration.isCollabLoading;
  };
  await page.waitForFunction(isShown, code, {timeout});
}

export const closeRoomWindow = (page: Page): Promise<void> => page.locator('.addon-window-btn-close').first().click();

/** Ann's room, with Ben in it. Both see their editors. */
export async function openRoomOfTwo(place: Pick<MeetingPlace, 'open'>, code: string): Promise<[ann: Page, ben: Page]> {
  const [ann, ben] = await Promise.all([place.open('ann'), place.open('ben')]);
  // The room has to stand before Ben joins it, so only the start of the editors runs side by side.
  await host(ann, code);
  await join(ben, code);
  for (const page of [ann, ben]) await closeRoomWindow(page);
  return [ann, ben];
}

/** The project as saving writes it, without what a running project changes. */
export function contentsOf(page: Page): Promise<unknown> {
  return page.evaluate(() => {
    const {targets} = JSON.parse(window.vm!.toJSON(null, {wholeBlocks: true}));
    // Changes the entry itself, which belongs to the freshly parsed copy. A place of 10.4 becomes
    // 10, so small fractions make no difference between two editors.
    const round = (entry: any): any => {
      for (const place of ['x', 'y']) if (typeof entry[place] === 'number') entry[place] = Math.round(entry[place]);
      return entry;
    };
    // Blocks are sorted by their text, so their order in the project does not matter, while that
    // of comments, costumes and sounds does. Of variables and lists only the ids are kept, since
    // running scripts change the values.
    return targets.map(({name, blocks, comments, costumes, sounds, variables, lists}: any) => [
      name,
      Object.entries(blocks)
        .map(([id, block]) => JSON.stringify([id, round(block)]))
        .sort(),
      Object.entries(comments).map(([id, comment]) => [id, round(comment)]),
      costumes.map(({name: costume, assetId}: any) => [costume, assetId]),
      sounds.map(({name: sound, md5ext}: any) => [sound, md5ext]),
      [variables, lists].map(Object.keys)
    ]);
  });
}

/** An editor whose lines `setCut` can cut. */
export async function openWithLines(place: Pick<MeetingPlace, 'open'>, name: string): Promise<Page> {
  const page = await place.open(name);
  await page.evaluate(() => {
    const {createDataChannel} = RTCPeerConnection.prototype;
    window.lines = [];
    RTCPeerConnection.prototype.createDataChannel = function (...options) {
      const line = createDataChannel.apply(this, options);
      window.lines.push(line);
      // Closing waits for a timer, so the caller gets its channel first and can set its handlers.
      if (window.isCut) setTimeout(() => line.close());
      return line;
    };
  });
  return page;
}

/**
 * Needs a page from `openWithLines`: without `lines` the loop would throw. Cutting closes the
 * lines there are and those made later; ending the cut reopens none, it only lets new ones stay.
 */
export const setCut = (page: Page, isCut: boolean): Promise<void> =>
  page.evaluate(value => {
    window.isCut = value;
    if (value) for (const line of window.lines) line.close();
  }, isCut);
