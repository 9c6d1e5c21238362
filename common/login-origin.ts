/**
 * A login belongs to one scheme, host and port. Only to the encrypted side of the same host may it go along: many servers
 * send there whoever comes without encryption.
 */
export function mayShareLogin(from: string | URL, to: string | URL): boolean {
  const [former, next] = [new URL(from), new URL(to)];
  const isSafer = former.protocol === 'http:' && next.protocol === 'https:' && next.host === former.host;
  return next.origin === former.origin || isSafer;
}
