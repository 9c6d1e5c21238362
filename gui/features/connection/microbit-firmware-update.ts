/*
 * Brings a micro:bit the firmware for its version over USB. The version comes from the serial
 * number, the image from a downloaded file that holds one for several boards, and dapjs writes it.
 * Whatever can fail without the board, such as an unknown version or a missing image, is settled
 * before connecting, so nothing has been written by then.
 */
import {addresses} from '../../../ui/desktop/brand';
import {guiLog} from '../../../ui/desktop/gui-log';
import {usb, type USBDevice} from './firmware-address';
import {boardIdToVersion, separateUniversalHex, type MicrobitVersion} from './intel-hex';

const MICROBIT = {vendorId: 0x0d28, productId: 0x0204};

/** What each version of the board is to be given. */
export async function loadMicrobitFirmware(): Promise<Map<MicrobitVersion, Uint8Array<ArrayBuffer>>> {
  const response = await fetch(addresses.microbitFirmware);
  if (!response.ok) throw new Error(`The firmware could not be loaded: ${response.status}`);
  const text = await response.text();
  // The first line must be an address and the second a Block Start of four bytes, with either kind
  // of line ending.
  if (!/^:02000004[\da-f]+\r?\n:0400000a/i.test(text)) throw new Error('Hex file must be in universal format');
  // Images are kept by version, so of two ids with the same version the later image stays. An
  // unknown id makes the whole load fail.
  return new Map(
    separateUniversalHex(text).map(image => [boardIdToVersion(image), new TextEncoder().encode(image.hex)])
  );
}

/** The user chooses the board, which then gets its firmware. Progress goes from 0 to 1. */
export async function updateMicrobit(onProgress: (share: number) => void): Promise<void> {
  guiLog.info('Selecting micro:bit');
  // Requires usb() to exist, which canUpdateMicrobit tells. Browsers open the chooser only in
  // response to a user action, so it comes before any download.
  await microbitFirmwareUpdate(await usb()!.requestDevice({filters: [MICROBIT]}), onProgress);
}

export async function microbitFirmwareUpdate(device: USBDevice, onProgress?: (share: number) => void): Promise<void> {
  guiLog.info('Connecting to micro:bit');
  const {DAPLink, WebUSB} = await import('dapjs');
  const board = new DAPLink(new WebUSB(device as any));
  if (onProgress) board.on(DAPLink.EVENT_PROGRESS, onProgress);

  guiLog.info('Checking micro:bit version');
  const version = versionOf(device);
  guiLog.info('Collecting hex file');
  const image = (await loadMicrobitFirmware()).get(version);
  if (!image) throw new Error(`Could not find hex file for micro:bit ${version}`);

  guiLog.info(`Connecting to micro:bit ${version}`);
  await board.connect();
  try {
    guiLog.info('Sending hex file...');
    await board.flash(image);
  } finally {
    guiLog.info(board.connected ? 'Disconnecting' : 'Already disconnected');
    // Runs after a failed flash as well, but only while there still is a connection to end.
    if (board.connected) await board.disconnect();
  }
}

/** A board's serial number begins with its id. */
function versionOf({serialNumber = ''}: USBDevice): MicrobitVersion {
  try {
    // '9904360254' gives 0x9904 and thus V2. A missing serial number gives NaN, which no version
    // has.
    return boardIdToVersion({boardId: parseInt(serialNumber.slice(0, 4), 16)});
  } catch {
    throw new Error('Could not identify micro:bit board version');
  }
}
