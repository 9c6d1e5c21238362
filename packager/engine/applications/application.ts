import type {ZipArchive, FileToZip} from '../../../storage/zip-archive';
import {stageSize, type PackagerOptions} from '../../options';
import type {ProjectAnalysis} from '../../project/downloaded-project';

/** What every kind of application is made of. */
export interface ApplicationParts {
  options: PackagerOptions;
  analysis: ProjectAnalysis;
  /** The page with all that it needs, as for a website. */
  site: readonly FileToZip[];
  /** PNG. */
  icon: ArrayBuffer;
  /** In the order of the target's table. */
  runtimes: readonly ZipArchive[];
  /** Given where the project uses Steam: the files of the module, when it can be had. */
  steamworks: readonly FileToZip[] | null;
}

export const textFile = (name: string, text: string, mode?: number): FileToZip => ({
  name,
  data: new TextEncoder().encode(text),
  compression: 'DEFLATE',
  ...(mode && {mode})
});

export const within = (folder: string, files: readonly FileToZip[]): FileToZip[] =>
  files.map(file => ({...file, name: `${folder}/${file.name}`}));

/** That of the application, unless something else in its folder has it: runtimes have a file "version", for example. */
export const programName = (name: string, others: ReadonlyArray<{name: string}>): string =>
  others.some(other => other.name.split('/')[0] === name) ? `${name}-game` : name;

/** What the game may want to use at the computer. Scripts of others can ask for anything. */
export function usedDevices({custom, extensions, cloudVariables}: PackagerOptions, analysis: ProjectAnalysis) {
  const runsScripts =
    extensions.length > 0 || custom.js !== '' || cloudVariables.unsafeCloudBehaviors || analysis.usesPatching;
  return {
    camera: runsScripts || analysis.usesCamera,
    microphone: runsScripts || analysis.usesMicrophone,
    others: runsScripts
  };
}

/** Height of the bar with the player's controls. */
const CONTROLS = 48;

/** What the program's window is told. */
export function windowSettings({app, appearance, controls, ...options}: PackagerOptions) {
  const {stageWidth, stageHeight} = stageSize(options);
  const hasBar = controls.greenFlag.enabled || controls.stopAll.enabled || controls.pause.enabled;
  return {
    title: app.windowTitle,
    width: stageWidth,
    height: stageHeight + (hasBar ? CONTROLS : 0),
    background: appearance.background
  };
}
