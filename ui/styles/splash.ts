/**
 * Takes away what the page shows from its first moment. That stays until there is an editor to work with, or a reason to
 * be read, so that nobody watches the editor being put together.
 */
export function hideSplash(): void {
  document.body.classList.add('zp-loaded');
}
