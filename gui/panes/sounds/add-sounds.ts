/*
 * Brings sounds from the library, from a chosen file or from edited samples into a target, in each
 * case through vm.addSound. Some of these ways then announce the new sound through newSounds.
 */
import {EventEmitter} from '../../../common/event-emitter';
import {encodeWav} from '../../../vm/operations/wav';
import {createAssetRecord, type ChosenFile} from '../../base/media/import-files';
import {importSoundFile} from '../../base/media/import-sound';
import {loadSoundLibraryData, pickRandomly, type LibrarySound} from '../../base/media/library-data';
import {guiStorage} from '../../base/page-vm';
import type {VM} from '../../../vm/virtual-machine';
import {toAudioBuffer, type Samples} from './sample-player';

/** Tells the sound tab of sounds that it should select: "added", with the target's id. */
export const newSounds = new EventEmitter();

/**
 * Announces nothing itself; a caller that wants the sound selected emits the event afterwards.
 */
export const addLibrarySound = (
  vm: VM,
  {name, _md5: md5, format, rate, sampleCount}: LibrarySound,
  targetId?: string
): Promise<void> => vm.addSound({name, md5, format, rate, sampleCount}, targetId);

export async function addSurpriseSound(vm: VM, targetId: string): Promise<void> {
  await addLibrarySound(vm, pickRandomly(await loadSoundLibraryData()), targetId);
  // Comes after the await, so the sound is there when a listener looks for it. If adding fails,
  // the promise rejects and nothing is announced.
  newSounds.emit('added', targetId);
}

export async function addSoundFile(vm: VM, {bytes, mimeType, baseName}: ChosenFile, targetId: string): Promise<void> {
  // The name stands last, so it wins over one that the import may bring.
  await vm.addSound({...(await importSoundFile(bytes, mimeType, vm)), name: baseName}, targetId);
  newSounds.emit('added', targetId);
}

export async function addSoundFromSamples(vm: VM, samples: Samples, name: string, targetId: string): Promise<void> {
  const wav = encodeWav(toAudioBuffer(samples));
  const record = createAssetRecord(guiStorage, guiStorage.AssetType.Sound, guiStorage.DataFormat.WAV, wav);
  await vm.addSound({...record, name}, targetId);
}
