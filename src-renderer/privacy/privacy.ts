const allowed = new URLSearchParams(location.search).get('updateChecker') !== 'false';
document.body.setAttribute('update-checker', String(allowed));

for (const link of document.querySelectorAll<HTMLAnchorElement>('.open-desktop-settings')) {
  link.onclick = event => {
    event.preventDefault();
    // The editor, which shows this page in a frame, opens them.
    parent.postMessage({vnOpenWindow: 'settings', page: 'desktop'}, '*');
  };
}
export {};
