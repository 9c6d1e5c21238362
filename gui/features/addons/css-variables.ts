/*
 * Sets an addon's settings, and values computed from them, as custom properties on the root
 * element. Settings go first, so a computed value of the same name replaces one. Nothing here
 * watches the store: after a change publishVariables has to run again.
 */
import {relativeLuminance} from '../../../ui/themes/color-helpers';
import type {CssValue} from '../../base/addon-settings/manifest';
import type {SettingsStore} from '../../base/addon-settings/settings-store';

/** Brighter colours get dark text. */
const BRIGHT = 0.4;

const camelCase = (id: string): string => id.replace(/-(.)/g, (_, letter: string) => letter.toUpperCase());

/** Style sheets read an addon's settings as "--addonId-setting". */
export function publishVariables(store: SettingsStore, addonId: string): void {
  const {settings = [], customCssVariables = []} = store.getAddonManifest(addonId);
  const {style} = document.documentElement;
  // Only the addon's id loses its hyphens: 'my-addon' with 'text-size' gives
  // '--myAddon-text-size'.
  const publish = (name: string, value: string): void => style.setProperty(`--${camelCase(addonId)}-${name}`, value);
  for (const {id} of settings) publish(id, String(store.getAddonSetting(addonId, id)));
  for (const {name, value} of customCssVariables) publish(name, compute(store, addonId, value));
}

function compute(store: SettingsStore, addonId: string, value: CssValue): string {
  if (value.type === 'settingValue') return String(store.getAddonSetting(addonId, value.settingId));
  const source = compute(store, addonId, value.source);
  switch (value.type) {
    case 'map':
      return value.options[source] ?? '';
    case 'textColor':
      return relativeLuminance(source) > BRIGHT ? (value.black ?? '#000000') : (value.white ?? '#ffffff');
    case 'multiply': {
      const {r = 1, g = 1, b = 1} = value;
      // The source has to be '#' and six hex digits. For '#804020' with r 0.5, '80' is 128 and
      // becomes 64, giving rgb(64, 64, 32).
      const channels = [r, g, b].map((factor, i) =>
        Math.round(parseInt(source.slice(1 + 2 * i, 3 + 2 * i), 16) * factor)
      );
      return `rgb(${channels.join(', ')})`;
    }
  }
}
