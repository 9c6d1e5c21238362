/*
 * Names the targets a project can be packaged for and sorts them into two lists of groups. The
 * record at the top must have an entry for each `PackagerTarget`, or it does not compile;
 * `environmentName` looks a target up there and has the label translated.
 */
import type {MessageId, Translate} from '../locales/translate';
import type {PackagerTarget} from '../options';

/** What a project can become: the label, and the word for its "{type}". */
const labels: Record<PackagerTarget, [label: MessageId, type?: string]> = {
  html: ['options.html'],
  zip: ['options.zip'],
  'zip-one-asset': ['options.zip-one-asset'],
  'electron-win32': ['options.application-win32', 'Electron'],
  'electron-win64': ['options.application-win64', 'Electron'],
  'electron-win-arm': ['options.application-win-arm', 'Electron'],
  'electron-mac': ['options.application-mac', 'Electron'],
  'electron-linux64': ['options.application-linux64', 'Electron'],
  'electron-linux-arm32': ['options.application-linux-arm32', 'Electron'],
  'electron-linux-arm64': ['options.application-linux-arm64', 'Electron'],
  'nwjs-win32': ['options.application-win32', 'NW.js'],
  'nwjs-win64': ['options.application-win64', 'NW.js'],
  'nwjs-mac': ['options.application-mac', 'NW.js'],
  'nwjs-linux-x64': ['options.application-linux64', 'NW.js'],
  'webview-mac': ['options.application-mac', 'WKWebView']
};

/**
 * Together with `otherEnvironments` this also decides which stored targets are valid: `merge`
 * flattens both lists, and a target in neither falls back to the default.
 */
export const mainEnvironments: PackagerTarget[][] = [
  ['html', 'zip'],
  ['electron-win32', 'webview-mac', 'electron-linux64']
];
export const otherEnvironments: PackagerTarget[][] = [
  ['zip-one-asset'],
  ['electron-win64', 'electron-win-arm', 'electron-mac', 'electron-linux-arm32', 'electron-linux-arm64'],
  ['nwjs-win32', 'nwjs-win64', 'nwjs-mac', 'nwjs-linux-x64']
];

/**
 * `nwjs-mac` and `electron-mac` share one label and differ only in the type filled in; `zip` has
 * no type and passes an empty text.
 */
export function environmentName(target: PackagerTarget, translate: Translate): string {
  const [label, type = ''] = labels[target];
  return translate(label, {type});
}
