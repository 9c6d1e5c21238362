export * from './types';
export {AudioEngine} from './audio-engine';
export type {WaitingSound} from './decode';
export {SoundBank} from './sound-bank';
export {SoundPlayer} from './sound-player';
