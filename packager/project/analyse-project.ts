/*
 * Derives from a project's parsed JSON what the packager must know of it: stage variables,
 * comments and the features in use. Scratch 3 projects are judged by their extension list and
 * opcodes, Scratch 2 projects by a text search on top of the cautious defaults. Marking cloud
 * variables changes the project, and has to come before the Scratch 3 analysis if the flags are to
 * show there.
 */
import type {ProjectAnalysis} from './downloaded-project';

const CLOUD_SIGN = '☁';
const MUSIC_BLOCKS_2 = ['drum:duration:elapsed:from:', 'playDrum', 'noteOn:duration:elapsed:from:'];

/** Of a project that cannot be looked into: Scratch 1 had music built in. */
export const unknownAnalysis = (): ProjectAnalysis => ({
  stageVariables: [],
  stageComments: [],
  usesMusic: true,
  usesSteamworks: false,
  usesPatching: false,
  usesCamera: true,
  usesMicrophone: true,
  extensionURLs: {},
  refused: null
});

/** Editors forget the flag at times; the sign in front of a name stays. */
export function markCloudVariables(project: any): void {
  const stage = project.targets.find((target: any) => target.isStage);
  for (const variable of Object.values<any>(stage?.variables ?? {})) {
    // A variable is an array of name, value and cloud flag. The flag is only ever set here: ['☁
    // score', 0] gets true as its third member, and other names keep what they have.
    if (typeof variable[0] === 'string' && variable[0].startsWith(CLOUD_SIGN)) variable[2] = true;
  }
}

export function analyseScratch3(project: any): ProjectAnalysis {
  // The stage must be the first target; an empty list fails as well.
  const [stage] = project.targets;
  if (!stage?.isStage) throw new Error('Project does not have stage');
  const extensions: unknown[] = project.extensions ?? [];
  return {
    stageVariables: Object.values<any>(stage.variables ?? {}).map(([name, , isCloud]) => ({
      name,
      isCloud: Boolean(isCloud)
    })),
    stageComments: Object.values<any>(stage.comments ?? {}).map(({text}) => text),
    usesMusic: extensions.includes('music'),
    usesSteamworks: extensions.includes('steamworks'),
    usesPatching: extensions.includes('patching'),
    usesCamera: extensions.includes('videoSensing'),
    usesMicrophone: [
      ...project.targets.flatMap((target: any) => Object.values(target.blocks ?? {})),
      ...(project.monitors ?? []).filter((monitor: any) => monitor.visible)
    ].some(listens),
    extensionURLs: project.extensionURLs ?? {},
    refused: null
  };
}

/**
 * Takes blocks and monitors alike. Blocks that are arrays have no opcode and give false.
 */
const listens = ({opcode, fields}: any): boolean =>
  opcode === 'sensing_loudness' ||
  opcode === 'sensing_loud' ||
  (opcode === 'event_whengreaterthan' && fields?.WHENGREATERTHANMENU?.[0] === 'LOUDNESS');

export function analyseScratch2(project: any): ProjectAnalysis {
  // Searching the whole text reaches scripts at any depth without walking through them.
  const json = JSON.stringify(project);
  return {
    ...unknownAnalysis(),
    stageVariables: (project.variables ?? []).map((variable: any) => ({
      name: variable.name,
      isCloud: Boolean(variable.isPersistent)
    })),
    usesMusic: MUSIC_BLOCKS_2.some(opcode => json.includes(opcode))
  };
}
