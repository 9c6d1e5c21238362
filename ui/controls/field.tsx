import {CircleAlert} from 'lucide-react';
import {useId, type InputHTMLAttributes, type ReactNode} from 'react';
import {classes} from '../styles/classes';
import styles from './field.module.css';

interface FieldProps extends InputHTMLAttributes<HTMLInputElement> {
  label: ReactNode;
  /** What is wrong with the text, and what to do. */
  error?: ReactNode;
  /** The label stands above the field, not beside it. */
  stacked?: boolean;
}

/** A text field with its label, and with what is wrong under it. */
export function Field({label, error, stacked = false, className, ...input}: FieldProps) {
  const messageId = useId();
  return (
    <div className={className}>
      <label className={classes('labelled', stacked && styles.stacked)}>
        <span>{label}</span>
        <input
          {...input}
          className={classes('field', styles.input)}
          aria-invalid={Boolean(error) || undefined}
          aria-describedby={error ? messageId : undefined}
        />
      </label>
      {error && (
        <p id={messageId} className="field-message" role="alert">
          <CircleAlert size={16} />
          {error}
        </p>
      )}
    </div>
  );
}
