/*
 * Serves real Git repositories over HTTP on localhost. Each request first meets the rules of the
 * current `mode`; what passes goes to a `git http-backend` process, whose CGI output is turned
 * back into an HTTP response. The object that is returned is also the state the request handler
 * reads, so a new `mode` counts from the next request on. The repositories lie in a temporary
 * folder, which `close` deletes.
 */
import {execFileSync, spawn} from 'node:child_process';
import {mkdtempSync, rmSync} from 'node:fs';
import {createServer, type IncomingMessage, type ServerResponse} from 'node:http';
import type {AddressInfo} from 'node:net';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {text} from 'node:stream/consumers';

export interface GitServer {
  /** Of the repository with this name, which is made, empty, if it is not there. */
  url(name: string): string;
  /** What git itself says about a repository. */
  git(name: string, ...args: string[]): string;
  /**
   * "token": who asks has to give it. "cut": the connection ends while the server receives; "cut answer": while it sends.
   * "silent": it receives, and never answers.
   */
  mode: 'open' | 'token' | 'cut' | 'cut answer' | 'silent';
  readonly token: string;
  /** Ends all connections. */
  hangUp(): void;
  close(): void;
}

/** A Git server on this computer. */
export async function startGitServer(): Promise<GitServer> {
  const folder = mkdtempSync(join(tmpdir(), 'ovelt-git-'));
  const made = new Set<string>();
  const server = createServer((request, response) => {
    // Basic credentials are the base64 form of `name:password`. The token is expected as the
    // password, and the name is not looked at.
    const login = Buffer.from(request.headers.authorization?.split(' ')[1] ?? '', 'base64').toString();
    // Waits for the first piece of the body, so that the client is in the midst of sending when
    // the connection breaks. A GET is still answered.
    if (state.mode === 'cut' && request.method === 'POST') return void request.once('data', () => request.destroy());
    if (state.mode === 'silent' && request.method === 'POST') return void request.resume();
    if (state.mode === 'token' && login.split(':')[1] !== state.token) {
      response.writeHead(401, {'www-authenticate': 'Basic realm="git"'}).end();
      return;
    }
    void answer(folder, request, response, state.mode === 'cut answer');
  });
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await new Promise<void>(resolve => server.listen(0, 'localhost', resolve));
  const {port} = server.address() as AddressInfo;
  const state: GitServer = {
    mode: 'open',
    token: 'secret-token',
    url(name) {
      if (!made.has(name)) {
        execFileSync('git', ['init', '--bare', '-q', '-b', 'main', join(folder, name)]);
        // Without a logged-in user, `http-backend` refuses pushes unless this is set.
        execFileSync('git', ['-C', join(folder, name), 'config', 'http.receivepack', 'true']);
        made.add(name);
      }
      return `http://localhost:${port}/${name}`;
    },
    git: (name, ...args) => execFileSync('git', ['-C', join(folder, name), ...args], {encoding: 'utf8'}).trim(),
    hangUp: () => server.closeAllConnections(),
    close() {
      server.close();
      rmSync(folder, {recursive: true, force: true});
    }
  };
  return state;
}

async function answer(
  folder: string,
  request: IncomingMessage,
  response: ServerResponse,
  isCut: boolean
): Promise<void> {
  const {pathname, search} = new URL(request.url!, 'http://localhost');
  const backend = spawn('git', ['http-backend'], {
    env: {
      ...process.env,
      GIT_PROJECT_ROOT: folder,
      GIT_HTTP_EXPORT_ALL: '1',
      PATH_INFO: pathname,
      QUERY_STRING: search.slice(1),
      REQUEST_METHOD: request.method,
      CONTENT_TYPE: request.headers['content-type'],
      HTTP_GIT_PROTOCOL: String(request.headers['git-protocol'] ?? '')
    }
  });
  request.pipe(backend.stdin);
  // The backend may end before it has read the whole body. Without a listener that write error
  // would bring down the process.
  backend.stdin.on('error', () => {});
  const chunks: Buffer[] = [];
  for await (const chunk of backend.stdout) chunks.push(chunk);
  void text(backend.stderr);
  const whole = Buffer.concat(chunks);
  const end = whole.indexOf('\r\n\r\n');
  const headers = whole
    .subarray(0, end)
    .toString()
    .split('\r\n')
    .map(line => line.split(': ') as [string, string]);
  // CGI gives the status as a header: `Status: 404 Not Found` becomes 404, and no such header
  // means 200.
  const status = Number(headers.find(([name]) => name === 'Status')?.[1].slice(0, 3) ?? 200);
  response.writeHead(status, Object.fromEntries(headers.filter(([name]) => name !== 'Status')));
  const body = whole.subarray(end + 4);
  // Destroying in the callback of `write` lets the first half go out before the connection ends.
  if (isCut && request.method === 'POST') response.write(body.subarray(0, body.length / 2), () => response.destroy());
  else response.end(body);
}
