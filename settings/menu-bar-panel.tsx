/*
 * Shows two settings for the menu bar, a switch for the accent colour and a menu for the text
 * mode. Both read their value through useSetting and write through the shared change helper, which
 * also tells the page above. The panel keeps no state of its own.
 */
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {SelectMenu} from '../ui/controls/select-menu';
import {SettingRow, SwitchRow} from '../ui/controls/setting-row';
import {useSetting, type Setting} from '../ui/preferences/setting';
import {accentMenuBar, MENU_BAR_TEXT_MODES, menuBarText, type MenuBarText} from '../ui/themes/menu-bar-appearance';
import type {PanelProps} from './community-settings-page';

/**
 * Being a Record over MenuBarText, this fails to compile when a mode is added without a label. The
 * order in the menu comes from MENU_BAR_TEXT_MODES, not from here.
 */
const modes: Record<MenuBarText, MessageDescriptor> = {
  auto: {id: 'vn.community.settings.menuBarText.auto', defaultMessage: 'Auto'},
  light: {id: 'vn.community.settings.menuBarText.light', defaultMessage: 'Light'},
  dark: {id: 'vn.community.settings.menuBarText.dark', defaultMessage: 'Dark'}
};

export function MenuBarPanel({onChangeTheme}: PanelProps) {
  const {formatMessage} = useIntl();
  const label = formatMessage({id: 'vn.community.settings.menuBarText', defaultMessage: 'Menu bar text'});
  // Stores first, so that whatever onChangeTheme sets off already finds the new value. The updater
  // returns the theme it was given: neither setting is part of the theme.
  const change = <T,>(setting: Setting<T>, value: T): void => {
    setting.set(value);
    // This page has the colours, too.
    onChangeTheme(theme => theme);
  };
  return (
    <>
      <h2 className="section">
        <FormattedMessage id="vn.community.settings.menuBar" defaultMessage="Menu bar" />
      </h2>
      <div>
        <SwitchRow
          label={formatMessage({id: 'vn.community.settings.accentMenuBar', defaultMessage: 'Accent-colored menu bar'})}
          checked={useSetting(accentMenuBar)}
          onChange={isOn => change(accentMenuBar, isOn)}
        />
        <SettingRow label={label}>
          <SelectMenu
            align="right"
            ariaLabel={label}
            options={MENU_BAR_TEXT_MODES.map(mode => ({value: mode, label: formatMessage(modes[mode])}))}
            value={useSetting(menuBarText)}
            onChange={mode => change(menuBarText, mode as MenuBarText)}
          />
        </SettingRow>
      </div>
    </>
  );
}
