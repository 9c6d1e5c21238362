/*
 * Runs one terminal line and answers with its output, its exit code, the next folder and whether
 * the working tree has changed. The words `help` and `whoami` alone need no shell. Any other line
 * gets fresh files and a fresh Bash, so variables and functions that it sets are gone in the next
 * one. The files are synced once the shell has finished.
 */
import {Bash, defineCommand, type ExecResult} from 'just-bash/browser';
import {getDisplayName} from '../../accounts/identity';
import {REPO_DIR} from '../../version-control/git-operations';
import {runGit, type GitContext} from './commands/git';
import {describeProject} from './commands/info';
import {listFiles} from './commands/ls';
import {decodeCommand, withTextReaders} from './commands/read';
import {ShellFiles} from './shell-files';

export interface LineResult {
  stdout: string;
  stderr: string;
  exitCode: number;
  worktreeChanged: boolean;
  /** Where the next line begins. */
  cwd: string;
}

const help: ReadonlyArray<[category: string, commands: string]> = [
  ['files', 'cat cp file find head ln ls md mkdir mv rm rmdir stat tail touch tree wc'],
  ['text', 'awk column comm cut diff expand fold grep join nl od paste rev rg sed sort'],
  ['', 'split strings tac tee tr uniq xargs'],
  ['data', 'base64 gzip jq md5sum'],
  ['shell', 'alias bash clear date du echo env expr history hostname printf pwd readlink'],
  ['', 'seq sleep timeout which whoami'],
  ['project', 'git (see: git help), info, whoami']
];
const HELP = `Ovelt Plinken shell

${help.map(([category, commands]) => `  ${category.padEnd(11)}${commands}\n`).join('')}
Not available in the browser: curl, python3, sqlite3, tar and other host-only tools.
`;

/**
 * Fields of `answer` win over the defaults, so a command names only what differs from a silent
 * success.
 */
const result = (answer: Partial<ExecResult>): ExecResult => ({stdout: '', stderr: '', exitCode: 0, ...answer});

/**
 * Runs a line in a shell of its own. What that changes below the repository's folder is in the working tree then. `prepare`
 * brings the project's changes there, which git has to see.
 */
export async function runTerminalLine(
  line: string,
  cwd = REPO_DIR,
  prepare = async (): Promise<unknown> => undefined
): Promise<LineResult> {
  const word = line.trim();
  // Just the bare word is caught here: `help | wc` goes on to the shell.
  const simple = word === 'help' ? HELP : word === 'whoami' ? `${getDisplayName()}\n` : null;
  if (simple !== null) return {...result({stdout: simple}), worktreeChanged: false, cwd};
  const files = await ShellFiles.open();
  // All git commands of the line share this object, and its `worktreeChanged` is read after the
  // sync.
  const context: GitContext = {prepare, usedGit: false, worktreeChanged: false};
  // The folder in which the last line ended may be gone by now; the shell then begins in the
  // repository's folder.
  const shell = new Bash({
    fs: files,
    cwd: (await files.exists(cwd)) ? cwd : REPO_DIR,
    customCommands: [
      defineCommand('git', async args => result(await runGit(args, files, context))),
      defineCommand('info', async () => result({stdout: await describeProject()})),
      defineCommand('ls', (args, {cwd: folder, fs}) => listFiles(args, folder, fs)),
      decodeCommand,
      defineCommand('md', (args, {cwd: folder, exec}) => exec!('mkdir', {cwd: folder, args}))
    ]
  });
  // `withTextReaders` registers its plugin on this very shell, which has to happen before `exec`
  // parses the line.
  const {stdout, stderr, exitCode, env} = await shell.exec(withTextReaders(shell, line));
  // Has to follow `exec`, as writes that are not synced yet are only in memory. If `exec` throws,
  // this is not reached and the error goes to the caller.
  const hasChanged = await files.syncShellChanges();
  return {
    stdout,
    stderr,
    exitCode,
    worktreeChanged: hasChanged || context.worktreeChanged,
    cwd: env.PWD || cwd
  };
}
