/*
 * Turns a sound record into one with a player in the audio engine, filling in rate, sample count
 * and player id. loadSound finds the asset, and loadSoundFromAsset has decodeSound open it; when
 * that fails, the record's fields are put back and fallBack decodes the default silence through
 * the same steps, keeping the original values under broken. Decodings that go through a tracker
 * share one queue for the whole module.
 */
import {ConcurrencyLimiter} from '../common/concurrency-limiter';
import {vmLog as log} from '../common/logger';
import {splitFirst} from '../common/names';
import type {SoundBank, WaitingSound} from '../platform/audio';
import type {AssetRecord, SoundRecord} from '../project/records';
import type {RuntimeInterface} from '../project/runtime-interface';
import type {AssetLoadTracker} from './asset-load-tracker';
import {syncFromAsset} from './sync-from-asset';

type OpenedSound = AudioBuffer | WaitingSound;

const MAX_DECODES = 8;
/**
 * Callers hand over a function, not a promise, so that a decoding starts only when one of the
 * eight places is free.
 */
const decodeQueue = new ConcurrencyLimiter((open: () => Promise<OpenedSound>) => open(), MAX_DECODES);

/**
 * Fills in the sound from the download, its own asset or the store. Never rejects: a sound without a file becomes
 * silence.
 */
export async function loadSound(
  sound: SoundRecord,
  runtime: RuntimeInterface,
  bank: SoundBank | null,
  download?: Promise<AssetRecord | null> | null,
  tracker?: AssetLoadTracker
): Promise<SoundRecord> {
  const {storage} = runtime;
  const name = sound.md5 ?? '';
  if (!storage) {
    log.warn(`No storage module present; cannot load sound asset: ${name}`);
    return sound;
  }
  const [id, extension] = splitFirst(name, '.');
  const format = (extension || sound.dataFormat || '').toLowerCase();
  if (format) sound.dataFormat = format;
  try {
    // The first source present is the only one awaited: a download that gives null leads to
    // silence, not on to the sound's own asset or the store.
    const asset = await (download ?? sound.asset ?? storage.load(storage.AssetType.Sound, id, format));
    if (asset) return await loadSoundFromAsset(sound, asset, runtime, bank, tracker);
    log.warn(`Failed to find sound data: ${name}`);
  } catch (error) {
    log.warn(`Failed to load sound: ${name} with error: ${String(error)}`);
  }
  return fallBack(sound, runtime, bank, tracker);
}

/** Decodes the asset into a player of the sound bank. Rejects when it cannot be decoded. */
async function decodeSound(
  sound: SoundRecord,
  asset: AssetRecord,
  runtime: RuntimeInterface,
  bank: SoundBank | null,
  tracker?: AssetLoadTracker
): Promise<SoundRecord> {
  sound.asset = asset;
  syncFromAsset(sound);
  const engine = runtime.audioEngine;
  if (!engine) {
    log.warn(`No audio engine present; cannot load sound asset: ${sound.md5}`);
    return sound;
  }
  const source = {data: asset.data, name: sound.name, md5: sound.md5, format: sound.format};
  const open = (): Promise<OpenedSound> => engine.openSound(source);
  // The queue is entered only if the tracker calls back for a decoding. Without a tracker the
  // sound is opened at once, outside the limit.
  const opened = await (tracker
    ? tracker.cacheSoundBuffer(asset.assetType, asset.assetId, asset.dataFormat, () => decodeQueue.do(open))
    : open());
  const player = engine.createSoundPlayer(opened);
  sound.soundId = player.id;
  // What was decoded decides, not the numbers that the project stated.
  sound.rate = opened.sampleRate;
  sound.sampleCount = opened.length;
  bank?.addSoundPlayer(player);
  if (runtime.isPackaged) sound.asset = null;
  return sound;
}

export async function loadSoundFromAsset(
  sound: SoundRecord,
  asset: AssetRecord | null,
  runtime: RuntimeInterface,
  bank: SoundBank | null,
  tracker?: AssetLoadTracker
): Promise<SoundRecord> {
  if (!asset) {
    log.warn(`No asset data for sound: ${sound.md5}`);
    return sound;
  }
  // The asset is added to the copy, as the record may not hold it yet; this way broken remembers
  // the file that failed.
  const before = {...sound, asset};
  try {
    return await decodeSound(sound, asset, runtime, bank, tracker);
  } catch (error) {
    log.warn(`Failed to load sound: ${sound.md5} with error: ${String(error)}`);
    return fallBack(Object.assign(sound, before), runtime, bank, tracker);
  }
}

/** Silence in place of the sound, which keeps in mind what it was so that saving writes that. */
async function fallBack(
  sound: SoundRecord,
  runtime: RuntimeInterface,
  bank: SoundBank | null,
  tracker?: AssetLoadTracker
): Promise<SoundRecord> {
  const storage = runtime.storage!;
  // Must be read before decodeSound, which fills the same fields with those of the silence.
  const {asset, assetId, sampleCount, rate, format} = sound;
  const dataFormat = asset?.dataFormat ?? sound.dataFormat;
  const defaultId = storage.getDefaultAssetId(storage.AssetType.Sound)!;
  const silence = storage.get(defaultId);
  // The format belongs to the damaged file and would otherwise be passed to the engine with the
  // silence.
  sound.format = '';
  if (silence) {
    try {
      await decodeSound(sound, silence, runtime, bank, tracker);
    } catch (error) {
      log.warn('Failed to load the silent sound:', error);
    }
  }
  sound.broken = {
    assetId,
    ...(assetId && dataFormat ? {md5: `${assetId}.${dataFormat}`} : {}),
    asset,
    sampleCount,
    rate,
    format,
    dataFormat
  };
  return sound;
}
