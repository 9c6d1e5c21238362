/*
 * Provides the controls with which addons extend the paint editor: a button that opens a panel,
 * and a row for a number in it. The button holds whether the panel is open, and the panel exists
 * only while it is.
 */
import type {LucideIcon} from 'lucide-react';
import {useCallback, useRef, useState, type ReactNode} from 'react';
import {Popover} from '../../../ui/controls/popover';
import {usePanelFocus} from '../../../ui/hooks/use-panel-focus';

interface PanelButtonProps {
  icon: LucideIcon;
  title: string;
  /** Shown by the colour of the icon. */
  isOn?: boolean;
  children: ReactNode;
}

/** A button beside the zoom of the paint editor that opens a small panel. */
export function PanelButton({icon: Icon, title, isOn = false, children}: PanelButtonProps) {
  const anchor = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const close = useCallback(() => setIsOpen(false), []);
  return (
    <>
      <button
        ref={anchor}
        type="button"
        className={isOn ? 'icon-button kq-is-on' : 'icon-button'}
        title={title}
        aria-label={title}
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        <Icon size={20} />
      </button>
      {isOpen && (
        <Popover anchor={anchor} onClose={close}>
          <Panel title={title}>{children}</Panel>
        </Popover>
      )}
    </>
  );
}

/**
 * A component of its own, so that `usePanelFocus` starts anew with each opening.
 */
function Panel({title, children}: {title: string; children: ReactNode}) {
  const panel = useRef<HTMLDivElement>(null);
  usePanelFocus(panel);
  return (
    <div ref={panel} className="kq-panel" role="dialog" aria-label={title} tabIndex={-1}>
      {children}
    </div>
  );
}

interface NumberRowProps {
  label: string;
  value: number;
  min?: number;
  max?: number;
  step?: number;
  onChange: (value: number) => void;
}

/** A number with its name. What is typed counts once it is a number within the limits. */
export function NumberRow({label, value, min = -Infinity, max = Infinity, step = 1, onChange}: NumberRowProps) {
  // What is being typed, or null while the given value is shown. It keeps an unfinished entry in
  // the field: with limits 1 to 10, typing 12 reports 1, then shows 12 without reporting it, and
  // leaving the field shows the value again.
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <label className="labelled kq-panel-row">
      <span>{label}</span>
      <input
        type="number"
        className="field field-number"
        min={min}
        max={max}
        step={step}
        value={typed ?? value}
        onChange={event => {
          // An empty field gives NaN, which fails both comparisons, so nothing is reported.
          const number = event.target.valueAsNumber;
          setTyped(event.target.value);
          if (number >= min && number <= max) onChange(number);
        }}
        onBlur={() => setTyped(null)}
      />
    </label>
  );
}
