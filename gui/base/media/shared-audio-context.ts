import {guiLog} from '../../../ui/desktop/gui-log';

const PRESSES = ['pointerdown', 'keydown'] as const;
let context: AudioContext | null | undefined;

/** The one of the page, in which sounds are edited, recorded and tried. Not there before the first press of anything. */
export function getSharedAudioContext(): AudioContext | null {
  if (context !== undefined || !navigator.userActivation.hasBeenActive) return context ?? null;
  try {
    context = new AudioContext();
  } catch (error) {
    context = null;
    guiLog.error('could not create shared audio context; sound-related features will not be available', error);
  }
  return context;
}

/** Calls back at presses, the first of which brings the context. */
export function onSharedAudioContext(listener: () => void): () => void {
  for (const type of PRESSES) document.addEventListener(type, listener);
  return () => {
    for (const type of PRESSES) document.removeEventListener(type, listener);
  };
}
