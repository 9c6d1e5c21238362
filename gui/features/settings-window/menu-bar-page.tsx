/*
 * Builds the menu bar page from the layout editor and two lists of settings, one for the items and
 * one for autosave. The lists name only ids; label, type, options and limits come from
 * menuBarSettingDefinitions, and a row picks its control by the type. Rows read and write through
 * the menu bar preferences and redraw when these report a change.
 */
import {useSyncExternalStore} from 'react';
import {useIntl} from 'react-intl';
import {SettingRow, SwitchRow} from '../../../ui/controls/setting-row';
import {BufferedInput} from '../../../ui/controls/buffered-input';
import {SelectMenu} from '../../../ui/controls/select-menu';
import {
  getMenuBarSetting,
  menuBarSettingDefinitions,
  setMenuBarSetting,
  subscribeMenuBarSettings,
  type MenuBarSettingDefinition,
  type MenuBarSettingId
} from '../../../ui/preferences/menu-bar-settings';
import {MenuBarLayoutEditor} from './menu-bar-layout-editor';
import {SectionPage, type Section} from './section-page';
import styles from './settings.module.css';

/**
 * Decides which settings are listed, not their order: the list filters the definitions and so
 * follows theirs.
 */
const itemSettings: MenuBarSettingId[] = [
  'menu_labels',
  'show_block_count',
  'show_costume_count',
  'show_sound_count',
  'show_complexity_score',
  'show_media_recorder'
];
const autosaveSettings: MenuBarSettingId[] = [
  'autosave_enabled',
  'autosave_interval',
  'autosave_notifications',
  'autosave_only_when_changed'
];

const MenuBarSettingsList = ({ids}: {ids: readonly MenuBarSettingId[]}) =>
  menuBarSettingDefinitions
    .filter(({id}) => ids.includes(id))
    .map(definition => <MenuBarSettingRow key={definition.id} definition={definition} />);

/**
 * A boolean gets a switch, a select its menu, and whatever remains a number field with the
 * definition's min and max.
 */
function MenuBarSettingRow({definition}: {definition: MenuBarSettingDefinition}) {
  const {formatMessage} = useIntl();
  // React compares the results of successive readings, so getMenuBarSetting has to return the same
  // value while nothing has changed. A new object each time would make the row render without end.
  const value = useSyncExternalStore(subscribeMenuBarSettings, () => getMenuBarSetting(definition.id));
  // Serves the definition and its options alike, as both carry a labelId and a label.
  const text = ({labelId, label}: {labelId: string; label: string}): string =>
    formatMessage({id: labelId, defaultMessage: label});
  const label = text(definition);
  // Passes on what the control gives, without converting it. The conversions in this component
  // only fit the stored value to a control.
  const set = (changed: unknown): void => setMenuBarSetting(definition.id, changed);
  if (definition.type === 'boolean') return <SwitchRow label={label} checked={Boolean(value)} onChange={set} />;
  return (
    <SettingRow label={label}>
      {definition.type === 'select' ? (
        <SelectMenu
          align="right"
          ariaLabel={label}
          options={definition.options.map(option => ({value: option.value, label: text(option)}))}
          value={String(value)}
          onChange={set}
        />
      ) : (
        <BufferedInput
          type="number"
          className={`field field-number ${styles.side}`}
          aria-label={label}
          min={definition.min}
          max={definition.max}
          value={Number(value)}
          onSubmit={set}
        />
      )}
    </SettingRow>
  );
}

/**
 * The entries are components. Their wrappers are made once here, since a new function on each
 * render would be a new component to React, which would then rebuild the rows.
 */
const sections: Section[] = [
  {title: {id: 'vn.settings.menuBarLayoutHeader', defaultMessage: 'Layout'}, entries: [MenuBarLayoutEditor]},
  {
    title: {id: 'vn.settings.menuBarItemsHeader', defaultMessage: 'Menu Items'},
    entries: [() => <MenuBarSettingsList ids={itemSettings} />]
  },
  {
    title: {id: 'vn.settings.autosaveHeader', defaultMessage: 'Autosave'},
    entries: [() => <MenuBarSettingsList ids={autosaveSettings} />]
  }
];

export const MenuBarPage = () => <SectionPage sections={sections} />;
