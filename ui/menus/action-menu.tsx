import {
  useEffect,
  useRef,
  useState,
  type ChangeEvent,
  type ComponentType,
  type MouseEvent,
  type RefObject
} from 'react';
import {classes} from '../styles/classes';
import styles from './action-menu.module.css';

type Icon = string | ComponentType<{size?: number}>;

export interface ActionMenuButton {
  title: string;
  img: Icon;
  /** Without one the action is announced, but not there yet. */
  onClick?: (event: MouseEvent) => void;
  /** Receives a hidden file chooser. */
  fileInput?: RefObject<HTMLInputElement | null>;
  fileAccept?: string;
  fileMultiple?: boolean;
  fileChange?: (event: ChangeEvent<HTMLInputElement>) => void;
}

interface ActionMenuProps {
  title: string;
  img: Icon;
  onClick: (event: MouseEvent) => void;
  moreButtons?: readonly ActionMenuButton[];
  className?: string;
  tooltipPlace?: 'left' | 'right';
}

const CLOSE_DELAY = 300;

/** The round button that adds something, and, while the pointer or the focus is there, the other ways to add. */
export function ActionMenu({title, img, onClick, moreButtons = [], className, tooltipPlace = 'left'}: ActionMenuProps) {
  const element = useRef<HTMLDivElement>(null);
  const mainButton = useRef<HTMLButtonElement>(null);
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [isOpen, setIsOpen] = useState(false);
  // Closes the menu at once, though the pointer is still there.
  const [forceHide, setForceHide] = useState(false);

  useEffect(() => () => clearTimeout(closing.current), []);
  useEffect(() => {
    if (!isOpen) return undefined;
    const touch = (event: TouchEvent): void => {
      if (!element.current!.contains(event.target as Node)) setIsOpen(false);
    };
    document.addEventListener('touchstart', touch);
    return () => document.removeEventListener('touchstart', touch);
  }, [isOpen]);

  const open = (): void => {
    clearTimeout(closing.current);
    setIsOpen(true);
    setForceHide(false);
  };
  useEffect(() => {
    if (isOpen) return undefined;
    const button = mainButton.current!;
    // The first touch opens the menu, the next one is a click. React's own listeners cannot prevent a click.
    const touch = (event: TouchEvent): void => {
      event.preventDefault();
      open();
    };
    button.addEventListener('touchstart', touch, {passive: false});
    return () => button.removeEventListener('touchstart', touch);
  }, [isOpen]);
  const act =
    (run: (event: MouseEvent) => void) =>
    (event: MouseEvent<HTMLElement>): void => {
      // A window that opens now gives the focus back when it closes, and only who came by key has a use for it.
      if (event.detail) event.currentTarget.blur();
      run(event);
      setIsOpen(false);
      setForceHide(true);
      setTimeout(() => setForceHide(false));
    };
  return (
    <div
      ref={element}
      className={classes(
        styles['menu-container'],
        isOpen && styles.expanded,
        forceHide && styles['force-hidden'],
        styles[`tooltips-${tooltipPlace}`],
        className
      )}
      onMouseEnter={open}
      onMouseLeave={() => {
        closing.current = setTimeout(() => setIsOpen(false), CLOSE_DELAY);
      }}
      onBlur={({currentTarget, relatedTarget}) => {
        if (!currentTarget.contains(relatedTarget) && !currentTarget.matches(':hover')) setIsOpen(false);
      }}
      onKeyDown={event => {
        if (event.key !== 'Escape' || !isOpen) return;
        event.stopPropagation();
        mainButton.current!.focus();
        setIsOpen(false);
      }}
    >
      <button
        ref={mainButton}
        type="button"
        className={`add-button ${styles['main-button']}`}
        aria-label={title}
        onClick={act(onClick)}
        onKeyUp={({key}) => {
          if (key === 'Tab') open();
        }}
      >
        <Picture img={img} size={28} />
        <span className={styles.tooltip}>{title}</span>
      </button>
      <div className={styles['more-buttons-outer']}>
        <div className={styles['more-buttons']}>
          {moreButtons.map(({title: label, img: picture, onClick: run, fileInput, ...file}) => (
            <button
              key={label}
              type="button"
              className={classes(styles['more-button'], !run && styles['coming-soon'])}
              aria-label={label}
              aria-disabled={!run}
              // Behind a closed menu nothing takes the focus.
              tabIndex={isOpen ? 0 : -1}
              onClick={run && (fileInput ? run : act(run))}
            >
              <Picture img={picture} size={20} />
              <span className={classes(styles.tooltip, !run && styles['coming-soon-tooltip'])}>{label}</span>
              {fileInput && (
                <input
                  ref={fileInput}
                  type="file"
                  hidden
                  accept={file.fileAccept}
                  multiple={file.fileMultiple}
                  onChange={file.fileChange}
                  // The press that opens the chooser is not one on the button around it.
                  onClick={event => event.stopPropagation()}
                />
              )}
            </button>
          ))}
        </div>
      </div>
    </div>
  );
}

const Picture = ({img: Img, size}: {img: Icon; size: number}) =>
  typeof Img === 'string' ? <img src={Img} width={size} height={size} alt="" draggable={false} /> : <Img size={size} />;
