/** Headers that tell a project server which project and which run a request belongs to. */
export const RequestMetadata = {ProjectId: 'X-Project-ID', RunId: 'X-Run-ID'};
export const Headers = globalThis.Headers;

const metadata = new globalThis.Headers();

export function scratchFetch(resource: RequestInfo | URL, options?: RequestInit): Promise<Response> {
  return fetch(resource, applyMetadata(options));
}
export default scratchFetch;

/** Metadata travels only when the page's address asks for it. */
export function applyMetadata(options?: RequestInit): RequestInit | undefined {
  const query = globalThis.location?.search ?? '';
  if (!query.split(/[?&]/).includes('scratchMetadata=1') || [...metadata.keys()].length === 0) return options;
  const headers = new globalThis.Headers(metadata);
  new globalThis.Headers(options?.headers).forEach((value, name) => headers.set(name, value));
  return {...options, headers};
}

export function setMetadata(name: string, value: unknown): void {
  metadata.set(name, String(value));
}

export function unsetMetadata(name: string): void {
  metadata.delete(name);
}

export function getMetadata(name: string): string | null {
  return metadata.get(name);
}
