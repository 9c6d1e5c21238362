export interface CommandLineOptions {
  files: string[];
  /** Address of a project that others rebuild while it is shown. */
  live?: string;
  fullscreen: boolean;
}

/** Of this start or a second one. The program runs as "node main.js", so two arguments name the program itself. */
export function parseCommandLine(argv: string[]): CommandLineOptions {
  const live = argv[argv.indexOf('--plinken-live') + 1];
  const isLive = argv.includes('--plinken-live') && /^https?:\/\//i.test(live ?? '');
  const [, , ...files] = argv.filter(
    argument => !argument.startsWith('--') && !argument.startsWith('-psn_') && !(isLive && argument === live)
  );
  return {files, ...(isLive && {live}), fullscreen: argv.includes('--fullscreen')};
}
