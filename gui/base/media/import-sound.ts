import {encodeWav} from '../../../vm/operations/wav';
import {guiStorage} from '../page-vm';
import type {VM} from '../../../vm/virtual-machine';
import {createAssetRecord, type NewAsset} from './import-files';
import {sampleRateOf} from './sample-rate';

/** The sound files that can be added, as file choosers name them. */
export const SOUND_FILES = '.wav, .mp3, .ogg, .flac, .aac, .m4a';

const WAV = ['audio/wav', 'audio/wave', 'audio/x-wav', 'audio/x-pn-wav'];
const MP3 = ['audio/mp3', 'audio/mpeg'];
/** Where neither the file nor the project's speakers tell a rate. */
const USUAL_RATE = 48000;

/** MP3 and WAV files are kept as they are, all others become WAV. Rejects what the project could not play. */
export async function importSoundFile(file: ArrayBuffer, mimeType: string, vm: VM): Promise<NewAsset> {
  const {AssetType, DataFormat} = guiStorage;
  const bytes = new Uint8Array(file);
  const add = (format: string, data: Uint8Array): NewAsset =>
    createAssetRecord(guiStorage, AssetType.Sound, format, data);
  if (!WAV.includes(mimeType) && !MP3.includes(mimeType)) return add(DataFormat.WAV, await decodeToWav(bytes));
  await vm.runtime.audioEngine?.decodeSoundBuffer({data: bytes});
  return add(MP3.includes(mimeType) ? DataFormat.MP3 : DataFormat.WAV, bytes);
}

/** With the channels and the sample rate that the file has. */
async function decodeToWav(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array> {
  const context = new OfflineAudioContext(1, 1, sampleRateOf(bytes) ?? USUAL_RATE);
  return encodeWav(await context.decodeAudioData(bytes.slice().buffer));
}
