export interface CommandLineOptions {
  files: string[];
  fullscreen: boolean;
}

/** Of this start or a second one. The program runs as "node main.js", so two arguments name the program itself. */
export function parseCommandLine(argv: string[]): CommandLineOptions {
  const [, , ...files] = argv.filter(argument => !argument.startsWith('--') && !argument.startsWith('-psn_'));
  return {files, fullscreen: argv.includes('--fullscreen')};
}
