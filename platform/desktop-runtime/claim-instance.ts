import {createHash} from 'node:crypto';
import {mkdirSync, realpathSync, rmSync, statSync, unlinkSync} from 'node:fs';
import {connect, createServer} from 'node:net';
import {basename, dirname, join} from 'node:path';

type OnSecondStart = (argv: string[], cwd: string) => void;

/** The system's limit, less a little. */
const LONGEST_SOCKET_PATH = 100;

/**
 * False when another instance holds the user-data folder; that instance has then received this one's arguments and
 * working folder. The claim ends with the process.
 */
export async function claimInstance(userData: string, onSecondStart: OnSecondStart): Promise<boolean> {
  mkdirSync(userData, {recursive: true});
  const path = socketPath(realpathSync(userData));
  for (let attempt = 0; attempt < 5; attempt++) {
    const before = ageOf(path);
    if (await listen(path, onSecondStart)) return true;
    if (await handOver(path)) return false;
    // The owner was killed and left its socket behind. Another start may have put a new one in its place meanwhile.
    if (before !== undefined && ageOf(path) === before) unlinkSync(path);
  }
  throw new Error(`The lock of ${userData} cannot be taken`);
}

function socketPath(userData: string): string {
  const hash = createHash('sha256').update(userData).digest('hex').slice(0, 16);
  if (process.platform === 'win32') return `\\\\.\\pipe\\ovelt-${hash}`;
  return join(userData, 'instance.sock');
}

/**
 * The socket of a long path stays in its folder all the same: in another one others could write. The call reads the
 * path at once, so it gets a short one from within the folder.
 */
function withShortPath<T>(path: string, use: (path: string) => T): T {
  if (process.platform === 'win32' || Buffer.byteLength(path) <= LONGEST_SOCKET_PATH) return use(path);
  const before = process.cwd();
  process.chdir(dirname(path));
  try {
    return use(basename(path));
  } finally {
    process.chdir(before);
  }
}

function ageOf(path: string): number | undefined {
  return process.platform === 'win32' ? undefined : statSync(path, {throwIfNoEntry: false})?.ctimeMs;
}

function listen(path: string, onSecondStart: OnSecondStart): Promise<boolean> {
  const server = createServer({allowHalfOpen: true}, socket => {
    const parts: Buffer[] = [];
    socket.on('data', part => parts.push(part));
    socket.on('error', () => {});
    socket.on('end', () => {
      socket.end('taken');
      try {
        const {argv, cwd} = JSON.parse(Buffer.concat(parts).toString());
        onSecondStart(argv, cwd);
      } catch (error) {
        console.error('A second start sent something unreadable:', error);
      }
    });
  });
  return new Promise((resolve, reject) => {
    server.on('error', (error: NodeJS.ErrnoException) =>
      error.code === 'EADDRINUSE' ? resolve(false) : reject(error)
    );
    // Only this user may connect.
    const mask = process.umask(0o177);
    withShortPath(path, short =>
      server.listen(short, () => {
        server.unref();
        if (process.platform !== 'win32') process.once('exit', () => rmSync(path, {force: true}));
        resolve(true);
      })
    );
    process.umask(mask);
  });
}

/** True when the holder has taken it. */
function handOver(path: string): Promise<boolean> {
  return new Promise(resolve => {
    const socket = withShortPath(path, connect);
    socket.on('data', () => resolve(true));
    socket.on('error', () => resolve(false));
    socket.on('close', () => resolve(false));
    socket.end(JSON.stringify({argv: process.argv, cwd: process.cwd()}));
  });
}
