/*
 * Holds the source text of the helpers that compiled scripts run on. `insertRuntime` puts the
 * prelude before every script and adds an entry of `runtimeFunctions` when its key occurs in the
 * script's source, so a key has to be the name that the script calls. The helpers reach the
 * running thread through `globalState`, and the generators among them suspend it by yielding. The
 * list helpers and `letterOf` share `listIndex`, which turns a position counted from 1 into one
 * counted from 0, with -1 for a position outside. Backslashes meant for the compiled text are
 * doubled in the templates.
 */
import {createBranchInfo, executeInCompatibilityLayer} from './compatibility';

/**
 * The functions that compiled scripts call, as source text: each script gets copies of its own, so that the page's
 * engine can fit them to the values of that script.
 */

/**
 * For every script. `isStuck` looks at the clock, which is slow to read, once in a hundred rounds, and less often while
 * the rounds are quick.
 */
export const prelude = `
let stuckCounter = 0;
let patience = 100;
let lastLook = 0;
const isStuck = (rounds = 1) => {
  stuckCounter += rounds;
  if (stuckCounter < patience) return false;
  stuckCounter = 0;
  const time = globalState.thread.target.runtime.sequencer.timer.timeElapsed();
  patience = time - lastLook < 1 ? Math.min(2 * patience, 1600) : 100;
  lastLook = time;
  return time > 500;
};
const isNotActuallyZero = value => {
  if (typeof value !== "string") return false;
  for (let i = 0; i < value.length; i++) {
    const code = value.charCodeAt(i);
    if (code === 48 || code === 9) return false;
  }
  return true;
};
const toLowerText = value => String(value).toLowerCase();
const compareEqualSlow = (a, b) => {
  const x = +a;
  if (Number.isNaN(x) || (x === 0 && isNotActuallyZero(a))) return toLowerText(a) === toLowerText(b);
  const y = +b;
  if (Number.isNaN(y) || (y === 0 && isNotActuallyZero(b))) return toLowerText(a) === toLowerText(b);
  return x === y;
};
const compareEqual = (a, b) =>
  (typeof a === "number" && typeof b === "number" && a === a && b === b) || a === b ? a === b : compareEqualSlow(a, b);
const listIndexSlow = (index, length) => {
  if (index === "last") return length - 1;
  if (index === "random" || index === "any") return length > 0 ? Math.floor(Math.random() * length) : -1;
  const position = +index;
  return position >= 1 && position < length + 1 ? (position | 0) - 1 : -1;
};
const listIndex = (index, length) => {
  if (typeof index !== "number") return listIndexSlow(index, length);
  return index >= 1 && index < length + 1 ? (index | 0) - 1 : -1;
};
`;

/** One of the two orders, which differ in their sign and in the side on which a NaN needs a closer look. */
const comparison = (name: string, sign: string, side: string): string => `
const ${name}Slow = (a, b) => {
  let x = +a;
  let y = +b;
  if (x === 0 && isNotActuallyZero(a)) x = NaN;
  else if (y === 0 && isNotActuallyZero(b)) y = NaN;
  return Number.isNaN(x) || Number.isNaN(y) ? toLowerText(a) ${sign} toLowerText(b) : x ${sign} y;
};
const ${name} = (a, b) =>
  typeof a === "number" && typeof b === "number" && ${side} === ${side} ? a ${sign} b : ${name}Slow(a, b)`;

/**
 * An expression for the compiled text that finds `text` literally, everywhere and in any case;
 * whoever inserts it must have a variable of that name in scope. Four backslashes here are two in
 * the compiled text and one in its string, so "a.b" becomes the pattern a\.b. Escaping everything
 * but ASCII letters and digits works because the pattern has no `u` flag, under which needless
 * escapes are errors. An empty `text` matches at every position: replacing it in "ab" with "-"
 * gives "-a-b-".
 */
const literalRegExp = 'new RegExp(text.replace(/[^A-Za-z0-9]/g, "\\\\$&"), "gi")';

/** For the scripts that name them. Each needs nothing but the prelude and its own text. */
export const runtimeFunctions: Readonly<Record<string, string>> = {
  startHats: `
const startHats = (opcode, fields) => globalState.thread.target.runtime.startHats(opcode, fields)`,
  // A thread that ended may run another script by now, which is nothing to wait for.
  waitThreads: `
const waitThreads = function* (threads) {
  const {thread} = globalState;
  const {runtime} = thread.target;
  const acquisitions = threads.map(started => started.acquisition);
  for (;;) {
    const running = threads.filter((started, i) => started.inThreadList && started.acquisition === acquisitions[i]);
    if (running.length === 0) return;
    if (running.every(started => runtime.isWaitingThread(started))) thread.status = 3;
    thread.waiting = threads;
    yield;
  }
}`,
  // Blocks that go round without a pause of their own pause at each call, as in the interpreter.
  runLastCalls: `
const runLastCalls = body => {
  const first = function* (...args) {
    let called = [first];
    let {turn} = globalState;
    let answer = yield* body(...args);
    while (globalState.lastCall) {
      const {callee, run} = globalState.lastCall;
      globalState.lastCall = null;
      if (turn !== globalState.turn) called = [];
      if (called.includes(callee)) yield;
      else called.push(callee);
      ({turn} = globalState);
      yield* run;
      answer = "";
    }
    return answer;
  };
  return Object.assign(first, {body});
}`,
  executeInCompatibilityLayer,
  createBranchInfo,
  retire: `
const retire = () => {
  const {thread} = globalState;
  if (thread.target) thread.target.runtime.sequencer.retireThread(thread);
}`,
  toNotNaN: `
const toNotNaN = value => value === value ? value : 0`,
  toBoolean: `
const toBoolean = value => {
  if (typeof value === "boolean") return value;
  return typeof value === "string" ? value !== "" && value !== "0" && value.toLowerCase() !== "false" : !!value;
}`,
  limitPrecision: `
const limitPrecision = value => {
  const rounded = Math.round(value);
  return Math.abs(value - rounded) < 1e-9 ? rounded : value;
}`,
  compareGreaterThan: comparison('compareGreaterThan', '>', 'a'),
  compareLessThan: comparison('compareLessThan', '<', 'b'),
  randomInt: `
const randomInt = (low, high) => low + Math.floor(Math.random() * (high + 1 - low))`,
  randomFloat: `
const randomFloat = (low, high) => Math.random() * (high - low) + low`,
  timer: `
const timer = () => {
  const {runtime} = globalState.thread.target;
  const started = new globalState.Timer({now: () => runtime.currentMSecs});
  started.start();
  return started;
}`,
  daysSince2000: `
const daysSince2000 = () => (Date.now() - 946684800000) / 86400000`,
  distance: `
const distance = (menu, target = globalState.thread.target) => {
  if (target.isStage) return 10000;
  const {runtime} = target;
  const {mouse} = runtime.ioDevices;
  const place = menu === "_mouse_" ?
    {x: mouse.getScratchX(), y: mouse.getScratchY()} : runtime.getSpriteTargetByName(menu);
  return place ? Math.sqrt((target.x - place.x) ** 2 + (target.y - place.y) ** 2) : 10000;
}`,
  listGet: `
const listGet = (items, index) => {
  const i = listIndex(index, items.length);
  return i === -1 ? "" : items[i] ?? "";
}`,
  listReplace: `
const listReplace = (list, index, value) => {
  const i = listIndex(index, list.value.length);
  if (i === -1) return;
  list.value[i] = value;
  list._monitorUpToDate = false;
}`,
  listInsert: `
const listInsert = (list, index, value) => {
  const i = listIndex(index, list.value.length + 1);
  if (i === -1) return;
  list.value.splice(i, 0, value);
  list._monitorUpToDate = false;
}`,
  listDelete: `
const listDelete = (list, index) => {
  if (index === "all") {
    list.value = [];
    return;
  }
  const i = listIndex(index, list.value.length);
  if (i === -1) return;
  list.value.splice(i, 1);
  list._monitorUpToDate = false;
}`,
  listSetArray: `
const listSetArray = (list, text) => {
  try {
    const items = JSON.parse(text);
    if (!Array.isArray(items)) return;
    list.value = items;
    list._monitorUpToDate = false;
  } catch {}
}`,
  listContains: `
const listContains = (list, item) => {
  const items = list.value;
  if (items.includes(item)) return true;
  const {caseSensitiveLists} = globalState.thread.target.runtime.runtimeOptions;
  if (caseSensitiveLists) return items.map(String).includes(String(item));
  for (let i = 0; i < items.length; i++) if (compareEqual(items[i], item)) return true;
  return false;
}`,
  listIndexOf: `
const listIndexOf = (list, item) => {
  const items = list.value;
  const {caseSensitiveLists} = globalState.thread.target.runtime.runtimeOptions;
  if (caseSensitiveLists) return items.map(String).indexOf(String(item)) + 1;
  for (let i = 0; i < items.length; i++) if (compareEqual(items[i], item)) return i + 1;
  return 0;
}`,
  listContents: `
const listContents = list => {
  const items = list.value.map(String);
  return items.join(items.every(item => item.length === 1) ? "" : " ");
}`,
  letterOf: `
const letterOf = (string, index) => {
  const i = listIndex(index, string.length);
  return i === -1 ? "" : string[i];
}`,
  // A text that the engine cannot hold is empty.
  joinStrings: `
const joinStrings = (a, b) => {
  try {
    return a + b;
  } catch {
    return "";
  }
}`,
  repeatString: `
const repeatString = (text, times) => {
  const count = Math.floor(times);
  if (count < 0 || !Number.isFinite(count)) return "";
  try {
    return text.repeat(count);
  } catch {
    return "";
  }
}`,
  replaceString: `
const replaceString = (text, string, replacement) => {
  try {
    return string.replace(${literalRegExp}, replacement);
  } catch {
    return "";
  }
}`,
  colorToList: `
const colorToList = color => globalState.Cast.toRgbColorList(color)`,
  mod: `
const mod = (n, modulus) => {
  const rest = n % modulus;
  return rest / modulus < 0 ? rest + modulus : rest + 0;
}`,
  modP2: `
const modP2 = (n, modulus) => n - Math.floor(n / modulus) * modulus`,
  tan: `
const tan = angle => {
  const rest = angle % 360;
  if (rest === 90 || rest === -270) return Infinity;
  if (rest === -90 || rest === 270) return -Infinity;
  return Math.round(Math.tan(Math.PI * rest / 180) * 1e10) / 1e10;
}`,
  kvBase: `
const kvBaseChars = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
const kvBaseValid = base => +base >= 2 && +base <= 36 && String(parseInt(base, 10)) === base;
const kvBaseIs = (digits, base) => {
  if (!kvBaseValid(base) || digits === "") return false;
  const known = kvBaseChars.slice(0, base);
  return Array.from(digits).every(digit => known.includes(digit));
};
const kvBase = (digits, from, to) =>
  kvBaseValid(to) && kvBaseIs(digits, from) ? parseInt(digits, from).toString(to).toUpperCase() : "0"`,
  txtCiRegex: `
const txtCiRegex = text => ${literalRegExp}`,
  txtSplit: `
let lastSplit = {};
const txtSplit = (string, text) => {
  if (lastSplit.string !== string || lastSplit.text !== text) {
    lastSplit = {string, text, parts: string.split(${literalRegExp})};
  }
  return lastSplit.parts;
}`,
  txtMatch: `
let lastMatch = {};
const txtMatch = (string, pattern, flags) => {
  if (lastMatch.string === string && lastMatch.pattern === pattern && lastMatch.flags === flags) return lastMatch.found;
  try {
    const found = string.match(new RegExp(pattern, flags.includes("g") ? flags : flags + "g")) ?? [];
    lastMatch = {string, pattern, flags, found};
    return found;
  } catch (error) {
    console.error(error);
    return null;
  }
}`,
  txtIsCase: `
const txtIsCase = (string, name) => {
  const everyWord = fits => string.split(/\\b/).every(fits);
  const capital = word => word.charAt(0).toUpperCase();
  switch (name) {
    case "lowercase": return string.toLowerCase() === string;
    case "uppercase": return string.toUpperCase() === string;
    case "mixedcase": return string.toUpperCase() !== string && string.toLowerCase() !== string;
    case "titlecase": return everyWord(word => capital(word) + word.slice(1) === word);
    case "exacttitlecase": return everyWord(word => capital(word) + word.slice(1).toLowerCase() === word);
    case "camelcase": return /^[^A-Z\\s]\\S*$/.test(string);
    case "randomcase": return true;
    case "sentencecase": return /^[A-Z][^?.!]*([?.!]\\s+[A-Z][^?.!]*)*$/.test(string);
    default: return false;
  }
}`,
  txtToCase: `
const txtToCase = (string, name) => {
  const eachWord = change => string.split(/\\b/).map(change).join("");
  const toCase = (text, isUpper) => isUpper ? text.toUpperCase() : text.toLowerCase();
  const eachUnit = isUpper => string.split("").map((unit, i) => toCase(unit, isUpper(unit, i))).join("");
  const isSpace = i => /\\s/.test(string.charAt(i));
  switch (name) {
    case "lowercase": return string.toLowerCase();
    case "uppercase": return string.toUpperCase();
    case "mixedcase": return Array.from(string, (letter, i) => toCase(letter, i % 2 === 0)).join("");
    case "titlecase": return eachWord(word => word.charAt(0).toUpperCase() + word.slice(1));
    case "exacttitlecase": return eachWord(word => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase());
    case "camelcase": return eachUnit((unit, i) => isSpace(i - 1)).replace(/\\s/g, "");
    case "randomcase": return eachUnit(() => Math.random() > 0.5);
    case "sentencecase": {
      let begun = false;
      return eachUnit((unit, i) => {
        const begins = !begun && unit.toUpperCase() !== unit.toLowerCase() && (i === 0 || isSpace(i - 1));
        if (begins) begun = true;
        else if (/[.!?]/.test(unit)) begun = false;
        return begins;
      });
    }
    default: return string;
  }
}`,
  withoutWait: `
const withoutWait = value => {
  globalState.hasResumedFromPromise = false;
  return value;
}`,
  yieldThenCall: `
const yieldThenCall = function* (callee, ...args) {
  yield;
  return callee(...args);
}`,
  yieldThenCallGenerator: `
const yieldThenCallGenerator = function* (callee, ...args) {
  yield;
  return yield* callee(...args);
}`
};
