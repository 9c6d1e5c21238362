/*
 * Builds the input and output devices of one runtime, with new instances at each call, so two
 * runtimes share no pressed keys, timer or camera state. The device classes are exported again
 * from here, so importers need no other path.
 */
import type {Runtime} from '../engine/runtime';
import {Clock} from './clock';
import {Cloud} from './cloud';
import {Keyboard} from './keyboard';
import {Mouse} from './mouse';
import {MouseWheel} from './mouse-wheel';
import {UserData} from './user-data';
import {VideoDevice} from './video';

export interface IoDevices {
  clock: Clock;
  cloud: Cloud;
  keyboard: Keyboard;
  mouse: Mouse;
  mouseWheel: MouseWheel;
  userData: UserData;
  video: VideoDevice;
}

export function createIoDevices(runtime: Runtime): IoDevices {
  return {
    clock: new Clock(runtime),
    cloud: new Cloud(runtime),
    keyboard: new Keyboard(runtime),
    mouse: new Mouse(runtime),
    mouseWheel: new MouseWheel(runtime),
    userData: new UserData(),
    video: new VideoDevice(runtime)
  };
}

export {Clock, Cloud, Keyboard, Mouse, MouseWheel, UserData, VideoDevice};
