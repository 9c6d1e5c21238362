import {readdir} from 'node:fs/promises';
import {assetOrigins, FILE_SCHEMES} from './scheme-table';

let files: Promise<ReadonlySet<string>> | undefined;

/** Names of the library assets that the application is installed with; read once. */
export function listLocalFilesCached(): Promise<ReadonlySet<string>> {
  files ??= readdir(FILE_SCHEMES.get('zp-library')!.root).then(
    names => new Set(names.map(name => name.replace('.br', ''))),
    error => {
      console.error('Could not list the offline library:', error);
      return new Set<string>();
    }
  );
  return files;
}

/** Where an asset's request goes. Nothing: the address names no asset. */
export async function getAssetRedirect(
  url: string,
  origins = assetOrigins,
  list = listLocalFilesCached
): Promise<string | 'pass' | undefined> {
  if (!URL.canParse(url) || !origins.includes(new URL(url).origin)) return undefined;
  const name = /[0-9a-f]{32}\.\w{3}/i.exec(url)?.[0];
  if (!name) return undefined;
  return (await list()).has(name) ? `zp-library://./${name}` : 'pass';
}
