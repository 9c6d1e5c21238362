/*
 * Lists files and folders for the terminal in the style of Windows' `dir`. `listFiles` reads the
 * options first, then handles the operands one after another: a file gives one line, a folder its
 * sorted entries and totals. Output and errors gather in separate lists, so an operand that fails
 * does not stop the others. Reading, sorting and formatting are separate helpers, joined by the
 * `Entry` type and the set of option letters.
 */
import type {ExecResult, IFileSystem} from 'just-bash/browser';
import {errorText} from '../../../../../common/error-text';
import {humanSize} from './sizes';

const options: ReadonlyArray<[names: string, description: string]> = [
  ['-a', 'do not ignore entries starting with .'],
  ['-A', 'like -a, but do not list . and ..'],
  ['-d', 'list directories themselves, not their contents'],
  ['-f', 'do not sort'],
  ['-F', 'append indicator (/, @) to entries'],
  ['-h', 'human-readable sizes'],
  ['-l, -1', 'long / single-column listing (default)'],
  ['-r', 'reverse order while sorting'],
  ['-S', 'sort by file size, largest first'],
  ['-t', 'sort by modification time, newest first']
];
const HELP = `ls: list directory contents (Windows dir style)

Usage: ls [OPTION]... [FILE]...
${options.map(([names, description]) => `  ${names.padEnd(14)}${description}\n`).join('')}`;
/**
 * Letters that are accepted. `l` and `1` change nothing, since the listing always has one entry
 * per line.
 */
const LETTERS = 'aAdfFhl1rSt';

interface Entry {
  name: string;
  isDirectory: boolean;
  isLink: boolean;
  size: number;
  mtime: Date;
}
type Files = Pick<IFileSystem, 'lstat' | 'readdir' | 'resolvePath' | 'stat'>;

/** Lists files in the way that Windows does. */
export async function listFiles(args: readonly string[], cwd: string, fs: Files): Promise<ExecResult> {
  const flags = new Set<string>();
  const operands: string[] = [];
  let areOptionsOver = false;
  for (const arg of args) {
    // After `--` even a name with a leading dash is an operand, and a lone `-` always is one.
    if (areOptionsOver || !arg.startsWith('-') || arg === '-') operands.push(arg);
    else if (arg === '--') areOptionsOver = true;
    else if (arg === '--help') return {stdout: HELP, stderr: '', exitCode: 0};
    else {
      // Letters can be joined, as in `-lS`. One unknown letter ends the command with code 2 before
      // anything is listed: `-lx` reports `x`.
      const unknown = [...arg.slice(1)].find(letter => !LETTERS.includes(letter));
      if (unknown) return {stdout: '', stderr: `ls: invalid option -- '${unknown}'\n`, exitCode: 2};
      for (const letter of arg.slice(1)) flags.add(letter);
    }
  }
  if (!operands.length) operands.push('.');

  const out: string[] = [];
  const errors: string[] = [];
  const describe = (entry: Entry): string => line(entry, flags);
  for (const operand of operands) {
    const path = fs.resolvePath(cwd, operand);
    // Only with several operands does each result need its path above it. A single folder gets the
    // `Directory of` line instead.
    const heading = operands.length > 1 ? ['', `${path}:`, ''] : [];
    try {
      const found = await readEntry(fs, path, operand);
      // With `-d` a folder is described like a file, by its own line, and its contents are not
      // read.
      if (!found.isDirectory || flags.has('d')) {
        out.push(...heading, describe(found));
        continue;
      }
    } catch (error) {
      errors.push(`ls: cannot access '${operand}': ${errorText(error)}`);
      continue;
    }
    try {
      const entries = sort(await readFolder(fs, path, flags.has('a') || flags.has('A')), flags);
      const files = entries.filter(entry => !entry.isDirectory);
      // Folders are left out of the total, and their number is what remains of the entries.
      const total = files.reduce((sum, {size}) => sum + size, 0);
      out.push(
        ...(heading.length ? heading : [`Directory of ${path}`, '']),
        ...entries.map(describe),
        '',
        `     ${files.length} File(s)      ${flags.has('h') ? humanSize(total) : `${grouped(total)} bytes`}`,
        `     ${entries.length - files.length} Dir(s)`
      );
    } catch (error) {
      errors.push(`ls: cannot open directory '${operand}': ${errorText(error)}`);
    }
  }
  const text = (all: string[]): string => all.map(each => `${each}\n`).join('');
  // What could be listed is still printed when the exit code is 2.
  return {stdout: text(out), stderr: text(errors), exitCode: errors.length ? 2 : 0};
}

async function readEntry(fs: Files, path: string, name: string): Promise<Entry> {
  const {isSymbolicLink: isLink} = await fs.lstat(path);
  // `lstat` looks at the link itself and `stat` at what it points to, so a link to a folder counts
  // as both. A link whose target is gone makes `stat` fail.
  const {isDirectory, size, mtime} = await fs.stat(path);
  return {name, isDirectory, isLink, size, mtime};
}

async function readFolder(fs: Files, path: string, areAllShown: boolean): Promise<Entry[]> {
  const names = (await fs.readdir(path)).filter(name => areAllShown || !name.startsWith('.'));
  // Shown for an entry that cannot be read, such as a broken link, so that one of them does not
  // make the whole folder fail. With the time 0 it comes last under `-t`.
  const unreadable = {isDirectory: false, isLink: true, size: 0, mtime: new Date(0)};
  return Promise.all(
    names.map(name => readEntry(fs, fs.resolvePath(path, name), name).catch(() => ({...unreadable, name})))
  );
}

function sort(entries: Entry[], flags: ReadonlySet<string>): Entry[] {
  // `-f` wins over the other sorting options, `-r` included.
  if (flags.has('f')) return entries;
  const sorted = entries.toSorted((a, b) => {
    // `-S` wins over `-t`. Equal sizes or times, and listings without either option, fall back to
    // the name, which `-r` reverses too.
    const difference = flags.has('S') ? b.size - a.size : flags.has('t') ? Number(b.mtime) - Number(a.mtime) : 0;
    return difference || a.name.localeCompare(b.name);
  });
  return flags.has('r') ? sorted.reverse() : sorted;
}

const grouped = (size: number): string => size.toLocaleString('en-US');
const two = (value: number): string => String(value).padStart(2, '0');

function line({name, isDirectory, isLink, size, mtime}: Entry, flags: ReadonlySet<string>): string {
  // Months count from 0 in `Date`, hence the 1. Date and time are in the browser's time zone.
  const date = [mtime.getFullYear(), two(mtime.getMonth() + 1), two(mtime.getDate())].join('/');
  const time = `${two(mtime.getHours())}:${two(mtime.getMinutes())}`;
  const shownSize = flags.has('h') ? humanSize(size) : grouped(size);
  // Both forms fill 13 places, so the names line up: `<DIR>` stands at the left, and a size such
  // as `1,234` at the right after 8 spaces.
  const field = isDirectory ? '<DIR>'.padEnd(13) : shownSize.padStart(13);
  // The link is asked about first, so a link to a folder gets `@` and not `/`.
  const indicator = flags.has('F') ? (isLink ? '@' : isDirectory ? '/' : '') : '';
  return `${date}  ${time}  ${field}  ${name}${indicator}`;
}
