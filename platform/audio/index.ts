export interface SoundTarget { id: string; volume: number; soundEffects?: { pitch: number; pan: number } }
export interface SoundSource { data: Uint8Array; name?: string; md5?: string; format?: string }
export declare class AudioEngine {
  constructor(context?: AudioContext);
  readonly audioContext: AudioContext;
  readonly inputNode: GainNode;
  masterVolume: number;
  createBank(): SoundBank;
  decodeSoundBuffer(sound: SoundSource): Promise<AudioBuffer>;
  createSoundPlayer(buffer: AudioBuffer): SoundPlayer;
  decodeSoundPlayer(sound: SoundSource): Promise<SoundPlayer>;
  getLoudness(): number;
  onMicrophoneChange?: (listening: boolean) => void;       // to the runtime's MIC_LISTENING (2.101)
  dispose(): void;
}
export declare class SoundBank {
  readonly players: ReadonlyMap<string, SoundPlayer>;
  addSoundPlayer(player: SoundPlayer): void;
  removeSound(soundId: string): void;
  playSound(target: SoundTarget, soundId: string): Promise<void>;
  stop(target: SoundTarget, soundId: string): void;
  stopAllSounds(target?: SoundTarget): void;
  setEffects(target: SoundTarget): void;
  dispose(): void;
}
export declare class SoundPlayer {
  readonly id: string; readonly buffer: AudioBuffer;
  readonly isPlaying: boolean;
  connect(to: AudioEngine | AudioNode): void;
  play(): void; stop(): void; stopImmediately(): void;
  finished(): Promise<void>;
  skip(seconds: number): void;
  addListener(event: 'stop', listener: () => void): void;
  removeListener(event: 'stop', listener: () => void): void;
  dispose(): void;
}

