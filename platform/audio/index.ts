export * from './types';
export {AudioEngine} from './audio-engine';
export {SoundBank} from './sound-bank';
export {SoundPlayer} from './sound-player';
