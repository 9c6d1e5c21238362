/*
 * Builds a coloured summary of user, browser, repository and files, and sets it beside a text
 * picture. `readFacts` collects the values, `describeProject` lays them out as rows, and `paint`
 * and `colorAt` add the colours as terminal escape codes. Column widths are worked out from the
 * bare labels, because escape codes take up length in a string but no room on the screen.
 */
import {mayBeTargetFolder} from '../../../../../text-language/source-tree';
import {getDisplayName} from '../../../accounts/identity';
import {getFs, git, listWorktreeFiles, readCurrentBranch, REPO_DIR} from '../../../version-control/git-operations';
import {here, readHead} from '../../../version-control/history/repository';
import {parentOf} from '../../files';
import logo from './logo.txt?raw';
import {humanSize} from './sizes';

const BOLD = '\u001B[1m';
const RESET = '\u001B[0m';
/**
 * Stands in for the picture in rows below its end, so that the facts stay in their column.
 */
const GAP = ' '.repeat(30);

const stops = [
  [60, 118, 153],
  [77, 143, 178],
  [93, 168, 204],
  [105, 180, 200],
  [117, 193, 196],
  [112, 198, 199]
] as const;

function colorAt(position: number): string {
  // Six stops have five gaps between them. Position 0.25 gives 1.25, a quarter of the way from the
  // second stop to the third: 81, 149, 185.
  const at = Math.min(1, Math.max(0, position)) * 5;
  // Capped at 4 because position 1 gives 5, and there is no stop after the last to mix with. The
  // share is then 1, which is exactly the last stop.
  const stop = Math.min(4, Math.floor(at));
  const mixed = stops[stop].map((from, i) => Math.round(from + (stops[stop + 1][i] - from) * (at - stop)));
  return `\u001B[38;2;${mixed.join(';')}m`;
}

/** From the upper left corner of a block of lines to the lower right one. */
function paint(text: string, row = 0, rows = 1): string {
  const characters = [...text];
  // `Math.max` keeps a single row from dividing zero by zero; its colours then depend on the
  // column alone.
  const down = row / Math.max(1, rows - 1);
  const painted = characters.map((character, i) => {
    const across = i / Math.max(1, characters.length - 1);
    return colorAt((across + down) / 2) + character;
  });
  return painted.join('') + RESET;
}

/**
 * The first match wins, so narrower patterns stand before wider ones: Windows NT 10 before
 * Windows, and Android before Linux, which Android browsers name as well.
 */
const systems: ReadonlyArray<[RegExp, string]> = [
  [/Windows NT 10/, 'Windows 10/11'],
  [/Windows/, 'Windows'],
  [/Mac OS X/, 'macOS'],
  [/CrOS/, 'ChromeOS'],
  [/Android/, 'Android'],
  [/iPhone|iPad/, 'iOS'],
  [/Linux/, 'Linux']
];
/**
 * Edge and Opera also carry `Chrome/` in their user agent, so they have to be tried before Chrome.
 */
const browsers: ReadonlyArray<[RegExp, string]> = [
  [/Edg\/(\d+)/, 'Edge'],
  [/OPR\/(\d+)/, 'Opera'],
  [/Firefox\/(\d+)/, 'Firefox'],
  [/Chrome\/(\d+)/, 'Chrome'],
  [/Version\/(\d+).*Safari/, 'Safari']
];

function describeBrowser(userAgent: string): string {
  for (const [form, name] of browsers) {
    const version = form.exec(userAgent)?.[1];
    if (version) return `${name} ${version}`;
  }
  return 'unknown';
}

function describeUptime(): string {
  // Counts from the loading of the page, not from the start of the computer. 7384 seconds read
  // `2hrs, 3mins, 4secs`.
  const seconds = Math.floor(performance.now() / 1000);
  return `${Math.floor(seconds / 3600)}hrs, ${Math.floor(seconds / 60) % 60}mins, ${seconds % 60}secs`;
}

async function readFacts(): Promise<Array<[label: string, value: string | number]>> {
  const files = await listWorktreeFiles();
  const sizes = await Promise.all(files.map(async path => (await getFs().promises.stat(`${REPO_DIR}/${path}`)).size));
  const head = await readHead();
  // The count stops at 1000 commits. A repository without commits, or a log that cannot be read,
  // shows 0 and does not spoil the other facts.
  const commits = head ? await git.log({...here(), depth: 1000}).catch(() => []) : [];
  const inside = files.filter(path => path.includes('/'));
  const count = (form: RegExp): number => files.filter(path => form.test(path)).length;
  const {userAgent} = navigator;
  return [
    ['User', `${getDisplayName()}@ovelt`],
    ['Host', location.host || 'unknown'],
    ['Uptime', describeUptime()],
    ['Shell', 'just-bash (browser)'],
    ['OS', systems.find(([form]) => form.test(userAgent))?.[1] ?? 'unknown'],
    ['Browser', describeBrowser(userAgent)],
    ['Screen', `${screen.width}x${screen.height}@${devicePixelRatio}x`],
    ['Branch', (await readCurrentBranch()) ?? (head ? '(detached)' : '(none)')],
    ['HEAD', head?.slice(0, 7) ?? '(none)'],
    ['Commits', commits.length],
    ['Targets', new Set(inside.map(path => path.split('/')[0]).filter(mayBeTargetFolder)).size],
    ['Folders', new Set(inside.map(parentOf)).size],
    ['Files', files.length],
    ['Plinken', count(/\.plinken$/i)],
    ['Assets', count(/\.(svg|png|jpe?g|gif|wav|mp3)$/i)],
    ['Worktree', humanSize(sizes.reduce((sum, size) => sum + size, 0))]
  ];
}

/** The user, the page and the project beside the application's mark. */
export async function describeProject(): Promise<string> {
  const facts = await readFacts();
  const width = Math.max(...facts.map(([label]) => label.length));
  const rows = facts.map(
    ([label, value]) => `${colorAt(0.25)}${label.padEnd(width)}${RESET}  ${colorAt(0.75)}|${RESET}  ${value}`
  );
  const name = getDisplayName();
  const text = [BOLD + paint(`${name}@ovelt`), paint('-'.repeat(name.length + 9)), ...rows];
  const picture = logo.trimEnd().split('\n');
  const height = Math.max(picture.length, text.length);
  // Centres the text when the picture is taller: 24 lines of picture and 18 of text leave 3 rows
  // above. Rows outside the text read undefined from the array and stay empty on the right.
  const above = Math.floor((height - text.length) / 2);
  const lines = Array.from({length: height}, (_, i) => {
    const left = picture[i] === undefined ? GAP : paint(picture[i], i, picture.length);
    return `${left}   ${text[i - above] ?? ''}`.trimEnd();
  });
  return `${lines.join('\n')}\n`;
}
