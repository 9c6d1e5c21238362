/*
 * Builds the text file that explains how to start a packaged program. The target's name picks one
 * of three lists of steps, the chosen list is filled with the cleaned package name, and its lines
 * follow the window title and a general hint. The name has to pass through safePackageName here,
 * as it does where the folders are named, or the text would speak of a folder that does not exist.
 */
import type {PackagerOptions} from '../../options';
import {safePackageName} from './names';

/** Beside the program, for whoever unpacks it. */
export function writeHowToRun({app, target}: PackagerOptions): {name: string; text: string} {
  const name = safePackageName(app.packageName);
  // A part of the target's name decides: "electron-linux-arm64" gets the Linux steps, while
  // "nwjs-win64" has neither "mac" nor "linux" in it and falls through to the Windows ones, as
  // would a target for any further system.
  const steps = target.includes('mac') ? macSteps : target.includes('linux') ? linuxSteps : windowsSteps;
  return {
    name: `How to run ${name}.txt`,
    text: [
      app.windowTitle,
      '',
      'First extract the whole archive. The program does not start from inside of it.',
      ...steps(name)
    ].join('\r\n')
  };
}

const windowsSteps = (name: string): string[] => [
  `Then open the folder "${name}" and start "${name}.exe".`,
  '',
  'If Windows says that it protected your PC, press "More info" and then "Run anyway". It says so about every program',
  'whose maker has no certificate.'
];

const linuxSteps = (name: string): string[] => [
  `Then open the folder "${name}" and run "start.sh".`,
  '',
  'If nothing happens, run it in a terminal, which shows the reason. Some systems let the program start only after',
  `"sudo chown root chrome-sandbox && sudo chmod 4755 chrome-sandbox" in the folder "${name}".`
];

const macSteps = (name: string): string[] => [
  `Then start "${name}". macOS stops it the first time. Open the System Settings, choose "Privacy & Security", go down`,
  'to "Security" and press "Open Anyway". On macOS 14 and older, press the right mouse button on the program instead,',
  'choose "Open", and "Open" again.',
  'Where there are two, one is for computers with Apple silicon, the other for those with an Intel processor.',
  '',
  'If macOS says that the program is damaged, open the Terminal, type "xattr -cr " with a blank behind it, drag the',
  'program into the window and press Return. It says so about programs whose makers do not pay Apple.'
];
