let asked: string | undefined;
let show: ((id: string) => void) | undefined;

/** The settings show this page: at once when they are open, else when they open next. */
export function requestSettingsPage(id: string): void {
  if (show) show(id);
  else asked = id;
}

export function takeSettingsModalInitialView(): string | undefined {
  const page = asked;
  asked = undefined;
  return page;
}

/** For the open settings. Returns the way to stop. */
export function followPageRequests(listener: (id: string) => void): () => void {
  show = listener;
  return () => {
    show = undefined;
  };
}
