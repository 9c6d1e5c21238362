import type {AssetRecord, CostumeRecord} from '../../../../project/records';
import {pageText} from '../../../../ui/locales/page-text';
import type {BackpackRecord} from './backpack-db';

export type BackpackItemType = 'script' | 'costume' | 'sound' | 'sprite';

/** Drawings say in their file where their centre is; pictures cannot. */
export type PictureCentre = Partial<Pick<CostumeRecord, 'rotationCenterX' | 'rotationCenterY' | 'bitmapResolution'>>;

export const centreOf = ({rotationCenterX, rotationCenterY, bitmapResolution}: PictureCentre): PictureCentre =>
  rotationCenterX === undefined ? {} : {rotationCenterX, rotationCenterY, bitmapResolution};

/** What the user keeps for other projects, without its file. */
export interface BackpackItem extends PictureCentre {
  id: string;
  type: BackpackItemType;
  mime: string;
  name: string;
  /** Of costumes and sounds: the name under which the asset store finds the file. */
  body?: string;
  /** Of scripts and sprites: where `fetchBackpackJson` and `fetchBackpackBytes` find the file. */
  bodyUrl?: string;
  thumbnailUrl?: string;
}

/** What is saved. */
export interface BackpackPayload extends PictureCentre {
  type: BackpackItemType;
  mime: string;
  name: string;
  /** The file. */
  body: Uint8Array;
  /** A small PNG in Base64. */
  thumbnail: string;
  /** Of costumes and sounds: where the file comes from. */
  asset?: AssetRecord;
}

export const missingFile = (name: string): Error =>
  new Error(pageText({id: 'vn.backpack.missingFile', defaultMessage: 'The file of "{name}" is missing'}, {name}));

/** All other sounds are WAV. */
const SOUND_EXTENSIONS: Record<string, string> = {
  'audio/mp3': 'mp3',
  'audio/mpeg': 'mp3',
  'audio/ogg': 'ogg',
  'application/ogg': 'ogg'
};
/** JPEG pictures have always been kept under the ending of the others. */
const COSTUME_EXTENSIONS: Record<string, string> = {'image/svg+xml': 'svg', 'image/png': 'png', 'image/jpeg': 'png'};

/** The file's ending in the asset store; none where it is no costume or sound that the editor knows. */
export function extensionOf({type, mime}: Pick<BackpackRecord, 'type' | 'mime'>): string | undefined {
  if (type === 'sound') return SOUND_EXTENSIONS[mime] ?? 'wav';
  return type === 'costume' ? COSTUME_EXTENSIONS[mime] : undefined;
}
