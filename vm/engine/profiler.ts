export interface ProfilerFrame {
  id: number;
  name: string;
  arg: unknown;
  /** Milliseconds in the frame with all that it called, and without. */
  totalTime: number;
  selfTime: number;
  count: number;
}
type OnFrame = (frame: ProfilerFrame) => void;

const names: string[] = [];
const ids = new Map<string, number>();

/** Measures where a step's time goes. Used only while profiling is on. */
export class Profiler {
  static available(): boolean {
    return typeof performance !== 'undefined' && typeof performance.now === 'function';
  }

  #open: Array<{frame: ProfilerFrame; start: number; inner: number}> = [];
  #frames = new Map<number, Map<unknown, ProfilerFrame>>();

  constructor(private readonly onFrame: OnFrame = () => {}) {}

  /** A number for the name, the same on the whole page. */
  idByName(name: string): number {
    return Profiler.idByName(name);
  }

  static idByName(name: string): number {
    let id = ids.get(name);
    if (id === undefined) {
      id = names.length;
      names.push(name);
      ids.set(name, id);
    }
    return id;
  }

  start(id: number, arg?: unknown): void {
    this.#open.push({frame: this.frame(id, arg), start: performance.now(), inner: 0});
  }

  stop(): void {
    const closed = this.#open.pop();
    if (!closed) return;
    const time = performance.now() - closed.start;
    closed.frame.totalTime += time;
    closed.frame.selfTime += time - closed.inner;
    closed.frame.count++;
    const outer = this.#open.at(-1);
    if (outer) outer.inner += time;
  }

  increment(id: number): void {
    this.frame(id).count++;
  }

  /** The record of this name and argument; callers may raise its count. */
  frame(id: number, arg?: unknown): ProfilerFrame {
    let frames = this.#frames.get(id);
    if (!frames) this.#frames.set(id, (frames = new Map()));
    let frame = frames.get(arg);
    if (!frame) frames.set(arg, (frame = {id, name: names[id], arg, totalTime: 0, selfTime: 0, count: 0}));
    return frame;
  }

  /** Hands the figures since the last report to the callback. */
  reportFrames(): void {
    for (const frames of this.#frames.values()) {
      for (const frame of frames.values()) {
        if (frame.count === 0) continue;
        this.onFrame({...frame});
        frame.totalTime = frame.selfTime = frame.count = 0;
      }
    }
  }
}
