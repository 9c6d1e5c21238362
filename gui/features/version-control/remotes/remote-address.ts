/** The address without user name and password. What is no address stays as it is. */
export function stripCredentials(url: string): string {
  if (!URL.canParse(url)) return url;
  const {username, password, protocol, host, pathname, search, hash} = new URL(url);
  return username || password ? `${protocol}//${host}${pathname}${search}${hash}` : url;
}

/** Where servers have moved a repository to, by the address that was asked for. Git asks again there. */
const moved = new Map<string, string>();
export const noteMove = (address: string, to: string): void => void moved.set(address, to);
export const presentAddress = (address: string): string => moved.get(address) ?? address;

/** User name and password in an address; empty when it has none. */
export function splitLogin(url: string): {username: string; password: string} {
  if (!URL.canParse(url.trim())) return {username: '', password: ''};
  const {username, password} = new URL(url.trim());
  return {username: decodeURIComponent(username), password: decodeURIComponent(password)};
}
