import {useEffect, useRef, type ReactNode} from 'react';

interface DialogProps {
  isOpen: boolean;
  /** Called for Escape, and for a press beside what the dialog holds. */
  onClose: () => void;
  label: string;
  className: string;
  children: ReactNode;
}

/** Lies over the page, which rests meanwhile. The focus goes to its first button, and back at the end. */
export function Dialog({isOpen, onClose, label, className, children}: DialogProps) {
  const dialog = useRef<HTMLDialogElement>(null);
  useEffect(() => {
    const {current} = dialog;
    if (isOpen) {
      current!.showModal();
      current!.querySelector('button')?.focus();
    }
    return () => current!.close();
  }, [isOpen]);
  return (
    <dialog
      ref={dialog}
      className={className}
      aria-label={label}
      onMouseDown={event => event.target === event.currentTarget && onClose()}
      onKeyDown={event => {
        if (event.key !== 'Escape') return;
        // One press closes one thing: the window stays.
        event.preventDefault();
        onClose();
      }}
    >
      {children}
    </dialog>
  );
}
