// The player and the other parts of a packaged project travel in the page's own document.
const assets: Record<string, string> = Object.create(null);
for (const script of document.querySelectorAll<HTMLScriptElement>('script[type="p4-standalone-asset"]')) {
  assets[script.dataset.name!] = script.text;
  script.remove();
}
Object.assign(globalThis, {__ASSETS__: assets});
export {};
