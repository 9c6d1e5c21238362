/*
 * Times the two directions between project files and their text form inside a page. A project is
 * first generated as text and built, then written out as text and built again, all in memory. One
 * measurement does both on a fresh tree each time, the other writes slightly changed projects over
 * the same tree.
 */
import {MemoryFiles} from './memory-files';
import {buildProjectFiles} from './pack/build-sb3';
import {writeProjectToPlinkenTree, type ProjectFiles} from './write/write-tree';

/** What the benchmarks measure in a page: a game of 20 sprites and 20 000 blocks, and one with 50 MB of pictures. */

const SPRITES = 20;
const SCRIPTS = 48;
const MEDIA = 50;

const script = (i: number): string => `when flag at ${i * 50},${i} {
  local turns = 0;
  repeat 10 {
    move speed * 2 + ${i};
    if touching("Cat") || x > 5 && y < 3 {
      say "Hello " ++ score for 2;
      changeY -5;
    } else {
      append(items, turns);
      setEffect ghost to item(items, 3);
    }
    @jump(10, "a");
  }
}
`;

async function makeProject(media = 0): Promise<ProjectFiles> {
  const files = new MemoryFiles({
    '/p/Stage/main.plinken': 'var speed = 3; var x = 1; var y = 1; var score = 1; var items = []'
  });
  for (let s = 0; s < SPRITES; s++) {
    // Only the first sprite gets costumes, and none without the media argument.
    const costumes = Array.from({length: s ? 0 : media}, (_, i) => `costume "c${i}" file "assets/${i}.png";\n`);
    // Each picture is filled with its own index, so the 50 contents differ.
    costumes.forEach((_, i) => files.put(`/p/S${s}/assets/${i}.png`, new Uint8Array(2 ** 20).fill(i)));
    const scripts = Array.from({length: SCRIPTS}, (_, i) => script(i));
    const definition = 'def @jump(height, why) "jump %s %s" warp { setY height; say why }\n';
    files.put(`/p/S${s}/main.plinken`, costumes.join('') + definition + scripts.join('\n'));
  }
  return buildProjectFiles({fs: files, dir: '/p'});
}

export interface Measured {
  write: number[];
  build: number[];
  /** The longest time for which the page could not answer. */
  longest: number;
}

export async function measure(times: number): Promise<Measured> {
  const project = await makeProject();
  const measured: Measured = {write: [], build: [], longest: 0};
  // The first times are for the compiler of the page.
  for (let i = -2; i < times; i++) {
    const observer = new PerformanceObserver(list => {
      if (i >= 0) for (const {duration} of list.getEntries()) measured.longest = Math.max(measured.longest, duration);
    });
    // Browsers report only tasks above 50 ms here, so longest stays 0 when there was none.
    observer.observe({type: 'longtask'});
    const fs = new MemoryFiles();
    const write = await time(() => writeProjectToPlinkenTree({files: project, fs, dir: '/p'}));
    // Reads the tree that was written just before, so the two calls cannot change places.
    const build = await time(() => buildProjectFiles({fs, dir: '/p'}));
    // Long tasks are reported later than they happen; disconnecting at once would lose them.
    await new Promise(resolve => setTimeout(resolve, 100));
    observer.disconnect();
    if (i < 0) continue;
    measured.write.push(write);
    measured.build.push(build);
  }
  return measured;
}

/** Writes the large project again and again, each time with another change. */
export async function measureWritingAgain(times: number): Promise<number[]> {
  const project = await makeProject(MEDIA);
  const text = new TextDecoder().decode(project['project.json']);
  // Kept through all rounds, so every write but the first meets the tree of the one before.
  const fs = new MemoryFiles();
  const measured: number[] = [];
  for (let i = 0; i <= times; i++) {
    // Replaces only the first match, and in the original text, so each round differs from the last
    // in one place.
    const edited = new TextEncoder().encode(text.replace('Hello ', `Hello ${i} `));
    const files = {...project, 'project.json': edited};
    measured.push(await time(() => writeProjectToPlinkenTree({files, fs, dir: '/p'})));
  }
  // The first write fills an empty tree and is not counted: for 5 times, 6 writes are made.
  return measured.slice(1);
}

async function time(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}
