let asked: string | undefined;

/** The settings open with this page next time. */
export function requestSettingsPage(id: string): void {
  asked = id;
}

export function takeSettingsModalInitialView(): string | undefined {
  const page = asked;
  asked = undefined;
  return page;
}
