/*
 * Saves a project's settings as a JSON file and reads such a file back. Export turns images into
 * marked records with base64 text; import reverses this, fills in what the present project needs,
 * asks the user where necessary and only then replaces the settings. Failures within either go to
 * the error store, not to the caller.
 */
import {base64ToUint8Array, uint8ArrayToBase64} from '../../common/base64';
import {isRecord} from '../../common/empty-record';
import {chooseFile} from '../../ui/desktop/choose-file';
import {saveBlobAs} from '../../ui/desktop/save-blob-as';
import {translate} from '../locales/translate';
import {usesUnsafeOptions, type PackagerOptions} from '../options';
import {APP_NAME} from '../page/brand';
import {errorStore} from '../page/task';
import {readAsArrayBuffer, readAsText} from '../read-file';
import {getOption, withOption, type OptionPath} from './option-paths';
import type {ProjectSettings} from './project-settings';

const IMAGE_MARK = '__isBlob';

async function serialize(value: unknown): Promise<unknown> {
  if (value instanceof Blob) {
    const data = uint8ArrayToBase64(new Uint8Array(await readAsArrayBuffer(value)));
    return {[IMAGE_MARK]: true, type: value.type, name: value instanceof File ? value.name : '', data};
  }
  if (!isRecord(value)) return value;
  // A setting with this key would be taken for an image when the file is read, so export stops
  // here.
  if (Object.hasOwn(value, IMAGE_MARK)) throw new Error(`Can't serialize special key: ${IMAGE_MARK}`);
  const members = Object.entries(value).map(async ([key, member]) => [key, await serialize(member)]);
  return Object.fromEntries(await Promise.all(members));
}

function deserialize(value: unknown): unknown {
  if (!isRecord(value)) return value;
  if (value[IMAGE_MARK] === true) {
    return new File([base64ToUint8Array(String(value.data))], String(value.name ?? ''), {type: String(value.type)});
  }
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, deserialize(member)]));
}

/** What players, and the sites that show games, know a game by, and what only its own project needs. */
const identity = [
  'projectId',
  'app.windowTitle',
  'app.packageName',
  'extensions',
  'cloudVariables.custom'
] as const satisfies OptionPath[];

/**
 * Starts from the given settings and overwrites only the identity paths with the project's own
 * values.
 */
const withIdentityOf = (own: PackagerOptions, given: PackagerOptions): PackagerOptions =>
  identity.reduce((options, path) => withOption(options, path, getOption(own, path)), given);

/** Failures are shown by the page. */
export async function exportSettings(settings: ProjectSettings): Promise<void> {
  try {
    // Images are read from storage asynchronously; without this wait, one that is still being read
    // would be missing from the file.
    await settings.loaded();
    const text = JSON.stringify(await serialize(settings.storable()));
    // Spaces survive the first replacement so that they can become hyphens: "My App 2!" gives
    // "my-app-2".
    const name = APP_NAME.replace(/[^a-z\d ]/gi, '')
      .replaceAll(' ', '-')
      .toLowerCase();
    saveBlobAs(`${name}-settings.json`, new Blob([text], {type: 'application/json'}));
  } catch (error) {
    errorStore.set(error);
  }
}

export async function chooseSettings(settings: ProjectSettings): Promise<void> {
  const file = await chooseFile('.json');
  if (file) await importSettings(settings, file);
}

export async function importSettings(settings: ProjectSettings, file: File): Promise<void> {
  try {
    const given = settings.complete(deserialize(JSON.parse(await readAsText(file))));
    const own = settings.options.get();
    // The id may match the current setting or the default, since the two can differ once the
    // setting is changed. Declining the question below does not cancel the import: the project
    // then keeps its own identity.
    const isKnown = [own, settings.defaults].some(({projectId}) => projectId === given.projectId);
    const isSameGame = isKnown || confirm(translate('options.confirmSameGame', {title: given.app.windowTitle}));
    const options = isSameGame ? given : withIdentityOf(own, given);
    // What this project has anyway does not come with the file.
    const known = [...own.extensions, ...settings.defaults.extensions];
    // Serves the check only. If the project has a and b and the file brings a, b and c, just c is
    // weighed, yet all three are set.
    const extensions = options.extensions.filter(url => !known.includes(url));
    // Nothing has been changed up to here, so declining leaves the settings as they were.
    if (usesUnsafeOptions({...options, extensions}) && !confirm(translate('options.confirmImportUnsafe'))) return;
    settings.replace(options);
  } catch (error) {
    errorStore.set(error);
  }
}
