/*
 * Measures what one more project costs the command-line runner, leaving out the start of node and
 * the browser. It writes equal projects to a temporary folder, times the runner with one file and
 * with all of them, and divides the difference by the number of further files.
 */
import {execFileSync} from 'node:child_process';
import {mkdtempSync, rmSync, writeFileSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import type {Benchmark} from '../../testing/benchmark';

const FILES = 40;
const costumes = [
  {
    name: 'blank',
    assetId: 'cd21514d0531fdffb22204e0ec5ed84a',
    dataFormat: 'svg',
    md5ext: 'cd21514d0531fdffb22204e0ec5ed84a.svg',
    rotationCenterX: 0,
    rotationCenterY: 0
  }
];
/**
 * The script waits a second, but the runner moves the clock by hand, so the wait costs steps and
 * not real time.
 */
const project = JSON.stringify({
  monitors: [],
  extensions: [],
  meta: {semver: '3.0.0', vm: '0.2.0', agent: ''},
  targets: [
    {
      isStage: true,
      name: 'Stage',
      variables: {},
      lists: {},
      broadcasts: {},
      comments: {},
      currentCostume: 0,
      costumes,
      sounds: [],
      volume: 100,
      layerOrder: 0,
      tempo: 60,
      videoTransparency: 50,
      videoState: 'on',
      textToSpeechLanguage: null,
      blocks: {
        a: {
          opcode: 'event_whenflagclicked',
          next: 'b',
          parent: null,
          inputs: {},
          fields: {},
          shadow: false,
          topLevel: true,
          x: 0,
          y: 0
        },
        b: {
          opcode: 'control_wait',
          next: null,
          parent: 'a',
          inputs: {DURATION: [1, [5, '1']]},
          fields: {},
          shadow: false,
          topLevel: false
        }
      }
    }
  ]
});

/** Milliseconds that each further file costs. */
async function costOfFile(): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), 'ovelt-bench-'));
  try {
    const files = Array.from({length: FILES}, (_, i) => join(folder, `${i}.sb3`));
    for (const file of files) writeFileSync(file, project);
    const time = (some: string[]): number => {
      const start = performance.now();
      execFileSync(process.execPath, ['tools/project.mjs', ...some]);
      return performance.now() - start;
    };
    // Not counted: this run may still have to build the runner's script, which later runs find
    // ready.
    time(files.slice(0, 1));
    const one = time(files.slice(0, 1));
    // If one file takes 2000 ms and forty take 5900, each of the 39 others cost 100.
    return (time(files) - one) / (FILES - 1);
  } finally {
    rmSync(folder, {recursive: true});
  }
}

export default [{name: 'vm-project-runner', unit: 'ms a file', max: 150, run: costOfFile}] satisfies Benchmark[];
