/*
 * Shows a warning in translatable words, a bold label followed by the message, beside an icon that
 * is hidden from screen readers because the words already carry its meaning.
 */
import {TriangleAlert} from 'lucide-react';
import {FormattedMessage} from 'react-intl';
import styles from './collaboration-modal.module.css';

export const AlphaBanner = () => (
  <p className={styles.alphaBanner}>
    <TriangleAlert size={16} aria-hidden />
    <span>
      <b>
        <FormattedMessage id="gui.collaboration.alphaWarningLabel" defaultMessage="Alpha Warning:" />
      </b>{' '}
      <FormattedMessage
        id="gui.collaboration.alphaWarningMessage"
        defaultMessage="This feature is in early development. Your projects may get corrupted or broken. Use at your own risk."
      />
    </span>
  </p>
);
