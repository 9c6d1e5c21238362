import type {InputHTMLAttributes, ReactNode} from 'react';
import {classes} from '../styles/classes';
import styles from './slider.module.css';

interface SliderProps extends Omit<InputHTMLAttributes<HTMLInputElement>, 'value' | 'onChange' | 'type'> {
  value: number;
  onChange: (value: number) => void;
  label: ReactNode;
  /** The value as people read it: "40%". */
  text?: ReactNode;
}

/** A number to drag, between its label and its value. */
export const Slider = ({value, onChange, label, text = value, className, ...input}: SliderProps) => (
  <label className={classes('labelled', className)}>
    <span>{label}</span>
    <input
      {...input}
      type="range"
      className={styles.slider}
      value={value}
      onChange={event => onChange(event.target.valueAsNumber)}
    />
    <output className={styles.value}>{text}</output>
  </label>
);
