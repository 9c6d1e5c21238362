import {ownValue} from '../../../../common/empty-record';

// A repository that leaves the editor is used with Git, which runs the programs that its hooks and settings name. Of what
// a stranger's file brings, only data is taken.

const DATA = /^\.git\/([A-Z_]+|config|index|packed-refs|shallow|description|[\w-]+\.json|(refs|logs|objects)\/.*)$/;
/** A folder within the project that Git would take for a repository of its own. */
const REPOSITORY_WITHIN = /(^|\/)(\.git(\/.*)?|head)$/i;

export const isData = (path: string): boolean =>
  path.startsWith('.git/') ? DATA.test(path) : !REPOSITORY_WITHIN.test(path);

const SETTINGS: Record<string, RegExp> = {
  core: /^(repositoryformatversion|filemode|bare|logallrefupdates|symlinks|ignorecase|precomposeunicode)$/i,
  user: /^(name|email)$/i,
  remote: /^(url|fetch)$/i,
  branch: /^(remote|merge)$/i
};

/** The settings that say what the repository is, where it is kept and who commits. */
export function readSettings(config: string): string {
  let known: RegExp | undefined;
  return config
    .split(/\r?\n/)
    .filter(line => {
      if (/^\s*\[/.test(line)) {
        const section = /^\s*\[(\w+)( "[^"]*")?\]\s*$/.exec(line)?.[1];
        known = section === undefined ? undefined : ownValue(SETTINGS, section.toLowerCase());
        return known !== undefined;
      }
      // A line that ends with "\" goes on in the next one.
      const name = /^\s*([\w-]+)\s*=.*(?<!\\)$/.exec(line)?.[1];
      return name !== undefined && known?.test(name);
    })
    .join('\n')
    .concat('\n');
}
