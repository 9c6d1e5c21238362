/*
 * Drives the connection dialog in a built page, with a scripted WebSocket answering in place of
 * the device program. Tests change the Bridge object while the page runs; the route reads it on
 * each new socket or message, so a change counts from the next one on. The first test walks one
 * page through refusal, success, loss, an empty search and an absent bridge. The second checks
 * that a surplus connect request causes no error.
 */
import type {Page, WebSocketRoute} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';
import {settle} from '../../testing/code-area';

interface Bridge {
  devices: Array<{peripheralId: number; name: string; rssi: number}>;
  isThere: boolean;
  connected?: number;
  /**
   * The latest accepted socket, kept so that a test can cut the connection.
   */
  socket?: WebSocketRoute;
}

/** Stands in for the program that speaks to devices. */
const playBridge = (page: Page, bridge: Bridge) =>
  page.routeWebSocket('ws://127.0.0.1:20111/**', socket => {
    if (!bridge.isThere) {
      void socket.close();
      return;
    }
    bridge.socket = socket;
    // A new socket starts without a device. Otherwise 7 would still count as connected after a
    // loss, and connecting again would be refused.
    bridge.connected = undefined;
    const send = (message: object): void => socket.send(JSON.stringify({jsonrpc: '2.0', ...message}));
    socket.onMessage(text => {
      const {id, method, params} = JSON.parse(String(text));
      // Device 13 is refused in any case, others once a device is connected: after 3 has been
      // accepted, a request for 4 gets the error.
      const isRefused = method === 'connect' && (params.peripheralId === 13 || bridge.connected !== undefined);
      if (method === 'connect' && !isRefused) bridge.connected = params.peripheralId;
      send(isRefused ? {id, error: {code: 1}} : {id, result: method === 'read' ? {message: 'AA=='} : null});
      if (method !== 'discover') return;
      // Devices follow the answer to 'discover' as messages without an id, since they answer no
      // request.
      for (const device of bridge.devices) send({method: 'didDiscoverPeripheral', params: device});
    });
  });

let built: BuiltPage;
beforeAll(async () => {
  built = await startBuiltPage();
});
afterAll(() => built.close());

async function open(page: Page, extensionId: string): Promise<void> {
  await page.evaluate(async id => {
    await window.vm!.extensionManager.loadExtensionURL(id, {isChosen: true} as any);
    // The id is set before the modal opens, because the dialog draws nothing without one.
    window.ReduxStore!.dispatch({type: 'scratch-gui/connection-modal/SET_ID', extensionId: id} as any);
    window.ReduxStore!.dispatch({type: 'scratch-gui/modals/OPEN_MODAL', modal: 'connectionModal'} as any);
  }, extensionId);
}

it('finds, connects, loses and finds a device', async () => {
  const page = await built.open();
  const bridge: Bridge = {
    isThere: true,
    devices: [
      {peripheralId: 7, name: 'BBC micro:bit [zuvap]', rssi: -50},
      {peripheralId: 13, name: 'Refuses', rssi: -90}
    ]
  };
  await playBridge(page, bridge);
  await settle(page);
  await open(page, 'microbit');
  const dialog = page.getByRole('dialog', {name: /micro:?bit/});
  const press = (name: string) => dialog.getByRole('button', {name, exact: true}).click();
  const connect = (name: string) =>
    dialog.getByRole('listitem').filter({hasText: name}).getByRole('button', {name: 'Connect'}).click();

  await connect('Refuses');
  await dialog.getByText('Oops').waitFor();
  await press('Try again');
  await connect('zuvap');
  // The text may match more than one element, and Playwright refuses to wait on an ambiguous
  // locator; `last` settles it.
  await dialog.getByText('Connected', {exact: true}).last().waitFor();
  await press('Go to Editor');
  // Going to the editor must close the dialog without disconnecting.
  expect(await page.evaluate(() => window.vm!.getPeripheralIsConnected('microbit'))).toBe(true);

  // Whoever looks at a connected device sees that it goes.
  await open(page, 'microbit');
  await dialog.getByText('Connected', {exact: true}).last().waitFor();
  const notice = page.getByText('Lost connection to');
  await bridge.socket!.close();
  await dialog.getByText('Oops').waitFor();
  await notice.waitFor();
  await press('Try again');
  await connect('zuvap');
  // The alert goes once the device is connected again, as the dialog then closes the extension's
  // alerts.
  await notice.waitFor({state: 'detached'});
  await bridge.socket!.close();
  await dialog.getByText('Oops').waitFor();
  bridge.devices = [];
  await press('Try again');
  await dialog.getByText('Looking for devices').waitFor();
  await dialog.getByText('No devices found').waitFor();
  // There is no firmware to write.
  expect(await dialog.getByRole('button', {name: 'Update my Device'}).count()).toBe(0);

  // Looked at only when a socket opens, so the absence shows with the next connection.
  bridge.isThere = false;
  await press('Refresh');
  await dialog.getByText('Check that Bluetooth is enabled').waitFor();
});

it('connects the first of two devices whose buttons are pressed together', async () => {
  const page = await built.open();
  const devices = [3, 4].map(peripheralId => ({peripheralId, name: 'LEGO Hub', rssi: -50}));
  await playBridge(page, {isThere: true, devices});
  await settle(page);
  await open(page, 'boost');
  const dialog = page.getByRole('dialog', {name: /BOOST/});
  await dialog.getByRole('button', {name: 'Start Searching'}).click();
  await dialog.getByText('Connected', {exact: true}).last().waitFor();
  // `count` does not wait, so a late refusal gets time to show before zero is expected.
  await settle(page);
  expect(await dialog.getByText('Oops').count()).toBe(0);
});
