/*
 * Renders the play button of a tile and sorts out which input starts or stops the sound. The
 * parent knows whether it is playing; the button only calls back.
 */
import {Play, Square} from 'lucide-react';
import type {PointerEvent} from 'react';
import {defineMessages, useIntl} from 'react-intl';
import {classes} from '../../../ui/styles/classes';
import styles from './library-item.module.css';

const messages = defineMessages({
  play: {id: 'gui.library.play', defaultMessage: 'Play'},
  stop: {id: 'gui.library.stop', defaultMessage: 'Stop'}
});

interface Props {
  isPlaying: boolean;
  onPlay: () => void;
  onStop: () => void;
}

/** Plays while the mouse is on it. Fingers and keys start and stop it. */
export function PlayButton({isPlaying, onPlay, onStop}: Props) {
  const label = useIntl().formatMessage(isPlaying ? messages.stop : messages.play);
  const toggle = isPlaying ? onStop : onPlay;
  // A finger enters just before it presses, so playing on its entry would let the press stop the
  // sound at once.
  const byMouse =
    (act: () => void) =>
    ({pointerType}: PointerEvent): void => {
      if (pointerType === 'mouse') act();
    };
  const Icon = isPlaying ? Square : Play;
  return (
    <button
      type="button"
      className={classes(styles.play, isPlaying && styles['is-playing'])}
      aria-label={label}
      onPointerEnter={byMouse(onPlay)}
      onPointerLeave={byMouse(onStop)}
      onPointerDown={toggle}
      onClick={event => {
        // Otherwise the tile around it would take the click as a choice.
        event.stopPropagation();
        // A click made by a key has a `detail` of 0. Mouse and finger were already served on
        // pointer down, and a second toggle would undo that.
        const isByKey = event.detail === 0;
        if (isByKey) toggle();
      }}
    >
      <Icon size={14} fill="currentColor" />
    </button>
  );
}
