import {useState, type InputHTMLAttributes} from 'react';
import {classes} from '../../ui/styles/classes';
import styles from './live-input.module.css';

interface LiveInputProps extends Omit<InputHTMLAttributes<HTMLInputElement>, 'value' | 'onSubmit'> {
  value: number;
  onSubmit: (value: number) => void;
  min: number;
  max?: number;
}

/** A number that counts while it is typed, held to its limits. The field shows what was typed until it is left. */
export function LiveInput({value, onSubmit, className, ...input}: LiveInputProps) {
  const [typed, setTyped] = useState<string | null>(null);
  const {min, max = Infinity} = input;
  return (
    <input
      {...input}
      type="number"
      className={classes('field field-number', styles.input, className)}
      value={typed ?? value}
      onChange={({target}) => {
        setTyped(target.value);
        const number = Number(target.value);
        // What is no number leaves the field's value empty.
        if (!Number.isNaN(number) && !target.validity.badInput) onSubmit(Math.max(min, Math.min(max, number)));
      }}
      onBlur={() => setTyped(null)}
      onKeyDown={event => {
        if (event.key === 'Enter') event.currentTarget.blur();
      }}
    />
  );
}
