// The editor shows some of these pages in its windows, and hears of no key that is pressed there.
if (parent !== window)
  addEventListener('keydown', event => {
    if (event.key === 'Escape') parent.postMessage({vnCloseWindow: true}, '*');
  });
export {};
