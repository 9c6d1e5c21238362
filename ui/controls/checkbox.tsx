import type {InputHTMLAttributes} from 'react';
import {classes} from '../styles/classes';
import styles from './checkbox.module.css';

export const Checkbox = ({className, ...others}: InputHTMLAttributes<HTMLInputElement>) =>
  <input type="checkbox" {...others} className={classes(className, styles.checkbox)} />;
