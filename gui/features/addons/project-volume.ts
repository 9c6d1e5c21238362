import {useSyncExternalStore} from 'react';
import type {Stop} from '../../../common/event-emitter';
import {Listeners} from '../../../common/listeners';
import type {VM} from '../../../vm/virtual-machine';

/** How loud the speakers play the project. Recordings keep the sound as it is. */
interface Volume {
  /** 0 to 1. */
  level: number;
  isMuted: boolean;
}

const initial: Volume = {level: 1, isMuted: false};
let volume = initial;
let users = 0;
const listeners = new Listeners();

export function setVolume({runtime}: VM, changes: Partial<Volume>): void {
  volume = {...volume, ...changes};
  runtime.audioEngine!.masterVolume = volume.isMuted ? 0 : volume.level;
  listeners.tell();
}

/** Once nobody is there who could change it, the volume is the usual one. */
export function shareVolume(vm: VM): Stop {
  users++;
  return () => {
    users--;
    if (!users) setVolume(vm, initial);
  };
}

export const toggleMuted = (vm: VM): void => setVolume(vm, {isMuted: !volume.isMuted});

export const useVolume = (): Volume => useSyncExternalStore(listeners.subscribe, () => volume);
