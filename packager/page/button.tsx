import type {LucideIcon} from 'lucide-react';
import {classes} from '../../ui/styles/classes';
import styles from './button.module.css';

interface ButtonProps {
  text: string;
  icon?: LucideIcon;
  secondary?: boolean;
  dangerous?: boolean;
  large?: boolean;
  disabled?: boolean;
  className?: string;
  onClick: () => void;
}

export function Button({text, icon: Icon, secondary, dangerous, large, className, ...button}: ButtonProps) {
  const kind = secondary ? styles.secondary : dangerous ? styles.dangerous : 'button-primary';
  return (
    <button type="button" className={classes('button', kind, large && styles.large, className)} {...button}>
      {Icon && <Icon size={16} />}
      {text}
    </button>
  );
}

/** Buttons side by side, as far as there is room. */
export const buttonRow = styles.row;
/** Pushed to the end of the row. */
export const atEnd = styles.end;
