/*
 * Lays out picture buttons side by side in a shared container, each reporting through aria-pressed
 * whether it is selected.
 */
import type {ReactNode} from 'react';
import styles from './choices.module.css';

/** Choices that are easier to see than to name. */
export const Choices = ({children}: {children: ReactNode}) => <div className={styles.choices}>{children}</div>;

interface ChoiceProps {
  name: ReactNode;
  isSelected: boolean;
  onClick: () => void;
  /** The picture. */
  children: ReactNode;
  disabled?: boolean;
  title?: string;
}

/**
 * What is left in button (onClick, disabled, title) goes straight to the element, so a new button
 * attribute needs only a prop.
 */
export const Choice = ({name, isSelected, children, ...button}: ChoiceProps) => (
  <button type="button" className={styles.choice} aria-pressed={isSelected} {...button}>
    <span className={styles.picture}>{children}</span>
    <span className={styles.name}>{name}</span>
  </button>
);
