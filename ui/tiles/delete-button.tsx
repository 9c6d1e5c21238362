/*
 * Draws a small labelled button whose presses stay inside it, so that an element around it, such
 * as a tile, starts no drag from them.
 */
import {Trash2} from 'lucide-react';
import type {MouseEvent} from 'react';
import {endDoubleClick} from '../../common/double-clicks';
import {classes} from '../styles/classes';
import styles from './delete-button.module.css';

interface DeleteButtonProps {
  label: string;
  onClick: (event: MouseEvent) => void;
  className?: string;
}

/** The bin at a tile's corner. */
export const DeleteButton = ({label, onClick, className}: DeleteButtonProps) => (
  <button
    type="button"
    className={classes(styles['delete-button'], styles['delete-button-visible'], className)}
    title={label}
    aria-label={label}
    onMouseDown={event => event.stopPropagation()}
    onTouchStart={event => event.stopPropagation()}
    onClick={event => {
      // The click would otherwise bubble up to the tile and run its click handler too.
      event.stopPropagation();
      // The next tile moves under the pointer.
      endDoubleClick();
      onClick(event);
    }}
  >
    <Trash2 size={14} />
  </button>
);
