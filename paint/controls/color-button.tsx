/*
 * Draws the button that shows a fill or outline colour and opens its picker. The swatch gets its
 * background and its icon from the same three values, primary, secondary and gradient type, so
 * both follow the same rules. The component keeps no state: its owner says whether the picker is
 * open.
 */
import {ChevronDown, CircleSlash2, Slash} from 'lucide-react';
import type {Ref} from 'react';
import styles from './color-button.module.css';
import {swatchBackground, swatchIcon} from './color-values';
import type {ColorState} from '../state/types';
import {classes} from '../../ui/styles/classes';

/** No colour is a red stroke on white; several colours are told by a sign of their own. */
export function SwatchIcon({primary, secondary, gradientType}: ColorState) {
  switch (swatchIcon(primary, secondary, gradientType)) {
    case 'none':
      return <Slash className={styles.none} aria-hidden />;
    case 'mixed':
      return <CircleSlash2 className={styles.mixed} aria-hidden />;
    case null:
      return null;
  }
}

interface ColorButtonProps {
  color: ColorState;
  outline: boolean;
  disabled: boolean;
  open: boolean;
  title: string;
  onClick: () => void;
  /**
   * Reaches the button element with the other rest props, so that the owner can anchor the picker
   * to it.
   */
  ref: Ref<HTMLButtonElement>;
}

/** Shows a colour and opens its picker. */
export function ColorButton({color, outline, open, title, ...button}: ColorButtonProps) {
  const {primary, secondary, gradientType} = color;
  // An icon takes the place of the ring: an outline with primary null and type SOLID gives 'none',
  // hence no ring.
  const isRing = outline && !swatchIcon(primary, secondary, gradientType);
  return (
    <button
      type="button"
      className={classes(styles.button, open && styles.open)}
      aria-label={title}
      title={title}
      aria-haspopup="dialog"
      aria-expanded={open}
      {...button}
    >
      <span
        className={classes(styles.swatch, isRing && styles.ring)}
        style={{background: swatchBackground(primary, secondary, gradientType)}}
      >
        <SwatchIcon {...color} />
      </span>
      <ChevronDown size={12} aria-hidden />
    </button>
  );
}
