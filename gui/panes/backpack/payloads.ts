/*
 * Turns costumes, sounds, sprites and scripts into what the backpack saves: a file as bytes, its
 * MIME type, a name and a picture. Costumes and sounds have to pass a check of their file and
 * format, and take their asset along. A sprite is exported whole as a ZIP archive, and a script
 * becomes JSON. A failed check throws, whereas a sprite that no longer exists gives null.
 */
import type {CostumeRecord, SoundRecord} from '../../../project/records';
import {centreOf, missingFile, type BackpackPayload} from './storage/backpack-item';
import soundPicture from './storage/sound.png?inline';
import type {VM} from '../../../vm/virtual-machine';
import {makeThumbnailPng} from '../../base/workspace/thumbnails';
import {costumeDataUriCache} from '../asset-list/costume-data-uri-cache';

const costumeTypes: Record<string, string> = {svg: 'image/svg+xml', png: 'image/png', jpg: 'image/jpeg'};
const soundTypes: Record<string, string> = {wav: 'audio/x-wav', mp3: 'audio/mp3', ogg: 'audio/ogg'};

/** A stand-in is shown for a missing file; nobody wants to keep that. */
function demandFile({name, asset, broken}: CostumeRecord | SoundRecord): void {
  if (!asset || broken) throw missingFile(name);
}

function demandFormat(kind: string, types: Record<string, string>, format: string | undefined): string {
  // `hasOwn` keeps inherited names such as "toString" from passing as formats.
  if (!format || !Object.hasOwn(types, format)) throw new Error(`Unsupported ${kind} format: ${format || 'unknown'}`);
  return types[format];
}

const makePicture = ({asset}: CostumeRecord, vm: VM): Promise<string> =>
  makeThumbnailPng(costumeDataUriCache(asset!, vm.renderer?.customFonts));

export async function makeCostumeBackpackPayload(costume: CostumeRecord, vm: VM): Promise<BackpackPayload> {
  demandFile(costume);
  // The fields are evaluated in order, so an unsupported format throws before the costume is
  // exported or drawn.
  return {
    type: 'costume',
    mime: demandFormat('costume', costumeTypes, costume.dataFormat),
    name: costume.name,
    body: vm.getExportedCostume(costume),
    thumbnail: await makePicture(costume, vm),
    asset: costume.asset!,
    ...centreOf(costume)
  };
}

/**
 * Not async, unlike the others: a bad sound throws at the call itself instead of rejecting a
 * promise.
 */
export function makeSoundBackpackPayload(sound: SoundRecord): BackpackPayload {
  demandFile(sound);
  return {
    type: 'sound',
    mime: demandFormat('sound', soundTypes, sound.dataFormat),
    name: sound.name,
    body: sound.asset!.data,
    thumbnail: soundPicture.split(',')[1],
    asset: sound.asset!
  };
}

/** Null when the sprite is gone. */
export async function makeSpriteBackpackPayload(targetId: string, vm: VM): Promise<BackpackPayload | null> {
  const target = vm.runtime.getTargetById(targetId);
  if (!target) return null;
  // The picture is made after the export has finished, so it shows the costume that is current by
  // then.
  return {
    type: 'sprite',
    mime: 'application/zip',
    name: target.getName(),
    body: await vm.exportSprite(targetId, 'uint8array'),
    thumbnail: await makePicture(target.getCostumes()[target.currentCostume], vm)
  };
}

/**
 * The blocks are written as UTF-8 JSON, which `fetchBackpackJson` decodes and parses again.
 */
export async function codePayload(blocks: unknown, name: string, picture: string): Promise<BackpackPayload> {
  return {
    type: 'script',
    mime: 'application/json',
    name,
    body: new TextEncoder().encode(JSON.stringify(blocks)),
    thumbnail: await makeThumbnailPng(picture)
  };
}
