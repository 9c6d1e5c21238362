import {RotateCcw} from 'lucide-react';
import type {CSSProperties, ReactNode} from 'react';
import {IconButton} from '../../ui/controls/icon-button';
import {classes} from '../../ui/styles/classes';
import {useTranslation} from '../locales/translate';
import styles from './card.module.css';

interface CardProps {
  title?: ReactNode;
  /** Colour of the strip at the side, which tells groups of settings apart. */
  accent?: string;
  /** What would stand here, and is not there yet. */
  caption?: boolean;
  center?: boolean;
  className?: string;
  /** Puts the card's settings back. The user is asked first. */
  reset?: () => void;
  children?: ReactNode;
}

export function Card({title, accent, caption = false, center = caption, className, reset, children}: CardProps) {
  return (
    <section
      className={classes(styles.card, caption && styles.caption, center && styles.center, className)}
      style={{'--strip': accent} as CSSProperties}
    >
      {title && <h2>{title}</h2>}
      {reset && <ResetButton onClick={reset} />}
      {children}
    </section>
  );
}

function ResetButton({onClick}: {onClick: () => void}) {
  const translate = useTranslation();
  return (
    <div className={styles.reset}>
      <IconButton
        icon={RotateCcw}
        title={translate('reset.reset')}
        onClick={() => {
          if (confirm(translate('reset.confirm'))) onClick();
        }}
      />
    </div>
  );
}
