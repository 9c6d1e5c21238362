import type {AskedPermission, KeyCommand} from '../api';

/** What the scripts of a page know from their start. */
export interface FrameFacts {
  /** Global function through which texts reach the main process. The first script takes it away from the page. */
  binding: string;
  /** Global name under which the main process finds a frame's `entry`. */
  entry: string;
  windowId: string;
  /** Absent in frames that have a process of their own, and in windows without a bridge. */
  heldUrl?: string;
  /** Proves that a held call comes from these scripts, not from a worker or frame of the same origin. */
  heldKey: string;
  /** The window's, until the main process tells more. */
  title: string;
  mac: boolean;
}

/** Told to every frame of a window, at first and after each change. */
export interface FrameState {
  keys: Array<Omit<KeyCommand, 'run'>>;
  takeAllKeys: boolean;
  zoomed: boolean;
  title: string;
  titleFromPage: boolean;
}

export interface MenuPicture {
  x: number;
  y: number;
  entries: Array<{label: string; enabled: boolean; endsGroup?: boolean}>;
  /** Undefined: as the system. */
  theme?: 'light' | 'dark';
}

/** Small messages from any frame to the main process. */
export type FrameMessage =
  /** A new document in the main frame; then, when the scripts are in place, in every frame "hello". */
  | {do: 'begin'}
  | {do: 'hello'; heapLimit: number}
  | {do: 'focus'; on: boolean}
  | {do: 'resize'; width: number; height: number}
  | {do: 'key'; index: number}
  | {do: 'takeAllKeys'; on: boolean}
  /** The user has clicked or pressed a key, in a frame in the page. */
  | {do: 'press'}
  | {do: 'follow'; url: string}
  | {do: 'open'; url: string; features: string}
  | {do: 'menu'; x: number; y: number; link?: string; selected: string; editable: boolean}
  | {do: 'pick'; index: number}
  | {do: 'permit'; id: number; names: AskedPermission[]}
  | {do: 'permitted'; names: AskedPermission[]};

/** What the main process calls in a frame. Each script adds its own. */
export interface FrameEntry {
  state(s: FrameState): void;
  menu?(m: MenuPicture): void;
  permit?(id: number, allowed: boolean): void;
  /**
   * A message for the bridge with its byte arrays as base64, or all of it in the files of an input. False: the browser
   * cannot read those.
   */
  take?(text: string, bytes: string[], files?: HTMLInputElement): Promise<unknown> | void;
  file?(index: number): File | undefined;
  /** About the bridge's `ByteFile`. */
  fileFound?(isFound: boolean): void;
  fileRead?(): void;
}

export interface Frame {
  facts: FrameFacts;
  isMain: boolean;
  entry: FrameEntry;
  state: FrameState;
  onState(f: () => void): void;
  raw(text: string): void;
  tell(message: FrameMessage): void;
  callHeld(name: string, values: unknown[]): any;
}

/**
 * The functions of this folder run in the page, before its own scripts. They travel as text, so that each uses nothing
 * from outside itself; and whatever they need later they take at once, because projects' extensions may replace it.
 */
export function startFrame(facts: FrameFacts): Frame | undefined {
  const scope = globalThis as unknown as Record<string, unknown>;
  const binding = scope[facts.binding] as ((text: string) => void) | undefined;
  if (!binding || scope[facts.entry]) return undefined;
  delete scope[facts.binding];
  const {parse, stringify} = JSON;
  const listeners: Array<() => void> = [];
  // Pages may patch the methods; these calls carry the window's key.
  const methodOf = <F extends (...args: any[]) => unknown>(f: F) => Function.prototype.call.bind(f);
  const Request = XMLHttpRequest;
  const open = methodOf(Request.prototype.open);
  const send = methodOf(Request.prototype.send);
  const answerOf = methodOf(Object.getOwnPropertyDescriptor(Request.prototype, 'responseText')!.get!);
  const frame: Frame = {
    facts,
    isMain: window === top,
    state: {keys: [], takeAllKeys: false, zoomed: false, title: facts.title, titleFromPage: true},
    entry: {
      state(s) {
        frame.state = s;
        for (const f of listeners) f();
      }
    },
    onState: f => void listeners.push(f),
    raw: binding,
    tell: message => binding(`u${stringify(message)}`),
    callHeld(name, values) {
      if (!facts.heldUrl) throw new Error('This frame may not call');
      const request = new Request();
      open(request, 'POST', facts.heldUrl, false);
      send(request, stringify({key: facts.heldKey, name, values}));
      const answer = parse(answerOf(request) as string);
      if (answer.error !== undefined) throw new Error(answer.error);
      return answer.value;
    }
  };
  Object.defineProperty(scope, facts.entry, {value: frame.entry});
  return frame;
}
