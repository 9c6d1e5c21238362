import {EventEmitter} from '../../common/event-emitter';
import type {
  FileQuestion,
  KeyCommand,
  Port,
  Question,
  Runtime,
  ShellWindow,
  WindowOptions
} from '../../platform/desktop-runtime';
import {useDesktop} from '../desktop';

type Answer = (...values: any[]) => unknown;

/** A window that only remembers what it was told. */
export class FakeWindow extends EventEmitter {
  readonly calls = new Map<string, Answer>();
  readonly ports = new Map<string, (port: Port, ...values: any[]) => void>();
  readonly told: unknown[][] = [];
  readonly loads: Array<{url: string; force: boolean}> = [];
  keys: KeyCommand[] = [];
  shown = 0;
  closed = false;
  full = false;
  readonly page: ShellWindow['page'];

  constructor(
    readonly id: number,
    readonly options: WindowOptions
  ) {
    super();
    const events = new EventEmitter();
    const {loads, calls, ports, told} = this;
    Object.defineProperty(events, 'url', {get: () => loads.at(-1)?.url ?? ''});
    this.page = Object.assign(events, {
      zoomLevel: 0,
      load: async (url: string, force = false) => void loads.push({url, force}),
      answer: (name: string, f: Answer) => void calls.set(name, f),
      answerHeld: (name: string, f: Answer) => void calls.set(name, f),
      answerPort: (name: string, f: (port: Port) => void) => void ports.set(name, f),
      tell: (...values: unknown[]) => void told.push(values),
      run: async () => undefined,
      setThrottled: async () => {}
    }) as unknown as ShellWindow['page'];
  }

  /** What the page's bridge would get. */
  call(name: string, ...values: unknown[]): any {
    return this.calls.get(name)!(...values);
  }

  press(key: string, held: {ctrl?: boolean; alt?: boolean; shift?: boolean} = {}): 'page' | 'taken' | 'both' {
    const fits = (wanted: boolean | 'any' = false, down = false): boolean => wanted === 'any' || wanted === down;
    const command = this.keys.find(
      k =>
        k.key.toLowerCase() === key.toLowerCase() &&
        fits(k.ctrl, held.ctrl) &&
        fits(k.alt, held.alt) &&
        fits(k.shift, held.shift)
    );
    command?.run();
    return command ? (command.passOn ? 'both' : 'taken') : 'page';
  }

  setKeys(keys: KeyCommand[]): void {
    this.keys = keys;
  }
  async show(): Promise<void> {
    this.shown++;
  }
  isFull(): boolean {
    return this.full;
  }
  async setFull(on: boolean): Promise<void> {
    this.full = on;
    this.emit('fullChanged');
  }
  isFocused(): boolean {
    return false;
  }
  isClosed(): boolean {
    return this.closed;
  }
  close(): void {
    if (this.closed) return;
    this.closed = true;
    this.emit('closed');
  }
  async destroy(): Promise<void> {
    this.close();
  }
  setSmallest(): void {}
  async setContent(): Promise<void> {}
}

/** Stands in for windows, dialogs and system in tests. Answers are given in advance. */
export function useFakeDesktop() {
  const windows: FakeWindow[] = [];
  const state = {
    windows,
    questions: [] as Question[],
    /** Indexes of the buttons that will be pressed; afterwards the dismissing ones. */
    answers: [] as number[],
    pickers: [] as FileQuestion[],
    picked: [] as Array<string | null>,
    outside: [] as string[],
    online: true,
    exitCode: undefined as number | undefined
  };
  useDesktop({
    browserVersion: 'Chrome/156.0.7204.10',
    openWindow(options: WindowOptions) {
      const window = new FakeWindow(windows.length + 1, options);
      windows.push(window);
      return window;
    },
    ask: async (question: Question) => {
      state.questions.push(question);
      return state.answers.shift() ?? question.dismissed;
    },
    pickFile: async (question: FileQuestion) => {
      state.pickers.push(question);
      return state.picked.shift() ?? null;
    },
    openOutside: async (url: string) => void state.outside.push(url),
    isOnline: () => state.online,
    watchResponses: async () => {},
    processes: async () => [],
    graphics: async () => ({features: {}, devices: [], driver: {}}),
    quit: async (code = 0) => {
      state.exitCode = code;
    }
  } as unknown as Runtime);
  return state;
}

/** Two joined ends; what one sends the other hears, also later. */
export function createPortPair(): [Port, Port] {
  interface End {
    heard?: (value: any) => void;
    kept: unknown[];
    ended(): void;
  }
  const ends: End[] = [
    {kept: [], ended() {}},
    {kept: [], ended() {}}
  ];
  const make = (own: End, other: End): Port => ({
    async send(value) {
      if (other.heard) other.heard(value);
      else other.kept.push(value);
    },
    onMessage(f) {
      own.heard = f;
      own.kept.splice(0).forEach(f);
    },
    onEnd(f) {
      own.ended = f;
    },
    end() {
      other.ended();
    }
  });
  return [make(ends[0], ends[1]), make(ends[1], ends[0])];
}
