/** For messages: an address may hold the whole script. */
export const shownAddress = (url: string): string => (url.length > 200 ? `${url.slice(0, 200)}…` : url);
