import {Star} from 'lucide-react';
import {memo, useEffect, useState} from 'react';
import {defineMessages, useIntl} from 'react-intl';
import {classes} from '../../../ui/styles/classes';
import {PlayButton} from './play-button';
import styles from './library-item.module.css';

const messages = defineMessages({
  favorite: {id: 'zp.favorite', defaultMessage: 'Favorite'},
  unfavorite: {id: 'zp.unfavorite', defaultMessage: 'Unfavorite'}
});

/** Milliseconds for which each costume is shown while the pointer is on a sprite. */
const COSTUME_TIME = 300;

interface Props {
  /** Its position in the list. */
  id: number;
  name: string;
  /** Addresses: the first is shown, the others in turn while the pointer is here. None for sounds. */
  pictures: readonly string[];
  /** Wide pictures and larger names. */
  isFeatured?: boolean;
  isBackdrop?: boolean;
  isPlaying?: boolean;
  isFavorite: boolean;
  onSelect: (id: number) => void;
  onFavorite: (id: number) => void;
  /** With these the item has a play button. */
  onPlay?: (id: number) => void;
  onStop?: (id: number) => void;
}

/** A tile of a library. */
export const LibraryItem = memo((props: Props) => {
  const {id, name, pictures, isFavorite, isPlaying = false, onSelect, onPlay, onStop} = props;
  const intl = useIntl();
  const [picture, rotate] = useRotation(pictures);
  const starLabel = intl.formatMessage(isFavorite ? messages.unfavorite : messages.favorite);
  return (
    <div
      className={classes(
        styles['library-item'],
        props.isFeatured && styles.featured,
        props.isBackdrop && styles.backdrop,
        onPlay && styles.sound
      )}
      role="button"
      tabIndex={0}
      aria-label={name}
      onClick={() => onSelect(id)}
      onKeyDown={event => {
        // The keys on its star and play button are theirs.
        if (event.target !== event.currentTarget || !['Enter', ' '].includes(event.key)) return;
        event.preventDefault();
        onSelect(id);
      }}
      onMouseEnter={() => rotate(true)}
      onMouseLeave={() => rotate(false)}
      onFocus={() => rotate(true)}
      onBlur={() => rotate(false)}
    >
      {onPlay && <PlayButton isPlaying={isPlaying} onPlay={() => onPlay(id)} onStop={() => onStop!(id)} />}
      {picture && <img className={styles.picture} src={picture} alt="" loading="lazy" draggable={false} />}
      <span className={styles.name} title={name}>
        {name}
      </span>
      <button
        type="button"
        className={classes(styles.favorite, isFavorite && styles['is-favorite'])}
        title={starLabel}
        aria-label={starLabel}
        onClick={event => {
          event.stopPropagation();
          props.onFavorite(id);
        }}
      >
        <Star size={16} />
      </button>
    </div>
  );
});
LibraryItem.displayName = 'LibraryItem';

/** The picture to show; sprites with several costumes go through them while that is asked for. */
function useRotation(pictures: readonly string[]): [picture: string | undefined, rotate: (isOn: boolean) => void] {
  const [isOn, rotate] = useState(false);
  const [index, setIndex] = useState(0);
  const {length} = pictures;
  useEffect(() => {
    if (!isOn || length < 2) return undefined;
    const next = (): void => setIndex(before => (before + 1) % length);
    next();
    const timer = setInterval(next, COSTUME_TIME);
    return () => clearInterval(timer);
  }, [isOn, length]);
  return [pictures[isOn ? index : 0], rotate];
}
