import {inlineSvgFonts} from '../../../costume-image';
import type {StageRenderer} from '../../../platform/renderer';
import type {AssetRecord} from '../../../project/records';

/** In characters: room for the costumes of a large sprite, but not for every stroke on a photo. */
const MOST = 16e6;
const uris = new Map<string, string>();
let length = 0;

/** The address of a costume's picture. Encoding takes its time, so the last ones are kept. */
export function costumeDataUriCache(asset: AssetRecord, customFonts?: StageRenderer['customFonts']): string {
  let uri = uris.get(asset.assetId);
  if (uri === undefined) {
    uri = encode(asset, customFonts);
    for (const [id, old] of uris) {
      if (length + uri.length <= MOST) break;
      uris.delete(id);
      length -= old.length;
    }
    uris.set(asset.assetId, uri);
    length += uri.length;
  }
  return uri;
}

/** A picture sees no font of its page, so it brings its own. */
function encode(asset: AssetRecord, customFonts?: StageRenderer['customFonts']): string {
  if (asset.assetType.contentType !== 'image/svg+xml') return asset.encodeDataURI();
  const svg = asset.decodeText();
  if (!/\bfont(-family)?\s*[:=](?!"none")/.test(svg)) return asset.encodeDataURI();
  return `data:image/svg+xml;utf8,${encodeURIComponent(inlineSvgFonts(svg, customFonts))}`;
}
