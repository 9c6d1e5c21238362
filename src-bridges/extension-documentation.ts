const title = shell.callHeld<string>('getWindowTitle');

/** The last part of a page's title names a gallery; the window names itself there. */
function rename(): void {
  const wanted = document.title.replace(/-[^-]*$/, `- ${title}`) || title;
  if (document.title !== wanted) document.title = wanted;
}

/** Documentation pages have styles of their own for the application, which must hold from the first paint. */
function markRoot(): boolean {
  document.documentElement?.classList.add('is-desktop');
  return document.documentElement !== null;
}

if (!markRoot()) {
  const observer = new MutationObserver(() => {
    if (markRoot()) observer.disconnect();
  });
  observer.observe(document, {childList: true});
}
addEventListener('DOMContentLoaded', () => {
  rename();
  new MutationObserver(rename).observe(document.head, {childList: true, subtree: true, characterData: true});
});
export {};
