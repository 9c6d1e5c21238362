/** What the policy is asked about the built-in extension whose blocks hold scripts for the page. */
export const PATCHING = 'builtin:patching';

/** What the policy is asked about an extension, a built-in one by its id. */
export const addressOf = (url: string): string => (url === 'patching' ? PATCHING : url);

/** The path as a server reads it: "%50" is a "P", and what follows a "?" or "#" does not belong to it. */
export function decodedPath(url: string): string {
  if (!URL.canParse(url)) return '';
  const decode = (_: string, digits: string): string => String.fromCharCode(parseInt(digits, 16));
  return new URL(url).pathname.replace(/%([0-7][0-9a-f])/gi, decode);
}

/**
 * Names the extension if its blocks hold scripts that run in the page. Leave for one project's blocks is then none for
 * those that come after them.
 */
export function runsCodeOfBlocks(url: string): 'patching' | 'EvalPlus' | null {
  if (url === PATCHING) return 'patching';
  return /\/EvalPlus\.js$/i.test(decodedPath(url)) ? 'EvalPlus' : null;
}
