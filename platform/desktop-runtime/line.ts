import type {Later} from './api';
import type {Port} from './bridge-link';

/** One end of the line between a page and the main process; the same at both ends. */
export interface Line {
  call(name: string, values: unknown[]): Promise<any>;
  /** Nobody learns whether it was heard. */
  tell(name: string, values: unknown[]): void;
  openPort(name: string, values: unknown[]): Port;
  /** An error in place of bytes that were lost: whoever sent them hears of it. */
  receive(text: string, bytes: Uint8Array[] | Error): void;
  /** The other end has gone: whatever waits for it fails. */
  end(): void;
}

export interface Answers {
  calls: Map<string, (...values: any[]) => Later<unknown>>;
  ports: Map<string, (port: Port, ...values: any[]) => void>;
}

type Call = {do: 'call'; id?: number; name: string; values: unknown[]};
type Send = {do: 'send'; id?: number; port: string; value: unknown};
type Message =
  | Call
  | Send
  | {do: 'port'; port: string; name: string; values: unknown[]}
  | {do: 'close'; port: string}
  | {do: 'value'; id: number; value?: unknown}
  | {do: 'error'; id: number; error: string};

/**
 * Values are JSON text with their byte arrays beside it. `transmit` must keep the order, and may take the memory of bytes
 * that are given away. What `isBytes` knows goes as a byte array does.
 * The page gets this function as text, so it uses nothing from outside itself.
 */
export function createLine<Other = never>(
  side: 'page' | 'main',
  answers: Answers,
  transmit: (text: string, bytes: Array<Uint8Array | Other>, areGiven: boolean) => void,
  isBytes?: (value: object) => value is Other & object
): Line {
  const waiting = new Map<number, {resolve(value: unknown): void; reject(error: Error): void}>();
  const ports = new Map<string, {take(value: unknown): void; close(): void}>();
  // Marks the place of a byte array in the text; strings that happen to begin with it get it twice.
  const mark = '\u0001';
  let count = 0;
  let ended = false;

  function send(message: Message, areGiven = false): void {
    if (ended) return;
    const bytes: Array<Uint8Array | Other> = [];
    // Not a replacer of `stringify`: that would see Node's buffers only as lists of numbers.
    const pack = (value: unknown): unknown => {
      if (typeof value === 'string') return value[0] === mark ? mark + value : value;
      if (typeof value !== 'object' || value === null || ('toJSON' in value && !ArrayBuffer.isView(value)))
        return value;
      if (isBytes?.(value)) return `${mark}${bytes.push(value) - 1}`;
      if (ArrayBuffer.isView(value) || value instanceof ArrayBuffer) {
        const view = ArrayBuffer.isView(value);
        bytes.push(view ? new Uint8Array(value.buffer, value.byteOffset, value.byteLength) : new Uint8Array(value));
        return `${mark}${bytes.length - 1}`;
      }
      if (Array.isArray(value)) return value.map(pack);
      return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, pack(member)]));
    };
    const text = JSON.stringify(pack(message));
    transmit(text, bytes, areGiven);
  }

  function request(message: Call | Send, areGiven?: boolean): Promise<any> {
    if (ended) return Promise.reject(new Error('The other side has gone'));
    const id = ++count;
    return new Promise((resolve, reject) => {
      waiting.set(id, {resolve, reject});
      send({...message, id}, areGiven);
    });
  }

  function makePort(id: string): Port {
    const early: unknown[] = [];
    const enders: Array<() => void> = [];
    let taker: ((value: any) => void) | undefined;
    let open = true;
    const close = (): void => {
      open = false;
      ports.delete(id);
    };
    ports.set(id, {
      take: value => (taker ? taker(value) : void early.push(value)),
      close() {
        close();
        for (const f of enders) f();
      }
    });
    return {
      async send(value, isGiven) {
        if (!open) throw new Error('The port has ended');
        await request({do: 'send', port: id, value}, isGiven);
      },
      onMessage(f) {
        taker = f;
        for (const value of early.splice(0)) f(value);
      },
      onEnd: f => void enders.push(f),
      end() {
        if (open) send({do: 'close', port: id});
        close();
      }
    };
  }

  async function reply(id: number | undefined, work: () => Later<unknown>): Promise<void> {
    try {
      const value = await work();
      if (id !== undefined) send({do: 'value', id, value});
    } catch (error) {
      if (id === undefined) console.error(error);
      else send({do: 'error', id, error: error instanceof Error ? error.message : String(error)});
    }
  }

  function take(message: Message, failure?: Error): void {
    if (failure && (message.do === 'call' || message.do === 'send')) {
      void reply(message.id, () => {
        throw failure;
      });
      return;
    }
    switch (message.do) {
      case 'call':
        void reply(message.id, () => {
          const f = answers.calls.get(message.name);
          if (!f) throw new Error(`Nothing answers "${message.name}"`);
          return f(...message.values);
        });
        return;
      case 'port': {
        const port = makePort(message.port);
        const f = answers.ports.get(message.name);
        if (f) f(port, ...message.values);
        else port.end();
        return;
      }
      case 'send':
        void reply(message.id, () => {
          const port = ports.get(message.port);
          if (!port) throw new Error('The port has ended');
          port.take(message.value);
        });
        return;
      case 'close':
        ports.get(message.port)?.close();
        return;
      default: {
        const waiter = waiting.get(message.id);
        waiting.delete(message.id);
        if (message.do === 'error') waiter?.reject(new Error(message.error));
        else if (failure) waiter?.reject(failure);
        else waiter?.resolve(message.value);
      }
    }
  }

  return {
    call: (name, values) => request({do: 'call', name, values}),
    tell: (name, values) => send({do: 'call', name, values}),
    openPort(name, values) {
      const port = `${side}${++count}`;
      const made = makePort(port);
      send({do: 'port', port, name, values});
      return made;
    },
    receive(text, bytes) {
      if (ended) return;
      if (bytes instanceof Error) return take(JSON.parse(text), bytes);
      const marked = text.includes('\\u0001');
      take(
        JSON.parse(
          text,
          marked
            ? (_, value) =>
                typeof value !== 'string' || value[0] !== mark
                  ? value
                  : value[1] === mark
                    ? value.slice(1)
                    : bytes[+value.slice(1)]
            : undefined
        )
      );
    },
    end() {
      ended = true;
      for (const {reject} of waiting.values()) reject(new Error('The other side has gone'));
      waiting.clear();
      for (const port of ports.values()) port.close();
    }
  };
}
