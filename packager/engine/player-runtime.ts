import {BUILTIN_FAMILIES, fontFileName} from '../../costume-image/fonts';
import {ZipArchive} from '../../storage/zip-archive';
import {OutdatedPackagerError} from '../errors';
import type {PackagerOptions} from '../options';
import type {DownloadedProject} from '../project/downloaded-project';

/** The parts of players, by name. The page has taken them out of its document. */
declare global {
  var __ASSETS__: Record<string, string> | undefined;
}

function asset(name: string): string {
  const content = globalThis.__ASSETS__?.[name];
  if (content === undefined) throw new OutdatedPackagerError(`The page lacks "${name}".`);
  return content;
}

/** The script that plays projects: it defines `Scaffolding`, and `ScaffoldingAddons` where the options ask for it. */
export async function loadPlayerRuntime(options: PackagerOptions, project: DownloadedProject): Promise<string> {
  const parts = [asset('player')];
  const fonts: Record<string, string> = JSON.parse(asset('player-fonts'));
  const used = await usedFonts(options, project);
  if (used.length) {
    const files = Object.fromEntries(used.map(fontFileName).map(name => [name, fonts[name]]));
    parts.push(`Scaffolding.addFonts(${JSON.stringify(files)});`);
  }
  if (options.chunks.gamepad || options.chunks.pointerlock) parts.push(asset('player-addons'));
  return parts.join('\n');
}

/** Most projects have none, and all together are as large as the player. */
async function usedFonts(options: PackagerOptions, project: DownloadedProject): Promise<readonly string[]> {
  // Extensions and the fonts' old names of Scratch 2 may ask for any.
  if (project.type !== 'sb3' || options.extensions.length) return BUILTIN_FAMILIES;
  const archive = await ZipArchive.open(new Uint8Array(project.arrayBuffer));
  const found = new Set<string>();
  const decoder = new TextDecoder();
  for (const entry of archive.entries) {
    if (!/\.svg$|(^|\/)project\.json$/.test(entry.name)) continue;
    // What is damaged is for the player, which has a stand-in for it.
    const text = decoder.decode(await entry.read().catch(() => undefined));
    if (entry.name.endsWith('.svg') && !/<text\b|font-family/.test(text)) continue;
    for (const family of BUILTIN_FAMILIES) if (text.includes(family)) found.add(family);
  }
  return BUILTIN_FAMILIES.filter(family => found.has(family));
}
