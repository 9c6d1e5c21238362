/** Who plays a sound: its volume, 0 to 100, and effects hold for it. */
export interface SoundTarget {
  id: string;
  volume: number;
  soundEffects?: {pitch: number; pan: number};
}
/** A sound file. */
export interface SoundSource {
  data: Uint8Array;
  name?: string;
  md5?: string;
  format?: string;
}
