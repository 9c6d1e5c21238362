/*
 * Lets the user choose for which projects the player takes over a project's theme. One table,
 * modes, serves both as the list of options, in the order written, and as the check on what was
 * stored. The choice goes straight from the menu into the setting, and useSetting brings it back.
 */
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {SelectMenu} from '../ui/controls/select-menu';
import {SettingRow} from '../ui/controls/setting-row';
import {setting, useSetting} from '../ui/preferences/setting';

/** Read by the player of the community's site. The editor asks about each theme itself. */
const modes: Record<string, MessageDescriptor> = {
  all: {id: 'vn.community.settings.all', defaultMessage: 'All projects'},
  followed: {id: 'vn.community.settings.followed', defaultMessage: 'Only creators I follow'},
  hearted: {id: 'vn.community.settings.hearted', defaultMessage: 'Only projects I have hearted'},
  none: {id: 'vn.community.settings.none', defaultMessage: 'Never'}
};

/**
 * Kept at module level, so that every render of the panel uses the same setting object.
 */
const projectThemeMode = setting({
  key: 'vn:project-theme-mode',
  default: 'all',
  // Text that is not a key of modes counts as 'all': 'hearted' stays 'hearted', 'friends' becomes
  // 'all'. Object.hasOwn also turns down inherited names such as 'toString', which the in operator
  // would accept.
  read: text => (Object.hasOwn(modes, text) ? text : 'all')
});

export function ProjectThemesPanel() {
  const {formatMessage} = useIntl();
  const label = formatMessage({
    id: 'vn.community.settings.applyProjectThemesFor',
    defaultMessage: 'Apply project themes for'
  });
  return (
    <>
      <h2 className="section">
        <FormattedMessage id="vn.community.settings.projectThemes" defaultMessage="Project themes" />
      </h2>
      <p className="hint">
        <FormattedMessage
          id="vn.community.settings.projectThemesLead"
          defaultMessage="Some projects come with their own Ovelt theme. Choose when the player should switch to a project's theme automatically."
        />
      </p>
      <SettingRow label={label}>
        <SelectMenu
          align="right"
          ariaLabel={label}
          options={Object.entries(modes).map(([value, name]) => ({value, label: formatMessage(name)}))}
          value={useSetting(projectThemeMode)}
          onChange={projectThemeMode.set}
        />
      </SettingRow>
    </>
  );
}
