/**
 * The application's own addresses ("zp-editor://./gui/gui.html") as the browser knows them. Each scheme has an origin
 * of its own, and all of them are one site, so that a page framed by another reaches its own storage. Only the layer's
 * dialogs are another site: then they have another process, and live while the page that asked is blocked.
 */
const SITE = 'ovelt.invalid';
const DIALOG_SCHEME = 'ovelt-dialog';
const DIALOG_HOST = 'ui.ovelt-dialog.invalid';

/** All pages of the application, as the browser's settings name them. */
export const OWN_PAGES = `https://[*.]${SITE}`;

/** Other addresses come back unchanged. */
export function toWebUrl(url: string): string {
  return url.replace(
    /^([a-z][a-z0-9-]*):\/\/\.(?=[/?#]|$)/i,
    (_, scheme: string) => `https://${scheme === DIALOG_SCHEME ? DIALOG_HOST : `${scheme.toLowerCase()}.${SITE}`}`
  );
}

/** Addresses that are not the application's own come back unchanged. */
export function fromWebUrl(url: string): string {
  const own = /^https:\/\/([a-z0-9-]+)\.(ovelt|ovelt-dialog)\.invalid(?=[/?#]|$)/i;
  return url.replace(own, (_, scheme: string, site: string) => `${site === 'ovelt' ? scheme : DIALOG_SCHEME}://.`);
}

/** Whether a web address leads into the application. Nothing else can have this ending. */
export const isOwnAddress = (url: string): boolean => URL.canParse(url) && /\.invalid\.?$/.test(new URL(url).hostname);
