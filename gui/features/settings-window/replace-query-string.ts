/** Changes the page's address without loading it again. Addresses in it stay readable. */
export function replaceQueryString(parameters: URLSearchParams): void {
  const text = parameters
    .toString()
    .replace(/=(?=&|$)/g, '')
    .replaceAll('%2F', '/')
    .replaceAll('%3A', ':');
  const query = text && `?${text}`;
  if (query === location.search) return;
  history.replaceState(history.state, '', `${location.pathname}${query}${location.hash}`);
}
