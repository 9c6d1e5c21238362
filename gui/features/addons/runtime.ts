import type {Stop} from '../../../common/event-emitter';
import type {Editor} from '../../base/commands/command';
import {addonManifests} from '../../base/addon-settings/addon-manifests';
import {customPlugins} from '../../base/addon-settings/custom-plugins';
import type {AddonModule} from './default-addons';
import {loadEnglishMessages} from './editor-messages';
import {reportFailure} from './failure';
import {RunningAddon} from './running-addon';
import {settingsStore as store} from '../../base/addon-settings/settings-store';

const otherAddons = import.meta.glob<AddonModule>('./entries/*/addon.{ts,tsx}');

const running = new Map<string, RunningAddon>();
/** Their code is on its way. */
const starting = new Set<string>();
/** Asked for once: the browser takes its time over each request, even for what it has. */
let loadingDefaults: Promise<typeof import('./default-addons')> | undefined;

/** Runs the addons that are on, and follows what the user switches and sets. */
export async function startAddons(editor: Editor): Promise<Stop> {
  await customPlugins.refreshFromDB();
  if (!store.remote) store.readLocalStorage();
  const update = (id: string, late: boolean): Promise<void> =>
    updateAddon(editor, id, late).catch(error => reportFailure(id, error));
  const follow = async ({addonId}: {addonId: string}): Promise<void> => {
    await update(addonId, true);
    // Style sheets of others may depend on this addon.
    for (const addon of running.values()) addon.refresh();
  };
  const ends = [
    store.listen('addon-changed', follow),
    store.listen('setting-changed', follow),
    showEditorClass(editor)
  ];
  await Promise.all([...addonManifests.keys(), ...customPlugins.getIds()].map(id => update(id, false)));
  return () => ends.forEach(end => end());
}

async function updateAddon(editor: Editor, id: string, late: boolean): Promise<void> {
  const isCustom = customPlugins.isCustom(id);
  const isOn = store.getAddonEnabled(id) && (!isCustom || customPlugins.isTrusted(id));
  const addon = running.get(id);
  if (addon) {
    // Without a plugin's manifest nobody knows what it can do, but it is deleted.
    const {dynamicDisable = false} = store.getAddonManifest(id);
    const isDeleted = !isCustom && !addonManifests.has(id);
    const wasOn = !addon.disabled;
    if (isOn || dynamicDisable || isDeleted) addon.setEnabled(isOn);
    if (isOn && wasOn) addon.settingsChanged();
    return;
  }
  if (!isOn || starting.has(id)) return;
  starting.add(id);
  try {
    const {resources} = await (isCustom ? loadPlugin(id) : loadAddon(id));
    const started = new RunningAddon(id, resources, store, editor, late);
    started.start();
    running.set(id, started);
  } finally {
    starting.delete(id);
  }
  // It may have been switched off meanwhile.
  if (!store.getAddonEnabled(id)) await updateAddon(editor, id, late);
}

async function loadAddon(id: string): Promise<AddonModule> {
  const find = <T>(found: Record<string, T>, name: string): T | undefined =>
    found[`./entries/${id}/${name}.ts`] ?? found[`./entries/${id}/${name}.tsx`];
  const load = find(otherAddons, 'addon');
  if (load) return load();
  const {defaultAddons} = await (loadingDefaults ??= import('./default-addons'));
  // Some only switch a command.
  return find(defaultAddons, 'default-addon') ?? {resources: {}};
}

/** Plugins may ask for the editor's texts. */
async function loadPlugin(id: string): Promise<AddonModule> {
  await loadEnglishMessages();
  return customPlugins.getEntry(id);
}

/** While the editor is shown, and not only the stage. */
function showEditorClass({store: {getState, subscribe}}: Editor): Stop {
  const show = (): void =>
    void document.body.classList.toggle('kq-body-editor', !getState().scratchGui.mode.isPlayerOnly);
  show();
  return subscribe(show);
}
