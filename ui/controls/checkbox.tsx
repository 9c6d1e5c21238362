/*
 * Renders a native checkbox that can also show a mixed state.
 */
import type {InputHTMLAttributes} from 'react';
import {classes} from '../styles/classes';
import styles from './checkbox.module.css';

interface CheckboxProps extends InputHTMLAttributes<HTMLInputElement> {
  /** It stands for several things, of which some are checked. */
  indeterminate?: boolean;
}

export const Checkbox = ({className, indeterminate = false, ...others}: CheckboxProps) => (
  <input
    ref={box => {
      // HTML has no attribute for this. The inline ref is new on each render, so React runs it
      // again and the prop is followed.
      if (box) box.indeterminate = indeterminate;
    }}
    type="checkbox"
    {...others}
    className={classes(className, styles.checkbox)}
  />
);
