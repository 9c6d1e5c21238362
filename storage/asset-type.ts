export interface AssetType {
  contentType: string;
  name: string;
  runtimeFormat: string;
  immutable: boolean;
}

/** File endings of the formats that assets have. */
export const DataFormat = {
  JPG: 'jpg',
  JSON: 'json',
  MP3: 'mp3',
  OGG: 'ogg',
  PNG: 'png',
  SB2: 'sb2',
  SB3: 'sb3',
  SVG: 'svg',
  WAV: 'wav',
  TTF: 'ttf',
  OTF: 'otf',
  WOFF: 'woff',
  WOFF2: 'woff2'
};

/** Data of an immutable type never changes under its id; only projects are replaced under theirs. */
const row = (name: string, contentType: string, runtimeFormat: string, immutable = true): AssetType => ({
  contentType,
  name,
  runtimeFormat,
  immutable
});

export const AssetType = {
  ImageBitmap: row('ImageBitmap', 'image/png', DataFormat.PNG),
  ImageVector: row('ImageVector', 'image/svg+xml', DataFormat.SVG),
  Project: row('Project', 'application/json', DataFormat.JSON, false),
  Sound: row('Sound', 'audio/x-wav', DataFormat.WAV),
  Sprite: row('Sprite', 'application/json', DataFormat.JSON),
  Font: row('Font', 'font/ttf', DataFormat.TTF),
  CustomAsset: row('CustomAsset', 'application/octet-stream', 'bin')
};
