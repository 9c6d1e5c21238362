/** Whoever has never used version control need not load it. Asks the user nothing. */
export async function mayHaveRepository(): Promise<boolean> {
  const isUsed = (await indexedDB.databases()).some(({name}) => name?.startsWith('ovelt-git'));
  return isUsed && (await import('./files/claim-database')).hasDatabase();
}
