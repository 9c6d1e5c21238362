/*
 * Writes the JavaScript text of the three loop blocks. Each describes its head as a Loop and
 * leaves the form to writeLoop: a plain loop with a pause after each round, a plain one without,
 * or one whose variables stand in locals and which, if it may pause at all, does so between bursts
 * of rounds. The locals are listed in js.heldVariables from holdVariables on until the loop's text
 * is finished; condition and body have to be written in between.
 */
import {isDiscreet, visitVariables} from '../effects';
import {InputType as T} from '../input-type';
import type {IntermediateStackBlock} from '../intermediate';
import {Frame} from '../source-text';
import type {HeldVariable, JSGenerator} from './js-generator';

type Inputs = Record<string, any>;

/** The parts of a loop's head, and what comes before each round. */
interface Loop {
  start: string;
  /**
   * A function, because its text must not be made before js.heldVariables is filled. The start is
   * made earlier and still reads the variables themselves.
   */
  condition: () => string;
  step?: string;
  enter?: () => string;
  count?: string;
}

export function writeRepeat(js: JSGenerator, inputs: Inputs, node: IntermediateStackBlock): void {
  const count = js.localVariables.next();
  const times = js.descendInput(inputs.times);
  const isWhole = inputs.times.isAlwaysType(T.NUMBER_INT | T.NUMBER_INF);
  // Rounding turns 2.5 into 3 rounds. NaN and negative counts fail the first test, and Infinity
  // stays Infinity however much is taken off.
  const start = `let ${count} = ${isWhole ? times : `Math.round(${times})`}`;
  writeLoop(js, inputs, node, {start, condition: () => `${count} > 0`, step: `${count}--`, count});
}

/** The end is computed anew before each round. */
export function writeFor(js: JSGenerator, inputs: Inputs, node: IntermediateStackBlock): void {
  const count = js.localVariables.next();
  writeLoop(js, inputs, node, {
    start: `let ${count} = 0`,
    condition: () => `${count} < ${js.descendInput(inputs.count)}`,
    enter: () => `${js.readVariable(inputs.variable)} = ++${count};\n`
  });
}

export function writeWhile(js: JSGenerator, inputs: Inputs, node: IntermediateStackBlock): void {
  writeLoop(js, inputs, node, {start: '', condition: () => js.descendInput(inputs.condition)});
}

/**
 * While nobody else can see them, the variables of a loop stand in locals, which the page's engine keeps in registers.
 */
function writeLoop(js: JSGenerator, inputs: Inputs, node: IntermediateStackBlock, loop: Loop): void {
  const canPause = !js.isWarp || js.warpTimer || Boolean(inputs.warpTimer);
  if (!js.isWarp || !isDiscreet(node, !canPause)) {
    writePlainLoop(js, inputs, loop, () => (inputs.warpTimer ? js.yieldStuckOrNotWarp() : js.yieldLoop()));
  } else if (js.heldVariables.size) {
    // A loop around this one already holds variables and writes them back in its own finally, so
    // this one adds neither locals nor a pause.
    writePlainLoop(js, inputs, loop);
  } else {
    js.heldVariables = holdVariables(js, node);
    for (const [object, {local}] of js.heldVariables) js.source += `let ${local} = ${object}.value;\n`;
    js.source += 'try {\n';
    if (!canPause) writePlainLoop(js, inputs, loop);
    else if (loop.count) writeBurstsOfKnownLength(js, inputs, loop.start, loop.count);
    else writeBursts(js, inputs, loop);
    // However the loop ends.
    js.source += '} finally {\n';
    writeBack(js);
    js.source += '}\n';
    js.heldVariables = new Map();
  }
}

function writeBack(js: JSGenerator): void {
  for (const [object, {local, isWritten}] of js.heldVariables) {
    if (isWritten) js.source += `${object}.value = ${local};\n`;
  }
}

function writePlainLoop(js: JSGenerator, inputs: Inputs, loop: Loop, pause?: () => void): void {
  const {start, condition, step = '', enter} = loop;
  js.enclose(`for (${start}; ${condition()}; ${step})`, true, () => {
    js.source += enter?.() ?? '';
    js.descendStack(inputs.do, new Frame(true));
    pause?.();
  });
}

/** A loop that may have to pause runs many rounds between two looks at the clock, so that the rounds stay simple. */
function writeBursts(js: JSGenerator, inputs: Inputs, {start, condition, enter}: Loop): void {
  const rounds = js.localVariables.next();
  js.source += `let ${rounds} = 0;\n`;
  js.enclose(`for (${start};;)`, true, () => {
    js.source += `for (${rounds} = 0; ${rounds} < patience; ${rounds}++) {\nif (!(${condition()})) `;
    // The outer head has no condition, so this jump has to leave both loops.
    js.jump('break', true);
    js.source += enter?.() ?? '';
    js.descendStack(inputs.do, new Frame(true));
    js.source += '}\n';
    pauseIfStuck(js, rounds);
  });
  // With a patience of 100, a loop of 250 rounds reports two full bursts to isStuck and leaves the
  // third at 50; those 50 are added here.
  js.source += `stuckCounter += ${rounds};\n`;
}

function writeBurstsOfKnownLength(js: JSGenerator, inputs: Inputs, start: string, count: string): void {
  const [rounds, left] = [js.localVariables.next(), js.localVariables.next()];
  js.enclose(`for (${start}; ${count} > 0;)`, true, () => {
    // The whole burst is taken off beforehand: 250 rounds at a patience of 100 run as 100, 100 and
    // 50.
    js.source += `const ${rounds} = Math.min(${count}, patience);\n${count} -= ${rounds};\n`;
    js.source += `for (let ${left} = ${rounds}; ${left} > 0; ${left}--) {\n`;
    js.descendStack(inputs.do, new Frame(true));
    js.source += '}\n';
    pauseIfStuck(js, rounds);
  });
}

function pauseIfStuck(js: JSGenerator, rounds: string): void {
  js.source += `if (isStuck(${rounds})) {\n`;
  // Other scripts run during the yield. They need the present values and may change them, so
  // afterwards the locals are read again, even those the loop never writes.
  writeBack(js);
  js.source += 'yield;\n';
  js.yielded();
  for (const [object, {local}] of js.heldVariables) js.source += `${local} = ${object}.value;\n`;
  js.source += '}\n';
}

function holdVariables(js: JSGenerator, node: IntermediateStackBlock): Map<string, HeldVariable> {
  const held = new Map<string, HeldVariable>();
  visitVariables(node, (variable, isWritten) => {
    const object = js.referenceVariable(variable);
    const known = held.get(object);
    // One write among many reads is enough for the variable to be written back.
    if (known) known.isWritten ||= isWritten;
    else held.set(object, {local: js.localVariables.next(), isWritten});
  });
  return held;
}
