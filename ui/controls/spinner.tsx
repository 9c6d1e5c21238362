/*
 * Draws an empty styled `div`; `className` adds to its classes, and other attributes are passed on
 * to it.
 */
import type {HTMLAttributes} from 'react';
import {classes} from '../styles/classes';
import styles from './spinner.module.css';

export const Spinner = ({className, small = false, ...others}: HTMLAttributes<HTMLDivElement> & {small?: boolean}) => (
  <div className={classes(styles.spinner, small && styles.small, className)} {...others} />
);
