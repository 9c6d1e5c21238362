/*
 * Turns a finished website into the file list of a program for the chosen target. It first fetches
 * the runtime archives one after another, gathers them with the icon and the project's analysis,
 * and hands everything to one of three builders, so a failed download rejects before any of them
 * starts. A text on how to run the program is added last, outside its folder.
 */
import {ZipArchive, type FileToZip} from '../../../storage/zip-archive';
import type {PackagerOptions} from '../../options';
import type {DownloadedProject} from '../../project/downloaded-project';
import type {PackagerAdapter} from '../adapter';
import {textFile, type ApplicationParts} from './application';
import {addElectron} from './electron';
import {writeHowToRun} from './how-to-run';
import {fetchLargeAsset, runtimes, STEAMWORKS, STEAMWORKS_TARGETS} from './large-assets';
import {addNwJS} from './nwjs';
import {addWebViewMac} from './webview-mac';

interface Request {
  options: PackagerOptions;
  project: DownloadedProject;
  adapter: PackagerAdapter;
  signal: AbortSignal;
  onProgress(asset: string, progress: number): void;
}

/** Turns the files of a website into those of a program. */
export async function createApplication(site: readonly FileToZip[], request: Request): Promise<FileToZip[]> {
  const {options, project, adapter} = request;
  const {target} = options;
  const open = async (wanted: Parameters<typeof fetchLargeAsset>[0]): Promise<ZipArchive> =>
    ZipArchive.open(await fetchLargeAsset(wanted, request));
  const archives: ZipArchive[] = [];
  // The order has to be kept, since builders choose by position: for electron-mac the first is
  // Intel, the second Apple silicon.
  for (const runtime of runtimes[target] ?? []) archives.push(await open(runtime));
  // Null below means that Steam plays no part; an empty list means that it is wanted but the
  // module has no source.
  const usesSteamworks = project.analysis.usesSteamworks && STEAMWORKS_TARGETS.includes(target);
  const parts: ApplicationParts = {
    options,
    analysis: project.analysis,
    site,
    icon: await adapter.getAppIcon(options.app.icon),
    runtimes: archives,
    steamworks: usesSteamworks ? (STEAMWORKS.source ? (await open(STEAMWORKS)).entries.map(toFile) : []) : null
  };
  const add = target.startsWith('electron-') ? addElectron : target.startsWith('nwjs-') ? addNwJS : addWebViewMac;
  const howToRun = writeHowToRun(options);
  return [...(await add(parts)), textFile(howToRun.name, howToRun.text)];
}

const toFile = (entry: ZipArchive['entries'][number]): FileToZip => ({name: entry.name, entry});
