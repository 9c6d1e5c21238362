/*
 * Draws a modal question over a shade and hands the answer to its caller through two callbacks; it
 * keeps no state of its own. The caller opens it by rendering it and closes it by no longer doing
 * so. Every way out except the buttons runs through one check, so that a request in progress is
 * not left behind.
 */
import {useId, useRef, type ReactNode} from 'react';
import {FormattedMessage} from 'react-intl';
import {usePanelFocus} from '../../../../ui/hooks/use-panel-focus';
import styles from './my-stuff.module.css';

interface QuestionProps {
  title: ReactNode;
  children: ReactNode;
  action: ReactNode;
  isBusy: boolean;
  error?: string;
  onAction(): void;
  onCancel(): void;
}

/** Over the page, which waits for the answer. */
export function Question({title, children, action, isBusy, error, onAction, onCancel}: QuestionProps) {
  const id = useId();
  const card = useRef<HTMLElement>(null);
  const cancel = useRef<HTMLButtonElement>(null);
  usePanelFocus(card, cancel);
  const leave = (): void => {
    // The buttons are disabled while busy, but Escape and a click on the shade still get here.
    if (!isBusy) onCancel();
  };
  return (
    <div
      className={styles.shade}
      onClick={event => event.target === event.currentTarget && leave()}
      onKeyDown={event => {
        // Other keys bubble on; Escape is stopped even while busy, when it closes nothing.
        if (event.key !== 'Escape') return;
        // The window would close, too.
        event.stopPropagation();
        leave();
      }}
    >
      <section ref={card} className={`card ${styles.question}`} role="alertdialog" aria-modal aria-labelledby={id}>
        <h3 id={id}>{title}</h3>
        {children}
        {error && (
          <p className="field-message" role="alert">
            {error}
          </p>
        )}
        <div className={styles.buttons}>
          <button ref={cancel} type="button" className="button" disabled={isBusy} onClick={onCancel}>
            <FormattedMessage id="vn.community.myStuff.cancel" defaultMessage="Cancel" />
          </button>
          <button type="button" className="button button-primary" disabled={isBusy} onClick={onAction}>
            {action}
          </button>
        </div>
      </section>
    </div>
  );
}
