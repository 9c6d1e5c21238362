/*
 * Shows a search input whose text belongs to the caller: typing and clearing both go out through
 * `onChange`, and the clear button is there only while `value` is not empty. Other attributes pass
 * to the input and may replace its `autoComplete` and `aria-label`, but not its type or class.
 */
import {Search, X} from 'lucide-react';
import type {InputHTMLAttributes, Ref} from 'react';
import {useIntl} from 'react-intl';
import {classes} from '../styles/classes';
import styles from './search-field.module.css';

interface SearchFieldProps extends Omit<InputHTMLAttributes<HTMLInputElement>, 'value' | 'onChange' | 'type'> {
  value: string;
  onChange: (value: string) => void;
  /** An example, or what can be found; also its name for screen readers. */
  placeholder: string;
  ref?: Ref<HTMLInputElement>;
}

export function SearchField({value, onChange, className, ...input}: SearchFieldProps) {
  return (
    <div className={classes(styles.search, className)}>
      <Search size={16} aria-hidden />
      <input
        autoComplete="off"
        aria-label={input.placeholder}
        {...input}
        type="search"
        className="field"
        value={value}
        onChange={event => onChange(event.target.value)}
      />
      {value && <ClearSearch onClick={() => onChange('')} />}
    </div>
  );
}

/** At the end of a search field; the next text is typed there at once. */
export function ClearSearch({onClick}: {onClick: () => void}) {
  const label = useIntl().formatMessage({id: 'ui.searchField.clear', defaultMessage: 'Clear search'});
  return (
    <button
      type="button"
      className={classes('icon-button', styles.clear)}
      title={label}
      aria-label={label}
      onClick={event => {
        // The focus moves first, since the button may vanish once `onClick` has emptied the text.
        // The button's parent element must therefore contain the input.
        event.currentTarget.parentElement!.querySelector('input')!.focus();
        onClick();
      }}
    >
      <X size={16} />
    </button>
  );
}
