/*
 * Turns statement blocks into JavaScript text, which is appended to js.source in the order in
 * which it will run. descendStack walks a stack, keeps its frame's isLastBlock up to date and
 * first tries to join tests of one value into a switch. For other blocks, descendStackedBlock
 * looks up the opcode in the table of writers, and the writer adds the statement, going back to
 * descendStack for its branches. The frames on js.frames are what calls and waits consult to learn
 * whether anything comes after them, so a stack must be written while its frame is pushed.
 */
import {vmLog} from '../../../common/logger';
import {hasItsTime} from '../effects';
import {InputType as T} from '../input-type';
import type {
  IntermediateInput as Value,
  IntermediateStack as Stack,
  IntermediateStackBlock as StackBlock
} from '../intermediate';
import {mayAnswer} from '../last-calls';
import {InputOpcode as I, StackOpcode as S} from '../opcodes';
import {Frame, PEN_EXT, PEN_STATE, sanitize} from '../source-text';
import {
  descendAddonCall,
  generateCompatibilityLayerCall,
  generateExtensionCompilerSource,
  generateRawSource,
  isStatements
} from './foreign-code';
import {computeFirst, describeCallee, equalsAsNumbers} from './inputs';
import type {JSGenerator} from './js-generator';
import {writeFor, writeRepeat, writeWhile} from './loops';

type Inputs = Record<string, any>;
/**
 * The inputs are not always node.inputs: for many blocks they are what computeFirst made of them,
 * so a writer should take its operands from here.
 */
type Writer = (js: JSGenerator, inputs: Inputs, node: StackBlock) => void;

/** A statement made of the operands by name, as source text. */
const line =
  (write: (sources: Record<string, string>) => string): Writer =>
  (js, inputs) => {
    const sources: Record<string, string> = {};
    // Inputs also hold plain data, such as names or variables. Only what has a toType method is a
    // value that can be written as source text.
    for (const name of Object.keys(inputs)) if (inputs[name]?.toType) sources[name] = js.descendInput(inputs[name]);
    js.source += `${write(sources)};\n`;
  };
const fixed =
  (source: string): Writer =>
  js => {
    js.source += `${source};\n`;
  };
const onSprite =
  (write: Writer): Writer =>
  (js, inputs, node) => {
    // Decided while the text is written, not when it runs: for the stage the block leaves no
    // statement at all.
    if (!js.target.isStage) write(js, inputs, node);
  };
const showMonitor =
  (name: 'variable' | 'list', visible: boolean): Writer =>
  (js, inputs) => {
    const change = `{id: "${sanitize(inputs[name].id)}", element: "checkbox", value: ${visible}}`;
    js.source += `runtime.monitorBlocks.changeBlock(${change}, runtime);\n`;
  };
const effect =
  (value: (name: string, source: string) => string): Writer =>
  (js, inputs) => {
    const name = `"${sanitize(inputs.effect)}"`;
    const source = js.descendInput(inputs.value);
    // An unknown effect does nothing, but its value may.
    const clamped = `runtime.ext_scratch3_looks.clampEffect(${name}, ${value(name, source)})`;
    // Changing "ghost" by 10 gives clampEffect("ghost", 10 + target.effects["ghost"]), whose
    // result is then set. Only the target's own effects count as known, not names that any object
    // inherits.
    const isKnown = Object.hasOwn(js.target.effects, inputs.effect);
    js.source += isKnown ? `target.setEffect(${name}, ${clamped});\n` : `${source};\n`;
  };
/**
 * Atan2 counts from the right and against the clock, a direction from the top and with it.
 * Straight up, dx 0 and dy 1, gives 90 - 90 = 0; to the right, dx 1 and dy 0, gives 90. Both zero
 * also gives 90.
 */
const towards = (dx: string, dy: string): string =>
  `target.setDirection(90 - Math.atan2(${dy}, ${dx}) * 180 / Math.PI)`;
/**
 * An argument that names no operand goes into the call as it stands, which is how target and the
 * pen state get there.
 */
const pen = (operation: string, ...args: string[]): Writer =>
  line(sources => `${PEN_EXT}.${operation}(${args.map(name => sources[name] ?? name).join(', ')})`);
/** Writes the statement for a list, given its object; all but emptying a list tells its monitor. */
const changeList =
  (write: (list: string, sources: Record<string, string>) => string): Writer =>
  (js, inputs, node) => {
    // What is written here is the list's object, not its array. The array is looked up through
    // .value when the statement runs, since other blocks may put a new one in its place.
    const list = js.referenceVariable(inputs.list, 'List');
    line(sources => `${write(list, sources)};\n${list}._monitorUpToDate = false`)(js, inputs, node);
  };
const callForList =
  (name: string, ...args: string[]): Writer =>
  (js, inputs, node) => {
    const list = js.referenceVariable(inputs.list, 'List');
    line(sources => `${name}(${[list, ...args.map(arg => sources[arg])].join(', ')})`)(js, inputs, node);
  };

/** Whoever hears of what the block does finds it at the bottom of the stack, as for interpreted blocks. */
const noted =
  (write: Writer): Writer =>
  (js, inputs, node) => {
    js.source += `thread.stack[0] = "${sanitize(inputs.id)}";\n`;
    write(js, inputs, node);
  };

/**
 * The call's result is the threads it started: the plain broadcast drops it, the waiting one hands
 * it to waitThreads.
 */
const startReceivers = (name: string): string =>
  `startHats("event_whenbroadcastreceived", {BROADCAST_OPTION: ${name}})`;

/**
 * The Record type makes the type checker ask for a writer for each opcode, even one that writes
 * nothing.
 */
const writers: Record<S, Writer> = {
  [S.NOP]() {},
  [S.CONTROL_IF_ELSE](js, {condition, whenTrue, whenFalse}) {
    js.source += `if (${js.descendInput(condition)}) {\n`;
    // Each branch gets a frame of its own, which is no loop. A block at the end of a branch is the
    // end of the script only if the if-block is last in its stack too.
    js.descendStack(whenTrue, new Frame(false));
    if (whenFalse.blocks.length) {
      js.source += '} else {\n';
      js.descendStack(whenFalse, new Frame(false));
    }
    js.source += '}\n';
  },
  [S.CONTROL_REPEAT]: writeRepeat,
  [S.CONTROL_FOR]: writeFor,
  [S.CONTROL_WHILE]: writeWhile,
  [S.CONTROL_WAIT](js, {seconds}) {
    const duration = js.localVariables.next();
    // Half a second becomes 500 milliseconds and a negative time 0. With NaN the comparison below
    // is false at once, so the wait ends instead of lasting forever.
    js.source += `thread.timer = timer();\nconst ${duration} = Math.max(0, 1000 * ${js.descendInput(seconds)});\n`;
    js.requestRedraw();
    js.yieldNotWarp();
    // Also without screen refresh: the project's time stands still until the turn has ended.
    js.source += `while (thread.timer.timeElapsed() < ${duration}) {\nthread.waiting = thread.timer;\nyield;\n}\nthread.timer = null;\n`;
    js.yielded();
  },
  [S.CONTROL_WAIT_UNTIL](js, {condition}) {
    // Each look at a random number may be the last one, so that a script which looks again does not only wait.
    const wait = hasItsTime(condition) ? null : js.localVariables.next();
    // The marker is declared outside of the loop, so that it stays the same object through the
    // whole wait. It is created at the first look that fails; a condition that already holds
    // creates none.
    if (wait) js.source += `let ${wait} = null;\n`;
    js.source += `while (!${js.descendInput(condition)}) {\n`;
    if (wait) js.source += `thread.waiting = ${wait} ??= {};\n`;
    js.yieldStuckOrNotWarp();
    js.source += '}\n';
  },
  [S.CONTROL_SWITCH]: writeSwitch,
  // Outside of a switch, a case never fits and a default always does.
  [S.CONTROL_CASE]() {},
  [S.CONTROL_CASE_FALLTHROUGH]() {},
  [S.CONTROL_DEFAULT]: (js, inputs) => js.descendStack(inputs.do, new Frame(false)),
  [S.CONTROL_BREAK]: js => js.jump('break'),
  [S.CONTROL_STOP_ALL](js) {
    js.source += 'runtime.stopAll();\n';
    js.retire();
  },
  [S.CONTROL_STOP_OTHERS]: fixed('runtime.stopForTarget(target, thread)'),
  [S.CONTROL_STOP_SCRIPT]: js => js.stopScript(),
  [S.CONTROL_CLONE_CREATE]: noted(line(({target}) => `runtime.ext_scratch3_control._createClone(${target}, target)`)),
  [S.CONTROL_CLONE_DELETE](js) {
    // Original and clones can run the same script, so the question is asked at run time. Only the
    // clone's thread retires, inside the braces; for the original the next block follows.
    js.source += 'if (!target.isOriginal) {\nruntime.disposeTarget(target);\nruntime.stopForTarget(target);\n';
    js.retire();
    js.source += '}\n';
  },
  [S.CONTROL_CLEAR_COUNTER]: fixed('runtime.ext_scratch3_control._counter = 0'),
  [S.CONTORL_INCR_COUNTER]: fixed('runtime.ext_scratch3_control._counter++'),

  [S.HAT_EDGE](js, {id, condition}) {
    // A hat goes on when its value is true and was not already true before: true, known and before
    // false starts the script, while true, known and before true is refused. A true value at the
    // very first look starts it too. Whether the value was known has to be asked before the
    // update.
    const [value, wasKnown, before] = [js.localVariables.next(), js.localVariables.next(), js.localVariables.next()];
    writeHat(
      js,
      condition,
      source => `const ${value} = ${source};
const ${wasKnown} = target.hasEdgeActivatedValue("${sanitize(id)}");
const ${before} = target.updateEdgeActivatedValue("${sanitize(id)}", ${value});
if (!${value} || (${wasKnown} && ${before})) {\n`
    );
  },
  [S.HAT_PREDICATE]: (js, {condition}) => writeHat(js, condition, source => `if (!${source}) {\n`),

  [S.EVENT_BROADCAST]: noted(line(({broadcast}) => startReceivers(broadcast))),
  [S.EVENT_BROADCAST_AND_WAIT]: noted((js, {broadcast}) => {
    // The thread rests within waitThreads, so the generator has to learn that other scripts may
    // have run by the time the next block begins.
    js.source += `yield* waitThreads(${startReceivers(js.descendInput(broadcast))});\n`;
    js.yielded();
  }),

  [S.VAR_SET](js, {variable, value}) {
    // The text for reading a variable is also a valid target of an assignment. The cloud then gets
    // what the variable holds, so that the value is computed just once.
    js.source += `${js.readVariable(variable)} = ${js.descendInput(value)};\n`;
    if (!variable.isCloud) return;
    const object = js.referenceVariable(variable);
    js.source += `runtime.ioDevices.cloud.requestUpdateVariable(${object}.name, ${object}.value);\n`;
  },
  [S.VAR_SHOW]: showMonitor('variable', true),
  [S.VAR_HIDE]: showMonitor('variable', false),
  [S.LIST_SHOW]: showMonitor('list', true),
  [S.LIST_HIDE]: showMonitor('list', false),
  [S.LIST_ADD]: changeList((list, {item}) => `${list}.value.push(${item})`),
  [S.LIST_DELETE](js, inputs, node) {
    const index: Value = inputs.index;
    // The two ends need no index at run time. Both pop and shift leave an empty list as it is; any
    // other index, known or not, is left to listDelete.
    const write = index.isConstant('last')
      ? changeList(list => `${list}.value.pop()`)
      : index.isConstant(1)
        ? changeList(list => `${list}.value.shift()`)
        : callForList('listDelete', 'index');
    write(js, inputs, node);
  },
  [S.LIST_DELETE_ALL](js, inputs) {
    // A new array takes the place of the old one, so whatever still holds the old array keeps its
    // items.
    js.source += `${js.referenceVariable(inputs.list, 'List')}.value = [];\n`;
  },
  [S.LIST_INSERT](js, inputs, node) {
    const write = inputs.index.isConstant(1)
      ? changeList((list, {item}) => `${list}.value.unshift(${item})`)
      : callForList('listInsert', 'index', 'item');
    write(js, inputs, node);
  },
  [S.LIST_REPLACE]: callForList('listReplace', 'index', 'item'),
  [S.LIST_SET_ARRAY]: callForList('listSetArray', 'array'),

  [S.LOOKS_SAY]: line(({message}) => `runtime.ext_scratch3_looks._say(${message}, target)`),
  [S.LOOKS_THINK]: line(({message}) => `runtime.ext_scratch3_looks._think(${message}, target)`),
  [S.LOOKS_SHOW]: fixed('target.setVisible(true);\nruntime.ext_scratch3_looks._renderBubble(target)'),
  [S.LOOKS_HIDE]: fixed('target.setVisible(false);\nruntime.ext_scratch3_looks._renderBubble(target)'),
  [S.LOOKS_COSTUME_NEXT]: fixed('target.setCostume(target.currentCostume + 1)'),
  [S.LOOKS_COSTUME_SET]: line(({costume}) => `runtime.ext_scratch3_looks._setCostume(target, ${costume})`),
  [S.LOOKS_BACKDROP_NEXT]: fixed('runtime.ext_scratch3_looks._setBackdrop(stage, stage.currentCostume + 1, true)'),
  [S.LOOKS_BACKDROP_SET]: line(({backdrop}) => `runtime.ext_scratch3_looks._setBackdrop(stage, ${backdrop})`),
  [S.LOOKS_EFFECT_SET]: effect((name, value) => value),
  [S.LOOKS_EFFECT_CHANGE]: effect((name, value) => `${value} + target.effects[${name}]`),
  [S.LOOKS_EFFECT_CLEAR]: fixed('target.clearEffects()'),
  [S.LOOKS_SIZE_SET]: line(({size}) => `target.setSize(${size})`),
  [S.LOOKS_SIZE_CHANGE]: line(({size}) => `target.setSize(target.size + ${size})`),
  [S.LOOKS_LAYER_FRONT]: onSprite(fixed('target.goToFront()')),
  [S.LOOKS_LAYER_BACK]: onSprite(fixed('target.goToBack()')),
  [S.LOOKS_LAYER_FORWARD]: onSprite(line(({layers}) => `target.goForwardLayers(${layers})`)),
  [S.LOOKS_LAYER_BACKWARD]: onSprite(line(({layers}) => `target.goBackwardLayers(${layers})`)),

  [S.MOTION_STEP]: line(({steps}) => `runtime.ext_scratch3_motion._moveSteps(${steps}, target)`),
  [S.MOTION_X_SET]: writePosition,
  [S.MOTION_Y_SET]: writePosition,
  [S.MOTION_XY_SET]: writePosition,
  [S.MOTION_X_CHANGE]: line(({dx}) => `target.setXY(target.x + ${dx}, target.y)`),
  [S.MOTION_Y_CHANGE]: line(({dy}) => `target.setXY(target.x, target.y + ${dy})`),
  [S.MOTION_DIRECTION_SET]: line(({direction}) => `target.setDirection(${direction})`),
  [S.MOTION_POINT_TOWARDS_XY]: line(({x, y}) => towards(`${x} - target.x`, `${y} - target.y`)),
  [S.MOTION_POINT_TOWARDS_XY_FROM]: line(({x, y, fromX, fromY}) => towards(`${x} - ${fromX}`, `${y} - ${fromY}`)),
  [S.MOTION_ROTATION_STYLE_SET](js, {style}) {
    js.source += `target.setRotationStyle("${sanitize(style)}");\n`;
  },
  [S.MOTION_IF_ON_EDGE_BOUNCE]: fixed('runtime.ext_scratch3_motion._ifOnEdgeBounce(target)'),

  [S.PEN_CLEAR]: pen('clear'),
  [S.PEN_DOWN]: pen('_penDown', 'target'),
  [S.PEN_UP]: pen('_penUp', 'target'),
  [S.PEN_STAMP]: pen('_stamp', 'target'),
  [S.PEN_COLOR_SET]: pen('_setPenColorToColor', 'color', 'target'),
  [S.PEN_COLOR_PARAM_SET]: pen('_setOrChangeColorParam', 'param', 'value', PEN_STATE, 'false'),
  [S.PEN_COLOR_PARAM_CHANGE]: pen('_setOrChangeColorParam', 'param', 'value', PEN_STATE, 'true'),
  [S.PEN_SIZE_SET]: pen('_setPenSizeTo', 'size', 'target'),
  [S.PEN_SIZE_CHANGE]: pen('_changePenSizeBy', 'size', 'target'),
  [S.PEN_COLOR_HUE_SET_LEGACY]: pen('_setPenHueToNumber', 'hue', 'target'),
  [S.PEN_COLOR_HUE_CHANGE_LEGACY]: pen('_changePenHueBy', 'hue', 'target'),
  [S.PEN_COLOR_SHADE_SET_LEGACY]: pen('_setPenShadeToNumber', 'shade', 'target'),
  [S.PEN_COLOR_SHADE_CHANGE_LEGACY]: pen('_changePenShadeBy', 'shade', 'target'),
  [S.PEN_PRINT_TEXT]: pen('_printText', 'text', 'x', 'y', 'target'),
  [S.PEN_DRAW_TRIANGLE]: pen('_triangle', 'x0', 'y0', 'x1', 'y1', 'x2', 'y2', 'target'),

  [S.SENSING_TIMER_RESET]: fixed('runtime.ioDevices.clock.resetProjectTimer()'),
  [S.PROCEDURE_CALL](js, inputs) {
    // A call is written in one of three ways. A last call to itself becomes a new start, a last
    // call noted by findLastCalls is handed to whoever called this script, and the rest are
    // ordinary calls. The first two keep endless recursion from nesting, so they must be tried
    // before the ordinary call. Without a callee nothing is written.
    const callee = describeCallee(js, inputs);
    if (!callee) return;
    const {name, yields, isRecursive, isSelf} = callee;
    let {args} = callee;
    if (isSelf && endsAsItsCaller(js)) {
      js.startAnew(args);
      return;
    }
    if (js.script.lastCalls?.has(inputs.variant) && endsAsItsCaller(js)) {
      js.handOver(name, args);
      return;
    }
    if (isRecursive && !js.isWarp) {
      // The arguments are those of the moment of the call. Other scripts run before it begins.
      args = args.map(arg => {
        // In f(x + 1), x may be changed by another script during the pause that follows. The local
        // keeps the value x + 1 had when the call was reached.
        const local = js.localVariables.next();
        js.source += `const ${local} = ${arg};\n`;
        return local;
      });
      js.yieldNotWarp();
    }
    // Delegating with yield* works only inside a generator, and whether the script becomes one
    // depends on this flag. Stopping here beats a script that fails when it runs.
    if (yields && !js.script.yields) throw new Error('Script uses yielding procedure but is not marked as yielding.');
    js.source += `${yields ? 'yield* ' : ''}${name}(${args.join(',')});\n`;
    if (yields) goOnAfterWait(js);
  },
  [S.PROCEDURE_RETURN]: (js, {value}) => js.stopScriptAndReturn(js.descendInput(value)),
  [S.DEBUGGER]: fixed('debugger'),
  [S.VISUAL_REPORT](js, {input}) {
    const value = js.localVariables.next();
    // The value is kept in a local, so that asking whether there is one does not compute the input
    // a second time. Undefined is not reported.
    js.source += `const ${value} = ${js.descendInput(input)};
if (${value} !== undefined) runtime.visualReport(target, "${sanitize(js.script.topBlockId)}", ${value});\n`;
  },
  [S.ADDON_CALL](js, inputs, node) {
    js.source += `${descendAddonCall(js, node)};\n`;
  },
  [S.EXTENSION](js, inputs, node) {
    js.source += `${generateExtensionCompilerSource(js, node)};\n`;
  },
  [S.RAW_SOURCE](js, {fragments}) {
    // Whether the text may contain a yield depends on the function it lands in, so it is parsed as
    // the same kind. A text that does not parse leaves out the block, and the script goes on with
    // the next one.
    const source = generateRawSource(js, fragments);
    // The text may end in a comment, or without its semicolon.
    if (isStatements(source, js.script.yields)) js.source += `${source}\n;\n`;
  },
  [S.OLD_COMPILER_COMPATIBILITY_LAYER]: (js, inputs, node) =>
    js.oldCompilerStub.descendStackedBlockFromNewCompiler(node),
  [S.COMPATIBILITY_LAYER]: writeInterpreted
};

/** They compute their operand more than once, or need nothing else. */
const computesByItself = new Set<S>([
  S.CONTROL_WHILE,
  S.CONTROL_FOR,
  S.CONTROL_WAIT_UNTIL,
  S.CONTROL_IF_ELSE,
  S.CONTROL_REPEAT,
  S.VAR_SET,
  S.PROCEDURE_RETURN
]);

export function descendStackedBlock(js: JSGenerator, node: StackBlock): void {
  const {opcode} = node;
  // Asks for own properties only, so that an opcode such as "constructor" is not mistaken for a
  // writer.
  if (!Object.hasOwn(writers, opcode)) {
    const message = `JS: Unknown stacked block: ${opcode}`;
    vmLog.warn(message, node.inputs);
    throw new Error(message);
  }
  // The locals must be declared before the writer adds its statement. A while loop is exempt, for
  // instance, because a condition kept in a constant would never change again.
  const inputs = computesByItself.has(opcode)
    ? node.inputs
    : computeFirst(js, node.inputs, (local, source) => {
        js.source += `const ${local} = ${source};\n`;
      });
  writers[opcode](js, inputs, node);
}

export function descendStack(js: JSGenerator, stack: Stack, frame: Frame): void {
  js.frames.push(frame);
  const {blocks} = stack;
  for (let i = 0; i < blocks.length;) {
    // Set anew before each block, since nested stacks look at all the frames around them while
    // they are written.
    frame.isLastBlock = i === blocks.length - 1;
    const consumed = descendEqualsChainAsSwitch(js, blocks, i);
    if (!consumed) js.descendStackedBlock(blocks[i]);
    // A chain of three tests moves on by three blocks. Zero means that there was no chain and just
    // the present block was written.
    i += consumed || 1;
  }
  js.frames.pop();
}

/** The stack around the present block that ends with it and is a loop's body, or watched. */
function findEndingStack(js: JSGenerator): Frame | null {
  // Goes from the innermost stack outwards. For the last block of an if that is itself last in a
  // repeat, this finds the frame of the repeat; one more block after the if, and the answer is
  // null. It is also null when only the script itself ends there.
  for (const frame of js.frames.toReversed()) {
    if (!frame.isLastBlock) return null;
    if (frame.isLoop || frame.isWatched) return frame;
  }
  return null;
}

/**
 * Whether nothing comes after the present block that calls its own custom block: that may be a game's endless loop, which
 * would nest its calls until the page's engine gives up. Without screen refresh it would never let go of the page.
 */
function endsAsItsCaller(js: JSGenerator): boolean {
  // Every stack up to the script's own must end here. A loop would still have rounds to go, and a
  // watched stack has text after it that must run; only the outermost frame may be watched. A
  // script that may return a value is ruled out as well, because its caller waits for that value.
  const isEnd = js.frames.every((frame, i) => frame.isLastBlock && !frame.isLoop && !(frame.isWatched && i > 0));
  return isEnd && !js.isWarp && !mayAnswer(js.script.stack!);
}

/** Waiting for a promise was a pause already: the loop needs no other one. */
function goOnAfterWait(js: JSGenerator): void {
  // There are three cases. In a watched stack the flag stays up, since the text after that stack
  // reads it. At the end of a loop's body it is cleared and the round ends early, which skips the
  // pause at the bottom. Anywhere else it is only cleared, so that a later loop does not take an
  // old wait for its own.
  const ending = findEndingStack(js);
  if (ending?.isWatched) return;
  if (ending) js.source += 'if (globalState.hasResumedFromPromise) {\n';
  js.source += 'globalState.hasResumedFromPromise = false;\n';
  if (!ending) return;
  js.jump('continue', true);
  js.source += '}\n';
}

function writeHat(js: JSGenerator, condition: Value, refuse: (condition: string) => string): void {
  js.isInHat = true;
  // The text from refuse opens an if block that is closed below, after the thread has retired. A
  // hat that accepts yields once before its first block runs.
  js.source += refuse(js.descendInput(condition));
  js.retire();
  js.source += '}\nyield;\n';
  js.isInHat = false;
}

function writePosition(js: JSGenerator, {x, y}: Inputs): void {
  // Cleared first, so that a modulo in some earlier block does not count for this move. A missing
  // coordinate keeps the sprite's present one.
  js.descendedIntoModulo = false;
  js.source += `target.setXY(${x ? js.descendInput(x) : 'target.x'}, ${y ? js.descendInput(y) : 'target.y'});\n`;
  // Who wraps around the stage jumps; nobody wants to see the way back.
  if (js.descendedIntoModulo) js.source += 'if (target.interpolationData) target.interpolationData = null;\n';
}

/** Blocks before the first label never run, and of several defaults the first one counts. */
function writeSwitch(js: JSGenerator, {value, do: body}: Inputs): void {
  js.enclose(`switch (${js.descendInput(value)})`, false, () => {
    const frame = new Frame(false);
    const {blocks} = body as Stack;
    js.frames.push(frame);
    let hasLabel = false;
    let hasDefault = false;
    for (const block of blocks) {
      const {opcode, inputs} = block;
      // A case ends with a break, so nothing of the switch follows it wherever it stands. Other
      // blocks run on into the next one and are last only at the very end.
      frame.isLastBlock = opcode === S.CONTROL_CASE || block === blocks.at(-1);
      if (opcode === S.CONTROL_CASE || opcode === S.CONTROL_CASE_FALLTHROUGH) {
        // JavaScript computes the labels from top to bottom when the switch runs, and stops at the
        // first that fits.
        js.source += `case ${js.descendInput(inputs.value)}:\n`;
      } else if (opcode === S.CONTROL_DEFAULT && !hasDefault) {
        js.source += 'default:\n';
        hasDefault = true;
      } else if (!hasLabel) {
        // Text before the first label would not even parse within a switch, so such blocks are
        // left out.
        continue;
      }
      hasLabel = true;
      // A case gets its body and a break, a fallthrough case only its label, so that it shares
      // what comes next. Any other block, a default included, is written in place; the braces keep
      // its constants apart from those of its neighbours.
      if (opcode === S.CONTROL_CASE) {
        js.source += '{\n';
        js.descendStack(inputs.do, new Frame(false));
        js.jump('break');
        js.source += '}\n';
      } else if (opcode !== S.CONTROL_CASE_FALLTHROUGH) {
        js.source += '{\n';
        js.descendStackedBlock(block);
        js.source += '}\n';
      }
    }
    js.frames.pop();
  });
}

/** A block that the interpreter's function runs; one with branches says each time which of them comes next. */
function writeInterpreted(js: JSGenerator, inputs: Inputs, node: StackBlock): void {
  const {blockType, substacks} = inputs;
  if (blockType === 'command' || blockType === 'hat') {
    // The call is told whether it ends a loop's body or a watched stack. Only then can a wait
    // within it stand in for the pause that follows.
    const isLast = findEndingStack(js) !== null;
    js.source += `${generateCompatibilityLayerCall(js, node, isLast)};\n`;
    if (isLast) goOnAfterWait(js);
  } else if (blockType === 'conditional' || blockType === 'loop') {
    const branch = js.localVariables.next();
    js.source += `const ${branch} = createBranchInfo(${blockType === 'loop'});\n`;
    const choose = generateCompatibilityLayerCall(js, node, false, branch);
    // The interpreted function is asked before each round, and its answer, as a number, is both
    // stored and tested: 2 runs the second branch, 0 ends the loop.
    const head = `while (${branch}.branch = +(${choose}))`;
    const writeBody = (): void => {
      js.source += `switch (${branch}.branch) {\n`;
      for (const [number, substack] of Object.entries(substacks as Record<string, Stack>)) {
        js.source += `case ${number}: {\n`;
        js.descendStack(substack, new Frame(false, true));
        // This break leaves only the switch. The one below leaves the while loop, after one round
        // for a block that is not a loop. A round that waited for a promise goes straight to the
        // next question without another pause.
        js.source += 'break;\n}\n';
      }
      js.source += `}\nif (!${branch}.isLoop) break;\nif (globalState.hasResumedFromPromise) {
globalState.hasResumedFromPromise = false;\ncontinue;\n}\n`;
      js.yieldLoop();
    };
    // Other blocks with branches are nothing that a script could break out of.
    if (blockType === 'loop') {
      js.enclose(head, true, writeBody);
    } else {
      js.source += `${head} {\n`;
      writeBody();
      js.source += '}\n';
    }
    goOnAfterWait(js);
  } else {
    throw new Error(`Unknown block type: ${blockType}`);
  }
}

interface EqualsCase {
  /**
   * Source text, not a value: two tests belong together if they produce the same text for what
   * they test.
   */
  subject: string;
  labels: string[];
}

/** Three or more tests of one value that each end the script become a switch. Answers how many blocks it took. */
function descendEqualsChainAsSwitch(js: JSGenerator, blocks: readonly StackBlock[], start: number): number {
  const cases: Array<EqualsCase & {body: Stack}> = [];
  for (let i = start; i < blocks.length; i++) {
    const {opcode, inputs} = blocks[i];
    // Each body must leave the script. Otherwise a body could set the variable to the value of a
    // later test, and both bodies would run, which a switch does not do. An else branch would have
    // to run before the next test, so it ends the chain too.
    if (opcode !== S.CONTROL_IF_ELSE || inputs.whenFalse.blocks.length) break;
    const end = (inputs.whenTrue as Stack).blocks.at(-1)?.opcode;
    if (end !== S.CONTROL_STOP_SCRIPT && end !== S.PROCEDURE_RETURN) break;
    const match = matchEqualsCaseCondition(js, inputs.condition);
    if (!match || (cases.length && match.subject !== cases[0].subject)) break;
    cases.push({...match, body: inputs.whenTrue});
  }
  // Up to here no part of the switch has been written, so descendStack can still write the block
  // in the usual way.
  if (cases.length < 3) return 0;
  js.source += `switch (${cases[0].subject}) {\n`;
  for (const {labels, body} of cases) {
    js.source += `${labels.map(label => `case ${label}:`).join('\n')} {\n`;
    js.descendStack(body, new Frame(false));
    js.source += 'break;\n}\n';
  }
  js.source += '}\n';
  return cases.length;
}

function matchEqualsCaseCondition(js: JSGenerator, {opcode, inputs}: Value): EqualsCase | null {
  if (opcode === I.OP_OR) {
    const left = matchEqualsCaseCondition(js, inputs.left);
    const right = left && matchEqualsCaseCondition(js, inputs.right);
    // For x = 1 or x = 2 the result is the subject x with the labels 1 and 2, two case lines above
    // one body. If one half tests something else, the whole condition is no match.
    if (!right || left.subject !== right.subject) return null;
    return {subject: left.subject, labels: [...left.labels, ...right.labels]};
  }
  if (opcode !== I.OP_EQUALS) return null;
  const {left, right}: {left: Value; right: Value} = inputs as any;
  // The constant may stand on either side. With two constants the right one becomes the subject
  // and is turned down below.
  const [constant, subject] = left.opcode === I.CONSTANT ? [left, right] : [right, left];
  if (constant.opcode !== I.CONSTANT) return null;
  // Reading a variable or an argument has no effect and gives the same result for each test. A
  // random number would be drawn once by a switch, but anew by each if.
  if (subject.opcode !== I.VAR_GET && subject.opcode !== I.PROCEDURE_ARGUMENT) return null;
  // A switch compares strictly, so the text "5" would not fit the number 5. Both sides are
  // therefore written as numbers, which is allowed only where the block would compare them as
  // numbers anyway.
  if (!constant.isSometimesType(T.NUMBER_INTERPRETABLE) || !equalsAsNumbers(constant, subject)) return null;
  return {subject: js.descendInput(subject.toType(T.NUMBER)), labels: [js.descendInput(constant.toType(T.NUMBER))]};
}
