/** Waits for a packaged page from the packager that has opened this window, and becomes that page. */
document.title = decodeURIComponent(location.hash.slice(1));
const packager: Window | null = window.opener;
const bar = document.querySelector<HTMLElement>('#bar')!;

function fail(message: string): void {
  const area = document.querySelector<HTMLElement>('#error')!;
  area.querySelector('p')!.textContent = `Error: ${message}`;
  area.hidden = false;
  bar.hidden = true;
}

function take({source, data}: MessageEvent): void {
  if (source !== packager) return;
  if (typeof data.progress === 'number') {
    (bar.firstElementChild as HTMLElement).style.width = `${data.progress * 100}%`;
  }
  if (!(data.blob instanceof Blob)) return;
  removeEventListener('message', take);
  // What a project does is its own: it may not send the packager elsewhere.
  window.opener = null;
  location.replace(URL.createObjectURL(data.blob));
}

if (packager) {
  addEventListener('message', take);
  packager.postMessage({preview: 'hello'}, '*');
} else {
  fail("Can't communicate with main page.");
}
export {};
