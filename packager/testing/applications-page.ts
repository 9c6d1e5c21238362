/*
 * Makes whole applications inside a page, with base64 going in and coming out, and with downloads
 * served from memory. `prepare` has to finish first: it puts the assets and the download functions
 * on the global object and then starts importing the engine, whose promise `makeApplication`
 * awaits. Every request for a runtime is noted in one list that lives as long as the module, so it
 * grows across calls.
 */
import type {AddressName} from '../../common/addresses';
import {base64ToUint8Array, uint8ArrayToBase64} from '../../common/base64';
import {sha256Hex} from '../../common/sha256-hex';
import type {PackagerOptions, PackagerTarget} from '../options';
import {unknownAnalysis} from '../project/analyse-project';
import type {ProjectAnalysis} from '../project/downloaded-project';

/** Bytes travel as base64. */
export interface ApplicationRequest {
  target: PackagerTarget;
  app?: Partial<PackagerOptions['app']>;
  more?: Partial<PackagerOptions>;
  project: string;
  usesSteamworks?: boolean;
  analysis?: ProjectAnalysis;
  hasJpegIcon?: boolean;
}

let made: Promise<typeof import('../engine/packager')> | undefined;

/** Before the engine loads: then it reads the addresses. */
export async function prepare(
  runtimes: Array<[setting: AddressName, archive: string]>,
  assets: Record<string, string>
): Promise<void> {
  const archives = new Map(runtimes.map(([setting, archive]) => [setting, base64ToUint8Array(archive)]));
  const addresses: Partial<Record<AddressName, string>> = {};
  for (const [setting, archive] of archives) {
    // The hash after the space is taken from the same bytes that `download` returns, so the two
    // agree for whatever archive is passed in.
    addresses[setting] = `https://runtimes.example/${setting}.zip ${await sha256Hex(archive)}`;
  }
  globalThis.__ASSETS__ = assets;
  window.PackagerPreload = {
    addresses,
    async download(setting, onProgress) {
      downloads.push(setting);
      onProgress(0.5);
      // A copy for each call: a caller that changes or transfers its buffer leaves the archive in
      // the map whole for the next download.
      return archives.get(setting)!.slice().buffer;
    },
    answerTo: async () => ({status: 0})
  };
  const {installAdapter, pageAdapter} = await import('../engine/adapter');
  installAdapter(pageAdapter);
  made = import('../engine/packager');
}

const downloads: AddressName[] = [];
/** What was asked for, in order. */
export const listDownloads = (): AddressName[] => downloads;

async function drawJpeg(): Promise<File> {
  const canvas = new OffscreenCanvas(60, 40);
  canvas.getContext('2d')!.fillRect(0, 0, 30, 40);
  return new File([await canvas.convertToBlob({type: 'image/jpeg'})], 'icon.jpg', {type: 'image/jpeg'});
}

export async function makeApplication(request: ApplicationRequest) {
  const {target, app, more, project, usesSteamworks = false, analysis = unknownAnalysis(), hasJpegIcon} = request;
  const {Packager} = await made!;
  const packager = new Packager();
  const options = Packager.DEFAULT_OPTIONS();
  // Later entries win: `more` overrides the defaults and `target` overrides `more`. `app` is
  // merged field by field with the default `app`, so an `app` inside `more` has no effect.
  packager.options = {...options, ...more, target, app: {...options.app, ...app}};
  if (hasJpegIcon) packager.options.app.icon = await drawJpeg();
  packager.project = {
    type: 'sb3',
    title: 'Game',
    arrayBuffer: base64ToUint8Array(project).buffer,
    analysis: {...analysis, usesSteamworks}
  };
  const progress: string[] = [];
  packager.addEventListener('large-asset-fetch', ({detail}) => progress.push(`${detail.asset} ${detail.progress}`));
  const {data, filename} = await packager.package();
  return {archive: uint8ArrayToBase64(new Uint8Array(await data.arrayBuffer())), filename, progress};
}
