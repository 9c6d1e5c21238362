import type {Frame} from './frame';

/** New windows open only when the main process allows them, and links never reach the browser's own windows. */
export function guardLinks(frame: Frame): void {
  const openWindow = window.open;

  function absolute(url: string): string {
    try {
      return new URL(url, document.baseURI).href;
    } catch {
      return url;
    }
  }

  function open(url: string | URL = '', target?: string, features = ''): Window | null {
    const address = String(url) === '' ? 'about:blank' : absolute(String(url));
    if (!frame.facts.heldUrl) {
      frame.tell({do: 'open', url: address, features});
      return null;
    }
    try {
      if (!frame.callHeld('open', [address, features])) return null;
    } catch {
      // A foreign page's policy may forbid even the question: then nobody has allowed the window.
      return null;
    }
    // The main process knows a new window by its opener.
    const connected = features.replace(/\bno(opener|referrer)\b(=\w*)?,?/g, '');
    const opened = openWindow.call(window, address, target, connected);
    if (!opened || connected === features) return opened;
    opened.opener = null;
    return null;
  }
  window.open = open;

  // What embedded pages do by themselves opens nothing.
  if (!frame.isMain) {
    for (const type of ['click', 'keydown']) {
      addEventListener(
        type,
        event => {
          if (event.isTrusted) frame.tell({do: 'press'});
        },
        true
      );
    }
  }

  const linkOf = (event: Event) =>
    event.composedPath().find(e => e instanceof HTMLAnchorElement || e instanceof HTMLAreaElement);

  addEventListener('click', event => {
    const link = linkOf(event);
    if (event.defaultPrevented || !link?.href || link.hasAttribute('download')) return;
    const staysHere =
      /^(_self|_top|_parent)?$/i.test(link.target) ||
      [...document.getElementsByName(link.target)].some(e => e instanceof HTMLIFrameElement);
    if (!staysHere || event.ctrlKey || event.metaKey || event.shiftKey) {
      event.preventDefault();
      const opened = open(link.href, link.target || '_blank');
      if (opened && !link.relList.contains('opener')) opened.opener = null;
    } else if (!/^(https?|blob|data|about|javascript):/i.test(link.href)) {
      // The browser would ask the system for a program that opens such an address.
      event.preventDefault();
      frame.tell({do: 'follow', url: link.href});
    }
  });
  addEventListener('auxclick', event => {
    if (event.button === 1 && linkOf(event)) event.preventDefault();
  });

  // A file that the page does not take would replace the page.
  for (const type of ['dragover', 'drop'] as const) {
    addEventListener(type, event => {
      const onPicker = event.target instanceof HTMLInputElement && event.target.type === 'file';
      if (!event.defaultPrevented && !onPicker && event.dataTransfer?.types.includes('Files')) event.preventDefault();
    });
  }
}
