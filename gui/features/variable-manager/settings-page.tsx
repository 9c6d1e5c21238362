/*
 * Draws one row for each entry in the list of setting definitions, so a new entry there shows up
 * without a change here. The type of the definition picks the control: a switch, a menu or a
 * number field. Each row reads its value through `useSetting` and writes it straight back with
 * `set`; there is no separate step for saving.
 */
import {FormattedMessage, useIntl} from 'react-intl';
import {BufferedInputHOC} from '../../../ui/controls/buffered-input';
import {SelectMenu} from '../../../ui/controls/select-menu';
import {SettingRow, SwitchRow} from '../../../ui/controls/setting-row';
import {useSetting} from '../../../ui/preferences/setting';
import {variableManagerSettingDefinitions, type Category, type SettingDefinition} from './settings';
import styles from './variable-manager.module.css';

/**
 * Made once, outside the components. Made during a render it would be a new component type each
 * time, and React would mount the input again and lose what was being typed.
 */
const BufferedInput = BufferedInputHOC(props => <input {...props} />);

/** The page of settings for the window. */
export default function VariableManagerPage() {
  return (
    <>
      <h2 className="section">
        <FormattedMessage id="vn.settings.variableManagerHeader" defaultMessage="Variable Manager" />
      </h2>
      {variableManagerSettingDefinitions.map(definition => (
        <Row key={definition.label.id} {...definition} />
      ))}
    </>
  );
}

function Row(definition: SettingDefinition) {
  const {formatMessage} = useIntl();
  // One hook call serves all three types. The casts below rely on each definition pairing its
  // `type` with a setting of that value type.
  const value = useSetting<Category | boolean | number>(definition.setting);
  const texts = {label: formatMessage(definition.label), help: formatMessage(definition.help)};
  if (definition.type === 'boolean') {
    return <SwitchRow {...texts} checked={value as boolean} onChange={isOn => definition.setting.set(isOn)} />;
  }
  return (
    <SettingRow {...texts}>
      {definition.type === 'select' ? (
        <SelectMenu
          align="right"
          ariaLabel={texts.label}
          options={definition.options.map(option => ({value: option.value, label: formatMessage(option.label)}))}
          value={value as Category}
          onChange={chosen => definition.setting.set(chosen as Category)}
        />
      ) : (
        <BufferedInput
          type="number"
          className={`field field-number ${styles.limit}`}
          aria-label={texts.label}
          min={definition.min}
          max={definition.max}
          step={definition.step}
          value={value as number}
          onSubmit={typed => definition.setting.set(typed)}
        />
      )}
    </SettingRow>
  );
}
