/*
 * Draws the display and the buttons of the calculator and reports each press, by mouse or
 * keyboard, through onPress. It keeps no state of its own: what it shows comes from the
 * calculation passed in.
 */
import type {Calculation} from './calculation';

const memoryKeys = ['MC', 'MR', 'M-', 'M+'];
const keys = ['C', '%', '/', '7', '8', '9', '*', '4', '5', '6', '-', '1', '2', '3', '+', '0', '.', '='];
const operators = ['/', '*', '-', '+', '='];
/**
 * Only the label changes; onPress and data-key still get the plain key that press understands.
 */
const signs: Record<string, string> = {'/': '÷', '*': '×', '-': '−', 'M-': 'M−'};
const byKeyboard: Record<string, string> = {Enter: '=', Delete: 'C', ',': '.'};

/** From so many signs on the figures get smaller. */
const FULL_SIZE = 11;

interface KeysProps {
  calculation: Calculation;
  memory: string;
  onPress: (key: string) => void;
}

/** The display and the keys. While something in it has the focus, the keyboard's own keys do the same. */
export function Keys({calculation, memory, onPress}: KeysProps) {
  // The size of the figures is 28px times 11 / length, at most 28px: 22 characters are shown at
  // 14px.
  const {display, pending, isNew} = calculation;
  return (
    <div
      className="calc"
      data-autofocus
      tabIndex={-1}
      onKeyDown={event => {
        // Combinations such as Ctrl+C stay with the browser and the editor.
        if (event.ctrlKey || event.metaKey || event.altKey) return;
        // Upper case lets a plain "c" clear as well.
        const key = byKeyboard[event.key] ?? event.key.toUpperCase();
        if (!keys.includes(key)) return;
        // Without this, Enter on a focused button would also click that button.
        event.preventDefault();
        event.stopPropagation();
        onPress(key);
      }}
    >
      <div className="calc-screen">
        <span className={calculation.memory ? 'calc-memory-indicator active' : 'calc-memory-indicator'} title={memory}>
          M
        </span>
        <output className="calc-display" style={{fontSize: `${Math.min(1, FULL_SIZE / display.length) * 28}px`}}>
          {display}
        </output>
      </div>
      {[...memoryKeys, ...keys].map(key => (
        <button
          key={key}
          type="button"
          className={operators.includes(key) ? 'calc-key calc-operator' : 'calc-key'}
          data-key={key}
          data-is-pending={isNew && key === pending && key !== '='}
          onClick={() => onPress(key)}
        >
          {signs[key] ?? key}
        </button>
      ))}
    </div>
  );
}
