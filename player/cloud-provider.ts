import {guiLog} from '../ui/desktop/gui-log';

type Method = 'handshake' | 'set' | 'create' | 'rename' | 'delete';
interface Line {
  method: Method;
  name?: string;
  text: string;
}

/** At most one line per window leaves for the server. */
const WINDOW = 50;
const LONGEST_BACK_OFF = 5;

/** Close codes after which trying again makes no sense. */
const finalCodes: Record<number, string> = {
  4002: 'Cloud username is invalid. Not reconnecting.',
  4003: 'The server is full. Not reconnecting.',
  4004: 'Cloud variables are disabled for this project. Not reconnecting.'
};

/** Gets the values that others set. The virtual machine is one. */
interface Receiver {
  postIOData(device: 'cloud', data: {varUpdate?: {name: string; value: unknown}}): void;
}

/** Connects one open project to a server of cloud variables. Of several addresses, each attempt tries the next. */
export class CloudProvider {
  vm: Receiver | null;
  cloudHost = '';
  readonly #hosts: readonly string[];
  username: string | null;
  projectId: string | number | null;
  connection: WebSocket | null = null;
  connectionAttempts = 0;
  /** Made while there was no connection; values set meanwhile are not kept. */
  queuedData: Line[] = [];
  /** Wait for their turn on the open connection. */
  #outgoing: Line[] = [];
  #sending: ReturnType<typeof setInterval> | undefined;
  #reconnecting: ReturnType<typeof setTimeout> | undefined;

  constructor(cloudHost: string | readonly string[], vm: Receiver, username: string, projectId: string | number) {
    this.#hosts = [cloudHost].flat();
    this.vm = vm;
    this.username = anonymous(username);
    this.projectId = projectId;
    this.openConnection();
  }

  /** The server has refused the user's name. */
  onInvalidUsername(): void {}

  openConnection(): void {
    this.cloudHost = this.#hosts[this.connectionAttempts % this.#hosts.length];
    this.connectionAttempts++;
    if (!/wss?:\/\//.test(this.cloudHost)) {
      this.cloudHost = `${location.protocol === 'http:' ? 'ws:' : 'wss:'}//${this.cloudHost}`;
    }
    try {
      this.connection = new WebSocket(this.cloudHost);
    } catch (error) {
      guiLog.warn('Websocket support is not available in this browser', error);
      this.connection = null;
      return;
    }
    this.connection.onopen = () => this.#open();
    this.connection.onmessage = event => this.#receive(event.data);
    this.connection.onerror = event => guiLog.error(`Websocket connection error: ${JSON.stringify(event)}`);
    this.connection.onclose = event => this.#close(event);
  }

  createVariable(name: string, value: unknown): void {
    this.writeToServer('create', name, value);
  }

  updateVariable(name: string, value: unknown): void {
    this.writeToServer('set', name, value);
  }

  renameVariable(oldName: string, newName: string): void {
    this.writeToServer('rename', oldName, undefined, newName);
  }

  deleteVariable(name: string): void {
    this.writeToServer('delete', name);
  }

  writeToServer(method: Method, name?: string, value?: unknown, newName?: string): void {
    const text = JSON.stringify({
      method,
      user: this.username,
      project_id: this.projectId,
      ...(name && {name}),
      ...(newName && {new_name: newName}),
      ...(value != null && {value})
    });
    const line = {method, name, text};
    if (this.connection?.readyState === WebSocket.OPEN) this.#send(line);
    else if (method !== 'set' && method !== 'handshake') this.queuedData.push(line);
  }

  /** For good. */
  requestCloseConnection(): void {
    if (this.connection && this.connection.readyState < WebSocket.CLOSING) {
      guiLog.info('Request close cloud connection without reconnecting');
      this.connection.onclose = null;
      this.connection.onerror = null;
      this.connection.close();
    }
    this.clear();
  }

  clear(): void {
    clearTimeout(this.#reconnecting);
    this.#stopSending();
    this.connection = null;
    this.vm = null;
    this.username = null;
    this.projectId = null;
    this.connectionAttempts = 0;
  }

  #open(): void {
    this.connectionAttempts = 1;
    this.writeToServer('handshake');
    guiLog.info('Successfully connected to clouddata server.');
    for (const line of this.queuedData.splice(0)) this.#send(line);
  }

  /** Every line has its turn; only a newer value of the same variable takes the place of one that still waits. */
  #send(line: Line): void {
    const waiting = line.method === 'set' ? this.#outgoing.findLastIndex(other => other.name === line.name) : -1;
    if (waiting >= 0 && this.#outgoing[waiting].method === 'set') this.#outgoing[waiting] = line;
    else this.#outgoing.push(line);
    if (this.#sending !== undefined) return;
    this.#sendNext();
    this.#sending = setInterval(() => {
      if (this.#outgoing.length > 0) this.#sendNext();
      else this.#stopSending();
    }, WINDOW);
  }

  #sendNext(): void {
    this.connection?.send(`${this.#outgoing.shift()!.text}\n`);
  }

  #stopSending(): void {
    clearInterval(this.#sending);
    this.#sending = undefined;
    this.#outgoing = [];
  }

  #receive(data: string): void {
    for (const line of data.split('\n').filter(Boolean)) {
      const {method, name, value} = JSON.parse(line);
      this.vm?.postIOData('cloud', method === 'set' ? {varUpdate: {name, value}} : {});
    }
  }

  #close({code}: CloseEvent): void {
    this.#stopSending();
    if (finalCodes[code]) {
      guiLog.info(finalCodes[code]);
      if (code === 4002) this.onInvalidUsername();
      return;
    }
    guiLog.info('Closed connection to websocket');
    const delay = Math.random() * 1000 * (2 ** Math.min(this.connectionAttempts, LONGEST_BACK_OFF) - 1);
    guiLog.info(`Reconnecting in ${(delay / 1000).toFixed(1)}s, attempt ${this.connectionAttempts}`);
    this.#reconnecting = setTimeout(() => this.openConnection(), delay);
  }
}

/** Names that were made up for the user say nothing; the at sign only marks an account. */
const anonymous = (name: string): string => (/^player\d{2,7}$/i.test(name) ? 'player' : name.replace(/^@/, ''));
