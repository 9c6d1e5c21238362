/*
 * Builds a single choice on `Dropdown`, which keeps the open state, while the chosen value stays
 * with the caller. The trigger shows the label of the current choice, and the menu marks that
 * option with `aria-checked`, by which `Dropdown` finds what to focus on opening.
 */
import {Check, ChevronDown} from 'lucide-react';
import {classes} from '../styles/classes';
import {Dropdown, type DropdownProps} from './dropdown';
import styles from './select-menu.module.css';

interface SelectMenuProps extends Pick<DropdownProps, 'align' | 'width' | 'className' | 'menuClassName'> {
  options: ReadonlyArray<{value: string; label: string}>;
  value: string;
  onChange: (value: string) => void;
  ariaLabel: string;
  disabled?: boolean;
  /** Shown while the value is none of the options, in place of the first one. */
  placeholder?: string;
}

/** One choice of several, in place of the browser's own select. */
export function SelectMenu(props: SelectMenuProps) {
  const {options, value, onChange, ariaLabel, disabled = false, align = 'left', ...others} = props;
  // `placeholder` is taken out here so that the rest can be spread onto `Dropdown`.
  const {placeholder, ...menu} = others;
  // For options a and b and the value c, this is the placeholder, or else the label of a, though
  // no option is then checked. With no options and no placeholder the trigger stays without text.
  const shown = options.find(option => option.value === value)?.label ?? placeholder ?? options[0]?.label;
  return (
    <Dropdown
      {...menu}
      align={align}
      renderTrigger={({open, toggle}) => (
        <button
          type="button"
          className={classes('field', styles.trigger)}
          aria-label={ariaLabel}
          aria-haspopup="menu"
          aria-expanded={open}
          disabled={disabled}
          onClick={toggle}
        >
          <span>{shown}</span>
          <ChevronDown size={16} />
        </button>
      )}
    >
      {({close}) =>
        options.map(option => (
          <button
            key={option.value}
            type="button"
            className={styles.option}
            role="menuitemradio"
            aria-checked={option.value === value}
            onClick={() => {
              // Also called when the current option is chosen again.
              onChange(option.value);
              close();
            }}
          >
            {option.value === value && <Check size={16} />}
            <span>{option.label}</span>
          </button>
        ))
      }
    </Dropdown>
  );
}
