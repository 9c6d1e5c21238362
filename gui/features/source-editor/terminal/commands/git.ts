/*
 * Runs the git commands of the terminal against the project's repository and turns each result
 * into output text and an exit code. `runGit` is the entry: it first brings the shell's own file
 * changes into the working tree, then the project's where the command compares them, then runs the
 * command and finally reloads the shell's files. Commands from the table run under the git lock,
 * while `checkout` has a function of its own. Commands report failure by throwing, which becomes
 * one line on stderr. The context object tells the caller afterwards what has happened.
 */
import {errorText} from '../../../../../common/error-text';
import {createBranch, deleteBranch} from '../../../version-control/history/branches';
import {commitIndex} from '../../../version-control/history/commits';
import {checkoutBranch, getFs, git, readCurrentBranch, REPO_DIR} from '../../../version-control/git-operations';
import {askToDeleteBranch} from '../../../version-control/history/lost-commits';
import {here, readHead} from '../../../version-control/history/repository';
import {readStatus, stageRows, type StatusRow} from '../../../version-control/history/stage';
import {gitLock} from '../../../version-control/store/git-lock';
import {deleteWorktreeFile} from '../../../version-control/tree-files';
import type {ShellFiles} from '../shell-files';

interface Answer {
  stdout?: string;
  stderr?: string;
  exitCode?: number;
}
type Subcommand = (args: readonly string[]) => Promise<Answer | string | undefined>;

const HELP = `Supported git commands:
  status, add, rm, commit, log, branch, checkout, diff --name-only,
  config, remote, rev-parse
Use Ovelt's Version Control window for clone, pull, push, and merges.
`;

const lines = (all: readonly string[]): string => all.map(line => `${line}\n`).join('');
/**
 * Everything that starts with a dash counts as an option, wherever it stands: `-d old` and `old
 * -d` both give `old`.
 */
const operands = (args: readonly string[]): string[] => args.filter(arg => !arg.startsWith('-'));

function toPath(argument: string): string {
  const path = argument.replace(/^\.\//, '');
  const segments = path.split('/');
  // An empty segment stands for an empty argument, a leading or trailing slash, or a doubled one.
  // So `./a/b.txt` becomes `a/b.txt`, while `../x`, `a//b` and `.git/config` are refused and no
  // command reaches outside the tree or into the repository's own data.
  if (segments[0] === '.git' || segments.some(segment => ['', '.', '..'].includes(segment))) {
    throw new Error(`invalid path: ${argument}`);
  }
  return path;
}

/** Two letters, what is staged and what is not, and the path. Null for a file that is as the last commit has it. */
function describe([path, head, workdir, stage]: StatusRow): string | null {
  if (head === 1 && workdir === 1 && stage === 1) return null;
  // Has to come before the letters below, which would describe a file unknown to both commit and
  // index as merely modified or unchanged.
  if (head === 0 && workdir !== 0 && stage === 0) return `?? ${path}`;
  // With head, workdir and stage at 1, 2, 1 the result is ` M path`; with 1, 2, 2 it is `M  path`;
  // with 0, 2, 2 it is `A  path`.
  const staged = stage === 2 ? (head ? 'M' : 'A') : ' ';
  const unstaged = workdir === 0 ? 'D' : workdir === 2 && stage !== 2 ? 'M' : ' ';
  return `${staged}${unstaged} ${path}`;
}

const readChanges = async (): Promise<string[]> => (await readStatus()).map(describe).filter(line => line !== null);

const subcommands: Record<string, Subcommand> = {
  help: async () => HELP,
  '--help': async () => HELP,
  init: async () => `Repository already initialized in ${REPO_DIR}\n`,
  async status() {
    const changes = await readChanges();
    const branch = (await readCurrentBranch()) ?? '(detached)';
    return lines([`On branch ${branch}`, ...(changes.length ? changes : ['nothing to commit, working tree clean'])]);
  },
  async add(args) {
    const wanted = new Set(
      operands(args)
        .filter(arg => arg !== '.')
        .map(toPath)
    );
    const isAll = args.length === 0 || args.includes('.') || args.includes('-A');
    const rows = (await readStatus()).filter(([path]) => isAll || wanted.has(path));
    await stageRows(rows);
    return `staged ${rows.length} ${rows.length === 1 ? 'file' : 'files'}\n`;
  },
  async rm(args) {
    // All paths are checked before the loop begins, so one invalid path means that nothing is
    // deleted.
    for (const filepath of operands(args).map(toPath)) {
      await deleteWorktreeFile(filepath);
      await git.remove({...here(), filepath});
    }
    return '';
  },
  async commit(args) {
    const at = args.indexOf('-m');
    // With `-m` as the last word this is undefined and leads to the usage text, as does an empty
    // message.
    const message = at < 0 ? '' : args[at + 1];
    if (!message) throw new Error('usage: git commit -m "message"');
    const oid = await getFs().promises.atomically(() => commitIndex({message}));
    return `[${oid.slice(0, 7)}] ${message}\n`;
  },
  async log(args) {
    const entries = await git.log({...here(), depth: 20});
    if (args.includes('--oneline')) {
      return lines(entries.map(({oid, commit: {message}}) => `${oid.slice(0, 7)} ${message.split('\n')[0]}`));
    }
    return lines(
      entries.map(
        ({oid, commit: {author, message}}) =>
          `commit ${oid}\nAuthor: ${author.name} <${author.email}>\n\n    ${message}`
      )
    );
  },
  async branch(args) {
    const [ref] = operands(args);
    if (args.includes('-d')) {
      // The question comes before the deletion, so if it rejects, the branch is still there.
      await askToDeleteBranch(ref);
      await deleteBranch(ref);
      return `Deleted branch ${ref}\n`;
    }
    if (ref !== undefined) {
      await createBranch({ref});
      return '';
    }
    const current = await readCurrentBranch();
    return lines((await git.listBranches(here())).map(name => `${name === current ? '*' : ' '} ${name}`));
  },
  async diff(args) {
    const changes = await readChanges();
    // Cuts off the two letters and the space that `describe` puts in front: ` M a.txt` becomes
    // `a.txt`.
    return lines(args.includes('--name-only') ? changes.map(line => line.slice(3)) : changes);
  },
  async config(args) {
    const [path, value] = operands(args);
    if (path === undefined) throw new Error('usage: git config <key> [value]');
    if (value !== undefined) {
      await git.setConfig({...here(), path, value});
      return '';
    }
    const found = await git.getConfig({...here(), path});
    // A key without a value is answered with exit code 1 and no message, as git does.
    return found ? `${found}\n` : {exitCode: 1};
  },
  async remote(args) {
    const remotes = await git.listRemotes(here());
    return lines(
      remotes.flatMap(({remote, url}) =>
        args.includes('-v') ? [`${remote}\t${url} (fetch)`, `${remote}\t${url} (push)`] : [remote]
      )
    );
  },
  async 'rev-parse'(args) {
    if (args.includes('--abbrev-ref') && args.includes('HEAD')) return `${(await readCurrentBranch()) ?? 'HEAD'}\n`;
    const ref = args[0] ?? 'HEAD';
    const oid = ref === 'HEAD' ? await readHead() : null;
    // A name is tried as a ref first and as a shortened commit id only if that fails. If neither
    // fits, the error of the second attempt is reported.
    return `${oid ?? (await git.resolveRef({...here(), ref}).catch(() => git.expandOid({...here(), oid: ref})))}\n`;
  }
};

/** These compare the working tree with commits. */
const LOOKING = new Set(['status', 'add', 'commit', 'diff', 'checkout']);

/** What the line has told git to do. */
export interface GitContext {
  /** Writes into the working tree what the project has changed. */
  prepare(): Promise<unknown>;
  usedGit: boolean;
  /** The working tree is another one than the project. */
  worktreeChanged: boolean;
}

/** A small git for the project's repository. It works on the working tree, which the line's own changes reach before. */
export async function runGit(args: readonly string[], files: ShellFiles, context: GitContext): Promise<Answer> {
  const [name = 'help', ...rest] = args;
  // Set before anything can fail, so a failed command counts as use of git too.
  context.usedGit = true;
  try {
    // The order matters: the shell's files go into the tree before the project's changes and
    // before the command looks at it. Otherwise `git add` could miss a file written earlier on the
    // same line.
    if (await files.syncShellChanges()) context.worktreeChanged = true;
    if (LOOKING.has(name)) await context.prepare();
    const answer = await (name === 'checkout' ? checkOut(rest) : run(name, rest));
    if (name === 'rm' || name === 'checkout') context.worktreeChanged = true;
    return typeof answer === 'string' ? {stdout: answer} : (answer ?? {});
  } catch (error) {
    return {stderr: `git: ${errorText(error)}\n`, exitCode: 1};
  } finally {
    // Also after a failure, since a command may have changed some files before it stopped.
    await files.load();
  }
}

async function run(name: string, args: readonly string[]): Promise<Answer | string | undefined> {
  // Only the table's own keys count. A plain lookup would also find inherited names such as
  // `toString`.
  if (!Object.hasOwn(subcommands, name)) {
    return {stderr: `git: '${name}' is not supported here\n${HELP}`, exitCode: 1};
  }
  return gitLock.run(`terminal ${name}`, () => subcommands[name](args));
}

async function checkOut([branch]: readonly string[]): Promise<string> {
  if (!branch) throw new Error('usage: git checkout <branch>');
  await checkoutBranch(branch);
  return `Switched to ${branch}\n`;
}
