/** What the options and the player's maker have to know of a project. */
export interface ProjectAnalysis {
  stageVariables: {name: string; isCloud: boolean}[];
  /** Only those in which a project keeps settings of its own. */
  stageComments: string[];
  usesMusic: boolean;
  usesSteamworks: boolean;
  /** Its blocks hold scripts for the page. */
  usesPatching: boolean;
  usesCamera: boolean;
  usesMicrophone: boolean;
  /** Addresses of its custom extensions, by their ids. */
  extensionURLs: Record<string, string>;
  /** Addresses of the extensions that the user does not let run in the editor. Null: nobody has been asked there. */
  refused: string[] | null;
}

/** One file that holds all of a project. */
export interface DownloadedProject {
  title: string;
  /** "blob" is a file of Scratch 2 or 1. */
  type: 'sb3' | 'blob';
  arrayBuffer: ArrayBuffer;
  analysis: ProjectAnalysis;
}
