/*
 * Draws a group of buttons from a list and keeps no state: a click runs the entry's `handleClick`,
 * and the pressed look follows when the caller passes new `isSelected` values.
 */
import type {ComponentType} from 'react';
import {classes} from '../styles/classes';
import styles from './toggle-buttons.module.css';

/**
 * The title is also the React key, so it must be unique within a row. A string as `icon` becomes
 * an `img`, a component is drawn at size 20, and without either the button is empty.
 */
export interface ToggleButton {
  title: string;
  handleClick: () => void;
  /** The address of a picture, or an icon. */
  icon?: string | ComponentType<{size?: number}>;
  iconClassName?: string;
  isSelected?: boolean;
}

/** A few choices that exclude each other, as a row of icons. */
export function ToggleButtons({
  buttons,
  className,
  disabled = false,
  label
}: {
  /**
   * At most one should have `isSelected`, which the caller sees to.
   */
  buttons: readonly ToggleButton[];
  className?: string;
  disabled?: boolean;
  label?: string;
}) {
  return (
    <div
      className={classes('toggles', styles.row, className, disabled && styles.disabled)}
      role="group"
      aria-label={label}
    >
      {buttons.map(({title, handleClick, icon: Icon, iconClassName, isSelected = false}) => (
        <button
          key={title}
          type="button"
          className={styles.button}
          title={title}
          aria-label={title}
          aria-pressed={isSelected}
          disabled={disabled}
          onClick={handleClick}
        >
          {typeof Icon === 'string' ? (
            <img src={Icon} className={iconClassName} width={20} height={20} alt="" draggable={false} />
          ) : (
            Icon && <Icon size={20} />
          )}
        </button>
      ))}
    </div>
  );
}
