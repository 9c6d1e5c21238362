const EDITABLE = /\.(plinken|gitignore|css|csv|html|js|json|md|svg|txt|xml|ya?ml)$/i;

/** Other files, costumes and sounds above all, are only listed. */
export const isEditable = (path: string): boolean => EDITABLE.test(path);

const languages: ReadonlyArray<[RegExp, string]> = [
  [/\.plinken$/i, 'plinken'],
  [/\.json$/i, 'json'],
  [/\.js$/i, 'javascript'],
  [/\.css$/i, 'css'],
  [/\.html$/i, 'html'],
  [/\.md$/i, 'markdown'],
  [/\.(xml|svg)$/i, 'xml']
];

/** As the code editor calls it. */
export const languageForPath = (path: string): string =>
  languages.find(([ending]) => ending.test(path))?.[1] ?? 'plaintext';

export const isSource = (path: string): boolean => languageForPath(path) === 'plinken';

/** The folder of a file or folder: empty at the top. */
export const parentOf = (path: string): string => path.slice(0, Math.max(0, path.lastIndexOf('/')));
export const nameOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1);
export const joinPath = (folder: string, name: string): string => (folder ? `${folder}/${name}` : name);
