/*
 * Takes the program from its launch to its first window. It checks the data folder, makes sure
 * that no other instance uses it, starts the runtime, migrates old data and only then opens files.
 * A second launch arrives through a callback that waits for the migration as well. Failures before
 * the runtime is up go to a plain system message and end the process; afterwards errors can be
 * shown by the program itself.
 */
import {access, constants, mkdir} from 'node:fs/promises';
import {join} from 'node:path';
import {claimInstance, hasDisplay, showPlainMessage, startRuntime} from '../platform/desktop-runtime';
import {parseCommandLine} from './command-line';
import {desktop, useDesktop} from './desktop';
import {quit, startAfterwards, watchForTheEnd} from './ending';
import {bootMark, logError, recordEnvironment} from './files/diagnostics-log';
import {migrate} from './files/migrate';
import {getLocale} from './l10n/translate';
import {handleHelperGone} from './native-ui/crash-dialogs';
import {tellUser} from './native-ui/prompts';
import {getPlatform} from './platform-facts';
import {APP_NAME, build} from './product';
import {dataPreviewService} from './schemes/data-previews';
import {prewarmEditorAssets} from './schemes/file-cache';
import {schemeServices} from './schemes/register-schemes';
import {applicationFolder, INTERCEPTED_URL_PATTERNS} from './schemes/scheme-table';
import {Settings} from './settings';
import {getStartupSwitches} from './startup-switches';
import {editorHasBegun, getTheme} from './theme';
import {checkForUpdates} from './update-check';
import {userDataFolder} from './user-data';
import {AbstractWindow} from './windows/abstract-window';
import {EditorWindow, EDITOR_SIZE} from './windows/editor-window';
import {UpdateWindow} from './windows/update-window';
import './windows/accounts-login-window';
import './windows/data-preview-window';

type ErrorBox = (message: string) => Promise<unknown>;

/** Starts the program, or hands the command line to the instance that runs already. */
export async function start(onReady: (showError: ErrorBox) => void): Promise<void> {
  let finishMigration = (_mayOpen: boolean): void => {};
  const migrated = new Promise<boolean>(resolve => {
    finishMigration = resolve;
  });
  await startDesktop(async (argv, cwd) => {
    const options = parseCommandLine(argv);
    // A launch during the migration waits here and opens nothing if the answer is false. It also
    // opens nothing when startAfterwards has taken it over.
    if ((await migrated) && !startAfterwards(argv, cwd)) EditorWindow.openFiles(options, cwd);
  }).catch(giveUp);
  watchForTheEnd();
  bootMark('app ready');
  onReady(message => tellUser('error', message));
  desktop().on('helperGone', (kind, reason, code) => void handleHelperGone(kind, reason, code));
  if (Settings.bypassCORS) void desktop().watchResponses(true);
  recordEnvironment().catch(error => console.error('Could not record diagnostics:', error));

  const mayContinue = await migrate();
  // Called before the check below, so that waiting launches are released with false as well.
  finishMigration(mayContinue);
  if (!mayContinue) return quit();
  // Registered only after the migration, so a window that closes during it does not quit the
  // program through this.
  desktop().on('allClosed', () => void quit());
  EditorWindow.openFiles(parseCommandLine(process.argv), process.cwd());
  bootMark('first window created');
  // If no window was opened, there is none whose closing could end the program.
  if (!AbstractWindow.getAllWindows().length) return quit();
  void offerUpdate();
}

async function startDesktop(onSecondStart: (argv: string[], cwd: string) => Promise<void>): Promise<void> {
  // With recursive an existing folder is no error. The access check then rejects if it cannot be
  // written to, before anything else depends on it.
  await mkdir(userDataFolder, {recursive: true});
  await access(userDataFolder, constants.W_OK);
  // For darwin-mas the claim is skipped and this process goes on as the only one.
  const isAlone =
    getPlatform() === 'darwin-mas' ||
    (await claimInstance(userDataFolder, (argv, cwd) => void onSecondStart(argv, cwd)));
  if (!isAlone) {
    console.error(`${APP_NAME} is running already and opens a window there.`);
    // Code 0, because handing the files over is a success; the missing display below ends with 1.
    process.exit(0);
  }

  const isTest = process.env.OVELT_TEST === '1';
  if (!isTest && !hasDisplay()) {
    console.error(`There is no display on which ${APP_NAME} could show its windows.`);
    process.exit(1);
  }
  prewarmEditorAssets();
  // Has to finish before start goes on, since the code after it calls desktop().
  useDesktop(
    await startRuntime({
      userData: userDataFolder,
      // Without a screen the browser thinks of a small one.
      switches: [...getStartupSwitches(), ...(isTest ? [['screen-info', '{1920x1080}'] as const] : [])],
      schemes: [...schemeServices, dataPreviewService],
      watched: INTERCEPTED_URL_PATTERNS,
      locale: getLocale,
      theme: getTheme,
      firstWindow: {content: EDITOR_SIZE, color: Settings.firstColor},
      icon: join(applicationFolder, 'icon.png'),
      testPort: isTest
    })
  );
}

/** Without a browser only the system can tell the user why no window comes. */
async function giveUp(error: Error): Promise<never> {
  // Node's system errors carry a syscall property, for example a refused access to the folder.
  // These get a message naming the folder; others are logged with their stack and shown as they
  // are.
  const isAboutFiles = 'syscall' in error;
  if (!isAboutFiles) logError(String(error.stack));
  await showPlainMessage(
    APP_NAME,
    isAboutFiles ? `${APP_NAME} cannot use its folder ${userDataFolder}: ${error.message}` : error.message
  );
  process.exit(1);
}

/**
 * Catches its own errors, since the caller does not wait for it: a failed check is logged and the
 * editor goes on.
 */
async function offerUpdate(): Promise<void> {
  try {
    const update = await checkForUpdates();
    // Its window looks like the editor and comes up before it, not behind it.
    await editorHasBegun;
    if (update) UpdateWindow.updateAvailable(build.version, update);
  } catch (error) {
    console.error('Error checking for updates:', error);
  }
}
