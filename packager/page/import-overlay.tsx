/*
 * Shows a message and a way to give up, but holds no state. Escape, a press beside the message and
 * the button all call `onCancel`; the overlay stays until the owner then passes `isOpen` as false.
 */
import {useTranslation} from '../locales/translate';
import {Dialog} from './dialog';
import styles from './import-overlay.module.css';

/** Covers the page while a project is on its way from the editor. */
export function ImportOverlay({isOpen, onCancel}: {isOpen: boolean; onCancel: () => void}) {
  const translate = useTranslation();
  return (
    <Dialog isOpen={isOpen} onClose={onCancel} label={translate('import.header')} className={styles.overlay}>
      <div className={styles.message}>
        <h1>{translate('import.header')}</h1>
        <p>{translate('import.description')}</p>
        <div className="progress">
          <span />
        </div>
        <button type="button" className="button" onClick={onCancel}>
          {translate('import.cancel')}
        </button>
      </div>
    </Dialog>
  );
}
