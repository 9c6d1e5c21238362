import {spawn} from 'node:child_process';

/** Never through a shell: addresses and texts may hold anything. Resolves when the program has started. */
function start(program: string, values: string[], environment?: Record<string, string>): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, values, {stdio: 'ignore', detached: true, env: {...process.env, ...environment}});
    child.on('error', reject);
    child.on('spawn', () => {
      child.unref();
      resolve();
    });
  });
}

/** Only Linux runs without one: Windows and macOS always have something to show windows on. */
export const hasDisplay = (): boolean =>
  process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);

/** The system's own program for an address or a folder. */
function openWithSystem(target: string): Promise<void> {
  if (process.platform === 'darwin') return start('open', [target]);
  if (process.platform === 'win32') return start('rundll32', ['url.dll,FileProtocolHandler', target]);
  return start('xdg-open', [target]);
}

export const openOutside = (url: string): Promise<void> => openWithSystem(new URL(url).href);
export const revealFolder = openWithSystem;

/** For the one case in which no window of ours can say it: there is no browser. Also on the error stream. */
export async function showPlainMessage(title: string, text: string): Promise<void> {
  console.error(text);
  const inEnvironment = {OVELT_TITLE: title, OVELT_TEXT: text};
  const helpers: Record<string, Array<[string, string[]]>> = {
    darwin: [
      ['osascript', ['-e', 'display alert (system attribute "OVELT_TITLE") message (system attribute "OVELT_TEXT")']]
    ],
    win32: [
      [
        'powershell',
        [
          '-NoProfile',
          '-Command',
          'Add-Type -AssemblyName PresentationFramework; [Windows.MessageBox]::Show($env:OVELT_TEXT, $env:OVELT_TITLE)'
        ]
      ]
    ],
    linux: [
      ['zenity', ['--error', '--no-markup', `--title=${title}`, `--text=${text}`]],
      ['kdialog', ['--title', title, '--error', text]],
      ['xmessage', ['-center', `${title}\n\n${text}`]]
    ]
  };
  for (const [program, values] of helpers[process.platform] ?? []) {
    if (
      await start(program, values, inEnvironment).then(
        () => true,
        () => false
      )
    )
      return;
  }
}
