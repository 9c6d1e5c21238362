/*
 * Measures how compiled blocks compare with the same work written in JavaScript, and how long
 * compiling many blocks keeps the page busy. `compare` puts an entry of `works` into a small
 * project, runs it in turn with its counterpart by hand, checks that both find the same result and
 * returns the median ratio. `compileLargeProject` fills one runtime with generated projects and
 * wraps the page's `scheduler.postTask` for a while to time each task. The wrapper counts the
 * tasks still to come, which is how it knows when compiling is over.
 */
import {median} from '../../testing/benchmark';
import {b, createSmallProject, type SmallBlock, type SmallScript} from '../engine/small-project';
import {createProject} from './comparison/compare';
import {
  add,
  answer,
  argument,
  ask,
  calculate,
  call,
  change,
  define,
  flag,
  get,
  inList,
  is,
  item,
  join,
  letter,
  repeat,
  set,
  until,
  when
} from './comparison/words';

/** What the benchmarks do in the page. */

const ALPHABET = 'abcdefghijklmnopqrstuvwxyz';

/** The same work in blocks, within a custom block without screen refresh, and by hand. */
interface Work {
  /**
   * The body of the custom block `work`. It has to leave its result in the variable `total`, where
   * `compare` looks for it.
   */
  blocks: SmallBlock[];
  /**
   * Further scripts of the same sprite, such as the definitions of custom blocks that `blocks`
   * calls.
   */
  more?: SmallScript[];
  /**
   * Its result is compared strictly with `total`, so a number must not be a text on the other
   * side.
   */
  byHand: () => unknown;
  warpTimer?: boolean;
}

const square = (name: string): SmallBlock => calculate('multiply', get(name), get(name));

/**
 * The blocks may use the variables that `compare` declares: total, i, j, text and the list flags.
 * Another name has to be added there.
 */
const works: Record<string, Work> = {
  additions: {
    blocks: [set('total', 0), repeat(1e7, change('total', 1))],
    byHand() {
      let total = 0;
      for (let i = 0; i < 1e7; i++) total += 1;
      return total;
    }
  },
  timedAdditions: {
    warpTimer: true,
    blocks: [set('total', 0), repeat(1e7, change('total', 1))],
    // Stands for a loop with a time limit: it looks at the clock once in 1000 additions and gives
    // up after 500 ms. A loop cut short returns less than 1e7.
    byHand() {
      const end = performance.now() + 500;
      let total = 0;
      for (let i = 0; i < 1e7; i++) {
        total += 1;
        if (i % 1000 === 0 && performance.now() > end) break;
      }
      return total;
    }
  },
  sieve: {
    blocks: [
      b('data_deletealloflist', {}, inList('flags')),
      repeat(1e6, add('flags', 1)),
      set('i', 2),
      until(
        is('gt', square('i'), 1e6),
        when(
          is('equals', item('flags', get('i')), 1),
          set('j', square('i')),
          until(
            is('gt', get('j'), 1e6),
            b('data_replaceitemoflist', {INDEX: get('j'), ITEM: 0}, inList('flags')),
            change('j', get('i'))
          )
        ),
        change('i', 1)
      ),
      set('total', 0),
      set('i', 2),
      until(is('gt', get('i'), 1e6), when(is('equals', item('flags', get('i')), 1), change('total', 1)), change('i', 1))
    ],
    // Index 0 is filled but not used, so that index i stands for the number i, as in the list,
    // which counts from 1. Crossing out starts at i * i because smaller multiples have a smaller
    // factor: for 5, the numbers 10, 15 and 20 are gone already, and 25 is the first.
    byHand() {
      const flags = [];
      for (let i = 0; i <= 1e6; i++) flags.push(1);
      for (let i = 2; i * i <= 1e6; i++) if (flags[i] === 1) for (let j = i * i; j <= 1e6; j += i) flags[j] = 0;
      let total = 0;
      for (let i = 2; i <= 1e6; i++) if (flags[i] === 1) total++;
      return total;
    }
  },
  recursion: {
    blocks: [set('total', ask('fib', {n: 27}))],
    more: [
      define(
        'fib',
        {names: ['n'], warp: true},
        when(is('lt', argument('n'), 2), answer(argument('n'))),
        answer(
          calculate(
            'add',
            ask('fib', {n: calculate('subtract', argument('n'), 1)}),
            ask('fib', {n: calculate('subtract', argument('n'), 2)})
          )
        )
      )
    ],
    // Gives 196418 after 635621 calls, so the time is nearly all spent on calling and returning.
    byHand() {
      const fib = (i: number): number => (i < 2 ? i : fib(i - 1) + fib(i - 2));
      return fib(27);
    }
  },
  letters: {
    blocks: [
      set('total', 0),
      repeat(
        50,
        set('text', ''),
        set('i', 0),
        repeat(
          10_000,
          change('i', 1),
          set('text', join(get('text'), letter(calculate('add', calculate('mod', get('i'), 26), 1), ALPHABET)))
        ),
        set('i', 0),
        repeat(10_000, change('i', 1), when(is('equals', letter(get('i'), get('text')), 'e'), change('total', 1)))
      )
    ],
    // The blocks count letters from 1 and this counts from 0, hence the added 1 over there: for i
    // = 1 both append "b". A text holds 385 times "e", which makes 19250 in 50 rounds.
    byHand() {
      let total = 0;
      for (let round = 0; round < 50; round++) {
        let text = '';
        for (let i = 1; i <= 10_000; i++) text += ALPHABET[i % 26];
        for (let i = 0; i < 10_000; i++) if (text[i] === 'e') total++;
      }
      return total;
    }
  }
};

/** How many times longer the work takes in blocks than by hand. */
export function compare(name: string, times = 15): number {
  const {blocks, more = [], byHand, warpTimer = false} = works[name];
  const variables = {total: 0, i: 0, j: 0, text: '', flags: []};
  const scripts = [[flag, call('work')], define('work', {warp: true}, ...blocks), ...more];
  const {
    runtime,
    targets: [stage]
  } = createSmallProject([
    {name: 'Stage', variables},
    {name: 'A', scripts}
  ]);
  runtime.setCompilerOptions({warpTimer});
  const inBlocks = (): unknown => {
    runtime.greenFlag();
    // Without this check an interpreted script would be timed as if it were compiled.
    if (!runtime.threads[0].isCompiled) throw new Error(`${name} does not compile`);
    // Steps follow each other directly, so no waiting for the next frame gets into the time.
    while (runtime.threads.length) runtime._step();
    return stage.variables.total.value;
  };
  const ratios: number[] = [];
  // Both sides run in each round, so a slow spell of the machine tends to hit both. 20 ms by hand
  // and 30 ms in blocks give 1.5.
  for (let i = 0; i < times; i++) {
    const start = performance.now();
    const expected = byHand();
    const middle = performance.now();
    const found = inBlocks();
    const end = performance.now();
    if (found !== expected) throw new Error(`${name}: ${found} instead of ${expected}`);
    ratios.push((end - middle) / (middle - start));
  }
  // The median keeps single outliers, such as first rounds with code that is not warm yet, from
  // deciding the result.
  return median(ratios);
}

type PostTask = (task: () => void, options: {priority: string}) => Promise<void>;

/** Milliseconds in all and in the longest go that it takes to compile 10,000 blocks after their project has loaded. */
export async function compileLargeProject(): Promise<{total: number; longest: number}> {
  const {runtime} = createSmallProject([]);
  let count = 0;
  // Whole projects are added to the one runtime until the count is reached, so it may end somewhat
  // above 10,000.
  for (let seed = 1; count < 10_000; seed += 2) {
    const {targets} = createSmallProject(createProject(seed), runtime);
    for (const target of targets) count += Object.keys(target.blocks._blocks).length;
  }
  const times: number[] = [];
  const {scheduler} = window as unknown as {scheduler: {postTask: PostTask}};
  // Kept for the calls below, which must not go through the wrapper, and bound because the method
  // needs its scheduler as `this`.
  const postTask = scheduler.postTask.bind(scheduler);
  await new Promise<void>(done => {
    // Counts the measurements to come. The 1 is for the `begin` call below that covers the first
    // turn.
    let waiting = 1;
    const begin = (): void => {
      const start = performance.now();
      // Comes before all others, so right after this turn and what follows from it.
      void postTask(
        () => {
          times.push(performance.now() - start);
          if (--waiting === 0) done();
        },
        {priority: 'user-blocking'}
      );
    };
    scheduler.postTask = (task, options) => {
      // Counted when the task is posted, not when it runs, so that the promise cannot resolve
      // while tasks are still queued. The `begin` inside the task posts the measurement that takes
      // the 1 away again.
      waiting++;
      return postTask(() => {
        begin();
        task();
      }, options);
    };
    // Before the compiler starts, so that what it does in this very turn is timed as well.
    begin();
    runtime._prewarmCompiler();
  });
  // The page gets its own method back once the last measurement is in.
  scheduler.postTask = postTask;
  return {total: times.reduce((sum, time) => sum + time, 0), longest: Math.max(...times)};
}
