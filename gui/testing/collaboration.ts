import type {Server} from 'node:http';
import type {AddressInfo} from 'node:net';
import {PeerServer} from 'peer';
import type {Page} from 'playwright-core';
import {startBuiltPage, type BuiltPage, type OpenOptions} from './built-page';

/** Editors that can meet: a signalling server, and pages that know it. */
export interface MeetingPlace {
  readonly built: BuiltPage;
  open(username: string, options?: OpenOptions): Promise<Page>;
  /** Without it nobody new finds a room. */
  stopServer(): void;
  close(): Promise<void>;
}

export async function openMeetingPlace(): Promise<MeetingPlace> {
  const server = await new Promise<Server>(resolve => {
    PeerServer({host: '127.0.0.1', port: 0}, resolve as never);
  });
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const built = await startBuiltPage();
  return {
    built,
    async open(username, options = {}) {
      // The function runs in the page, so the address has to stand in its text.
      const before = new Function(`window.PackagerPreload = {addresses: {collaborationServer: '${address}'}}`);
      const page = await built.open({...options, before: before as () => void});
      await page.evaluate(name => window.ReduxStore!.dispatch({type: 'zp/SET_USERNAME', username: name}), username);
      return page;
    },
    stopServer: () => void server.close(),
    async close() {
      await built.close();
      server.close();
      server.closeAllConnections();
    }
  };
}

export async function openRoomWindow(page: Page): Promise<void> {
  await page.getByRole('button', {name: 'Tools'}).click();
  await page.getByRole('menuitem', {name: 'Live Collaboration'}).click();
}

export async function host(page: Page, code: string): Promise<void> {
  await openRoomWindow(page);
  await page.getByLabel('Room ID').fill(code);
  await page.getByRole('button', {name: `Host room "${code}"`}).click();
  await page.getByText(`Room: ${code}`).waitFor();
}

/** Resolves when the room's project is there. */
export async function join(page: Page, code: string): Promise<void> {
  await openRoomWindow(page);
  await page.getByLabel('Room ID').fill(code);
  await page.getByRole('button', {name: 'Join Room'}).click();
  await page.getByText(`Room: ${code}`).waitFor();
  await page.waitForFunction(name => {
    const {projectTitle, collaboration} = window.ReduxStore!.getState().scratchGui;
    return projectTitle === name && !collaboration.isCollabLoading;
  }, code);
}

/** The project as saving writes it, without what a running project changes. */
export function contentsOf(page: Page): Promise<unknown> {
  return page.evaluate(() => {
    const {targets} = JSON.parse(window.vm!.toJSON(null, {wholeBlocks: true}));
    const round = (entry: any): any => {
      for (const place of ['x', 'y']) if (typeof entry[place] === 'number') entry[place] = Math.round(entry[place]);
      return entry;
    };
    return targets.map(({name, blocks, comments, costumes, sounds, variables, lists}: any) => [
      name,
      Object.entries(blocks)
        .map(([id, block]) => JSON.stringify([id, round(block)]))
        .sort(),
      Object.entries(comments).map(([id, comment]) => [id, round(comment)]),
      costumes.map(({name: costume, assetId}: any) => [costume, assetId]),
      sounds.map(({name: sound, assetId}: any) => [sound, assetId]),
      [variables, lists].map(Object.keys)
    ]);
  });
}
