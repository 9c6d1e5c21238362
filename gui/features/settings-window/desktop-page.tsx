/*
 * Shows the settings held by the desktop application and writes each change back through
 * window.EditorPreload. Tables describe the rows, and their ids double as the keys for reading and
 * writing, so one change function serves every control. A change appears at once, is then sent to
 * the bridge, and is replaced by what the bridge reports if saving fails. Settings are also read
 * again when the window gains focus. The device menus combine the stored choice with the list of
 * connected devices, which arrives later.
 */
import {CircleAlert} from 'lucide-react';
import {useEffect, useState} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import type {ChangeableDesktopSettings, DesktopSettings} from '../../../common/desktop-bridge';
import {SelectMenu} from '../../../ui/controls/select-menu';
import {SettingRow} from '../../../ui/controls/setting-row';
import {addresses} from '../../../ui/desktop/brand';
import {guiLog} from '../../../ui/desktop/gui-log';
import {TextSwitchRow} from './section-page';
import styles from './settings.module.css';

type Key = keyof ChangeableDesktopSettings;
/**
 * Keeps the keys whose value is a boolean. Each other key maps to never, which vanishes from the
 * union: 'spellchecker' stays, while 'updateChecker' with its four words drops out. A switch
 * therefore can't be tied to a setting that isn't on or off.
 */
type SwitchKey = {[K in Key]: ChangeableDesktopSettings[K] extends boolean ? K : never}[Key];
interface Texts {
  label: MessageDescriptor;
  help: MessageDescriptor;
}

/**
 * The value type comes from the settings themselves, so a misspelled choice fails to compile. The
 * menu lists them in this order.
 */
const updateChoices: Array<{value: ChangeableDesktopSettings['updateChecker']; label: MessageDescriptor}> = [
  {
    value: 'unstable',
    label: {id: 'vn.settingsModal.desktop.updateAll', defaultMessage: 'All updates, including betas'}
  },
  {value: 'stable', label: {id: 'vn.settingsModal.desktop.updateStable', defaultMessage: 'Stable updates'}},
  {value: 'security', label: {id: 'vn.settingsModal.desktop.updateSecurity', defaultMessage: 'Security updates only'}},
  {value: 'never', label: {id: 'vn.settingsModal.desktop.updateNever', defaultMessage: 'Never'}}
];
/**
 * Stands apart from the switches because it has more than two values and is shown only if
 * updateCheckerAllowed is set.
 */
const updates: Texts = {
  label: {id: 'vn.settingsModal.desktop.updateChecker', defaultMessage: 'Update notifications'},
  help: {
    id: 'vn.settingsModal.desktop.updateCheckerHelp',
    defaultMessage:
      'Controls which app updates you are notified about. Security updates only shows the most important releases; Never disables the update check entirely.'
  }
};
/**
 * The id is the key of the setting, and kind is compared with the kind of each connected device.
 * Both must belong to the same sort of device, or the menu would offer cameras for the microphone.
 */
const devices: Array<Texts & {id: 'microphone' | 'camera'; kind: MediaDeviceKind}> = [
  {
    id: 'microphone',
    kind: 'audioinput',
    label: {id: 'vn.settingsModal.desktop.microphone', defaultMessage: 'Microphone'},
    help: {
      id: 'vn.settingsModal.desktop.microphoneHelp',
      defaultMessage: 'The input device projects use to record audio, such as the microphone extension.'
    }
  },
  {
    id: 'camera',
    kind: 'videoinput',
    label: {id: 'vn.settingsModal.desktop.camera', defaultMessage: 'Camera'},
    help: {
      id: 'vn.settingsModal.desktop.cameraHelp',
      defaultMessage: 'The camera projects use for video sensing.'
    }
  }
];
/**
 * One row is drawn for each entry, in this order. Adding a boolean setting takes an entry here and
 * no further code in the page.
 */
const switches: Array<Texts & {id: SwitchKey}> = [
  {
    id: 'backgroundThrottling',
    label: {
      id: 'vn.settingsModal.desktop.backgroundThrottling',
      defaultMessage: 'Pause when the window is not visible'
    },
    help: {
      id: 'vn.settingsModal.desktop.backgroundThrottlingHelp',
      defaultMessage:
        'Slows down projects while the window is hidden or minimized to save power. Disable this if projects need to keep running in the background.'
    }
  },
  {
    id: 'bypassCORS',
    label: {
      id: 'vn.settingsModal.desktop.bypassCORS',
      defaultMessage: 'Allow projects to access any website (requires restart, dangerous)'
    },
    help: {
      id: 'vn.settingsModal.desktop.bypassCORSHelp',
      defaultMessage:
        'Lets projects fetch data from websites that would normally block them. Only enable this for projects you trust, as it removes a security protection.'
    }
  },
  {
    id: 'spellchecker',
    label: {id: 'vn.settingsModal.desktop.spellchecker', defaultMessage: 'Spellchecker (requires restart)'},
    help: {
      id: 'vn.settingsModal.desktop.spellcheckerHelp',
      defaultMessage: 'Underlines misspelled words in text fields like the ask block prompt and costume names.'
    }
  },
  {
    id: 'exitFullscreenOnEscape',
    label: {
      id: 'vn.settingsModal.desktop.exitFullscreenOnEscape',
      defaultMessage: 'Exit fullscreen when escape is pressed'
    },
    help: {
      id: 'vn.settingsModal.desktop.exitFullscreenOnEscapeHelp',
      defaultMessage:
        'Lets the Escape key leave fullscreen mode. Disable this if your project uses Escape for its own controls.'
    }
  }
];
/**
 * A list of its own, so that it can be appended as a whole or left out, depending on hasGallery.
 */
const cloudExtensions: typeof switches = [
  {
    id: 'cloudExtensions',
    label: {id: 'vn.settingsModal.desktop.cloudExtensions', defaultMessage: 'Load extensions from the cloud'},
    help: {
      id: 'vn.settingsModal.desktop.cloudExtensionsHelp',
      defaultMessage:
        'Loads extensions from the internet when possible, falling back to local copies when offline or unreachable.'
    }
  }
];

/** There must be a site that they could come from. */
const hasGallery = Boolean(addresses.zepharionGallery || addresses.oveltGallery);

/** What the application keeps for all its windows. */
export function DesktopPage() {
  const {formatMessage} = useIntl();
  const {settings, hasFailed, change} = useDesktopSettings();
  // Empty on the first render, so until the list arrives the menus offer just the system default.
  const connected = useMediaDevices();
  // The first entry of both device menus. A device setting of null is shown as this one.
  const systemDefault = formatMessage({id: 'vn.settingsModal.desktop.systemDefault', defaultMessage: 'System default'});
  // Without the desktop bridge there is nothing to show. This has to come after the hooks, which
  // React needs to be called in the same order on every render.
  if (!settings) return null;
  return (
    <>
      {hasFailed && (
        <p className={`field-message ${styles.failure}`} role="alert">
          <CircleAlert size={16} />
          <FormattedMessage
            id="vn.settingsModal.desktop.notSaved"
            defaultMessage="The setting could not be saved, so nothing has changed. Is the disk full or write-protected?"
          />
        </p>
      )}
      {settings.updateCheckerAllowed && (
        <SettingRow label={formatMessage(updates.label)} help={formatMessage(updates.help)}>
          <SelectMenu
            align="right"
            ariaLabel={formatMessage(updates.label)}
            options={updateChoices.map(({value, label}) => ({value, label: formatMessage(label)}))}
            value={settings.updateChecker}
            onChange={value => change('updateChecker', value as ChangeableDesktopSettings['updateChecker'])}
          />
        </SettingRow>
      )}
      {devices.map(({id, kind, label, help}) => (
        <SettingRow key={id} label={formatMessage(label)} help={formatMessage(help)}>
          <SelectMenu
            align="right"
            ariaLabel={formatMessage(label)}
            options={[
              {value: '', label: systemDefault},
              ...connected
                .filter(device => device.kind === kind && device.deviceId !== '')
                .map(device => ({value: device.deviceId, label: device.label || device.deviceId}))
            ]}
            value={settings[id] ?? ''}
            onChange={device => change(id, device || null)}
          />
        </SettingRow>
      ))}
      {[...switches, ...(hasGallery ? cloudExtensions : [])].map(({id, ...texts}) => (
        <TextSwitchRow key={id} {...texts} checked={settings[id]} onChange={isOn => change(id, isOn)} />
      ))}
      <button
        type="button"
        className={`button ${styles.last}`}
        onClick={() => void window.EditorPreload?.openUserData()}
      >
        <FormattedMessage id="vn.settingsModal.desktop.openUserData" defaultMessage="Open user data folder" />
      </button>
    </>
  );
}

/**
 * Holds the page's copy of the settings. The application keeps the real ones, so this copy may run
 * ahead of them only while a change is being saved.
 */
function useDesktopSettings() {
  const [settings, setSettings] = useState(readSettings);
  const [hasFailed, setHasFailed] = useState(false);
  useEffect(() => {
    // Another window may have changed them.
    const read = (): void => setSettings(readSettings());
    window.addEventListener('focus', read);
    return () => window.removeEventListener('focus', read);
  }, []);
  // K ties the value to its key: 'updateChecker' accepts only its own words, and a switch only a
  // boolean.
  const change = async <K extends Key>(key: K, value: ChangeableDesktopSettings[K]): Promise<void> => {
    // Builds on the latest state, so two quick changes to different keys both remain visible.
    // Settings that are undefined stay undefined.
    setSettings(before => before && {...before, [key]: value});
    try {
      // The bridge is surely there: the controls that call this are drawn only once settings were
      // read through it.
      await window.EditorPreload!.setDesktopSetting(key, value);
      // A later success takes the message about an earlier failure away.
      setHasFailed(false);
    } catch (error) {
      guiLog.error('Failed to set desktop setting:', key, error);
      // Reads the settings anew instead of undoing the one key, so the controls show what the
      // application has really kept.
      setSettings(readSettings());
      setHasFailed(true);
    }
  };
  return {settings, hasFailed, change};
}

/**
 * Undefined where the page runs without the desktop bridge, which leaves the whole page empty.
 */
const readSettings = (): DesktopSettings | undefined => window.EditorPreload?.getDesktopSettings();

/**
 * Lists cameras, microphones and other media devices together. The caller filters them by kind.
 */
function useMediaDevices(): MediaDeviceInfo[] {
  const [connected, setConnected] = useState<MediaDeviceInfo[]>([]);
  useEffect(() => {
    const list = (): void => {
      // Browsers leave mediaDevices undefined outside secure contexts. The optional chain then
      // skips the call and the then() as well. If listing fails, the previous list stays.
      navigator.mediaDevices?.enumerateDevices().then(setConnected, () => {});
    };
    list();
    // Fires when a device is plugged in or removed, so the menus follow without being reopened.
    navigator.mediaDevices?.addEventListener('devicechange', list);
    return () => navigator.mediaDevices?.removeEventListener('devicechange', list);
  }, []);
  return connected;
}
