/*
 * Renders an icon button for closing or going back, which ends a double click before it calls the
 * handler.
 */
import {ArrowLeft, X} from 'lucide-react';
import {useIntl} from 'react-intl';
import {endDoubleClick} from '../../common/double-clicks';
import {classes} from '../styles/classes';
import styles from './close-button.module.css';

interface Props {
  onClick: () => void;
  /** Back to what was there before, or away. */
  buttonType?: 'back' | 'close';
  size?: 'small' | 'large';
  color?: 'neutral' | 'green' | 'orange';
  className?: string;
}

export function CloseButton({onClick, buttonType = 'close', size = 'large', color = 'neutral', className}: Props) {
  const label = useIntl().formatMessage({id: 'gui.alerts.close', defaultMessage: 'Close'});
  // Only the icon differs: a back button is still labelled Close.
  const Icon = buttonType === 'back' ? ArrowLeft : X;
  // The explicit type keeps a click from submitting a form around the button, and the label names
  // a button that has no text.
  return (
    <button
      type="button"
      className={classes('icon-button', styles[size], styles[color], className)}
      title={label}
      aria-label={label}
      onClick={() => {
        endDoubleClick();
        onClick();
      }}
    >
      <Icon size={16} />
    </button>
  );
}
