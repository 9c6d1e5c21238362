import {CircleHelp} from 'lucide-react';
import {useId, useState, type ReactNode} from 'react';
import {useIntl} from 'react-intl';
import {useChange} from '../hooks/use-change';
import {classes} from '../styles/classes';
import {Checkbox} from './checkbox';
import styles from './setting-row.module.css';

interface SettingRowProps {
  label: ReactNode;
  /** Opens under the row when the user asks for it. */
  help?: ReactNode;
  /** Of another kind than a check box, at the end of the row. */
  children?: ReactNode;
  className?: string;
}

/** One setting of a page. `isOn` tells that it differs from what is usual. */
export function SettingRow({label, help, children, className, isOn}: SettingRowProps & {isOn?: boolean}) {
  return (
    <Row className={className} help={help} isOn={isOn}>
      <span className={styles.label}>{label}</span>
      {children}
    </Row>
  );
}

interface SwitchRowProps extends SettingRowProps {
  checked: boolean;
  onChange: (checked: boolean) => void;
  disabled?: boolean;
}

/** A setting that is on or off; its whole label switches it. What is on lies on a tinted ground. */
export const SwitchRow = ({label, help, children, className, checked, onChange, disabled}: SwitchRowProps) => (
  <Row className={className} help={help} isOn={checked}>
    <label className={classes(styles.label, disabled && styles.disabled)}>
      <Checkbox checked={checked} disabled={disabled} onChange={event => onChange(event.target.checked)} />
      {label}
    </label>
    {children}
  </Row>
);

interface RowProps extends Pick<SettingRowProps, 'help' | 'className' | 'children'> {
  isOn?: boolean;
}

function Row({help, className, children, isOn}: RowProps) {
  const [isHelpOpen, setIsHelpOpen] = useState(false);
  // Who switches something on learns what it does.
  useChange(isOn, on => {
    if (on) setIsHelpOpen(true);
  });
  const title = useIntl().formatMessage({id: 'ui.settingRow.help', defaultMessage: 'Click for help'});
  const helpId = useId();
  return (
    <div className={classes(styles.row, isOn && styles.on, className)}>
      <div className={styles.line}>
        {children}
        {help && (
          <button
            type="button"
            className={`icon-button ${styles.help}`}
            title={title}
            aria-label={title}
            aria-expanded={isHelpOpen}
            aria-controls={helpId}
            onClick={() => setIsHelpOpen(!isHelpOpen)}
          >
            <CircleHelp size={16} />
          </button>
        )}
      </div>
      {help && (
        <div id={helpId} className={`hint ${styles.text}`} hidden={!isHelpOpen}>
          {help}
        </div>
      )}
    </div>
  );
}
