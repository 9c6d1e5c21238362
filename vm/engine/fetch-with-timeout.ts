/**
 * Races a request made through the replaceable fetchNow against a timer, and ends with whichever
 * settles first.
 */
type Fetch = (url: string, options?: RequestInit) => Promise<Response>;

let fetchNow: Fetch = (url, options) => fetch(url, options);

/** Replaces the function that makes the requests. */
export function setFetch(fetchFunction: Fetch): void {
  fetchNow = fetchFunction;
}

export async function fetchWithTimeout(
  url: string,
  options: RequestInit | undefined,
  timeoutMs: number
): Promise<Response> {
  const controller = new AbortController();
  let timer: ReturnType<typeof setTimeout>;
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      // Rejects before the abort, so that the caller gets this message and not the error of an
      // aborted request.
      reject(new Error(`Fetch timed out after ${timeoutMs} ms`));
      controller.abort();
    }, timeoutMs);
  });
  try {
    return await Promise.race([fetchNow(url, {...options, signal: controller.signal}), timeout]);
  } finally {
    // Without this, a late abort could cut off a body that is still being read.
    clearTimeout(timer!);
  }
}
