/*
 * Draws the Cancel and Add buttons at the end of both forms for adding a font.
 */
import {FormattedMessage} from 'react-intl';
import styles from './fonts.module.css';

interface ScreenButtonsProps {
  onClose: () => void;
  /**
   * Add calls nothing else, so the handler has to close the form itself once it has succeeded.
   */
  onAdd: () => void;
  disabled: boolean;
}

export const ScreenButtons = ({onClose, onAdd, disabled}: ScreenButtonsProps) => (
  <div className={styles.buttons}>
    <button type="button" className="button" onClick={onClose}>
      <FormattedMessage id="vn.fonts.cancel" defaultMessage="Cancel" />
    </button>
    <button type="button" className="button button-primary" disabled={disabled} onClick={onAdd}>
      <FormattedMessage id="zp.fonts.add" defaultMessage="Add" />
    </button>
  </div>
);
