import {addresses} from '../../../ui/desktop/brand';

interface UsbDevices {
  requestDevice(options: {filters: object[]}): Promise<USBDevice>;
}
/** As much as is used of a device that the user has chosen. */
export interface USBDevice {
  serialNumber?: string;
}

export const usb = (): UsbDevices | undefined => (navigator as {usb?: UsbDevices}).usb;

/** Boards are updated where there is something to write on them, and a way to them. */
export const canUpdateMicrobit = (): boolean =>
  addresses.microbitFirmware !== '' && typeof usb()?.requestDevice === 'function';
