/** What the options and the player's maker have to know of a project. */
export interface ProjectAnalysis {
  stageVariables: {name: string; isCloud: boolean}[];
  /** Only those in which a project keeps settings of its own. */
  stageComments: string[];
  usesMusic: boolean;
  usesSteamworks: boolean;
  /** Addresses of its custom extensions. */
  extensions: string[];
}

/** One file that holds all of a project. */
export interface DownloadedProject {
  title: string;
  /** "blob" is a file of Scratch 2 or 1. */
  type: 'sb3' | 'blob';
  arrayBuffer: ArrayBuffer;
  analysis: ProjectAnalysis;
}
