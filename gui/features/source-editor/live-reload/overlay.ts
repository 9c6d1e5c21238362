/**
 * Shows short messages in a single element that is made at the first call and used again by later
 * ones. Element and timer are kept between calls, so a new message replaces the one before.
 */
let element: HTMLElement | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;

/** One line in the corner of the page, for a few seconds. */
export function showLiveStatus(text: string, {isError = false} = {}): void {
  if (!element) {
    element = document.createElement('div');
    element.id = 'vn-plinken-live-status';
    element.role = 'status';
    element.style.cssText = `position: fixed; right: 12px; bottom: 12px; z-index: 99999; max-width: 360px;
      padding: 8px 12px; border-radius: 8px; font-size: 12px; color: #fff; pointer-events: none; opacity: 0;
      box-shadow: 0 0 0 1px #ffffff26; overflow-wrap: anywhere; transition: opacity 120ms;`;
    document.body.append(element);
  }
  element.textContent = text;
  element.style.background = isError ? 'rgba(152, 38, 38, 0.92)' : 'rgba(20, 24, 30, 0.88)';
  element.style.opacity = '1';
  // Otherwise the timer of the former message would hide this one too early.
  clearTimeout(timer);
  timer = setTimeout(
    () => {
      element!.style.opacity = '0';
    },
    isError ? 6000 : 2600
  );
}
