/**
 * Works out what a calculator shows after each key, without any side effects: press takes a state
 * and a key and returns the next state. Digits and the point edit the display text, while
 * operators go to operate, which finishes the pending operation before it keeps the new one. Sums
 * therefore run strictly from left to right: in 2+3*4= the "*" already makes 5, and "=" makes 20.
 * The memory is carried along separately and survives C.
 */
export type Operator = '+' | '-' | '*' | '/' | '=';
export interface Calculation {
  display: string;
  accumulator: number | null;
  pending: Operator | null;
  /** The next digit begins a new number. */
  isNew: boolean;
  memory: number;
}

export const cleared: Calculation = {display: '0', accumulator: null, pending: null, isNew: false, memory: 0};

/**
 * The display text is the only record of the number being typed; an unfinished "0." reads as 0.
 */
const valueOf = ({display}: Calculation): number => parseFloat(display);

/**
 * Dividing by zero gives NaN instead of Infinity. For "=", the default case, the number on display
 * simply replaces the accumulator, so a number typed after a result starts a fresh sum.
 */
function compute(a: number, operator: Operator, b: number): number {
  switch (operator) {
    case '+':
      return a + b;
    case '-':
      return a - b;
    case '*':
      return a * b;
    case '/':
      return b === 0 ? NaN : a / b;
    default:
      return b;
  }
}

/** Of 0.1 + 0.2 people expect 0.3. */
const textOf = (value: number): string => String(Number(value.toPrecision(15)));

function operate(state: Calculation, operator: Operator): Calculation {
  const value = valueOf(state);
  const {accumulator, pending} = state;
  // With nothing pending the display is taken as it is. An accumulator of NaN counts as 0, so a
  // failed division does not spoil the next sum.
  const result = accumulator === null || !pending ? value : compute(accumulator || 0, pending, value);
  return {...state, display: textOf(result), accumulator: result, pending: operator, isNew: true};
}

/** What a key does: a digit, ".", an operator, "C", "%", or one of the memory: "MC", "MR", "M-", "M+". */
export function press(state: Calculation, key: string): Calculation {
  const {display, isNew, memory} = state;
  if (/^\d$/.test(key)) return {...state, display: isNew || display === '0' ? key : display + key, isNew: false};
  if (key === '.') {
    if (isNew) return {...state, display: '0.', isNew: false};
    // A second point returns the very same state, so 1..5 is read as 1.5.
    return display.includes('.') ? state : {...state, display: `${display}.`};
  }
  switch (key) {
    case 'C':
      return {...cleared, memory};
    case '%':
      return {...state, display: textOf(valueOf(state) / 100)};
    case 'MC':
      return {...state, memory: 0};
    case 'MR':
      return {...state, display: textOf(memory), isNew: true};
    case 'M+':
    case 'M-':
      // A display of NaN adds 0, which keeps the memory a usable number.
      return {...state, memory: memory + (key === 'M+' ? 1 : -1) * (valueOf(state) || 0), isNew: true};
    default:
      return operate(state, key as Operator);
  }
}
