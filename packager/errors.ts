/** The page's error dialog explains each class of errors in its own way. */

/** The message is a translated text for the user. */
export class UserError extends Error {
  override name = 'UserError';

  /** `remedy` is offered beside the message. */
  constructor(
    message: string,
    readonly remedy?: {text: string; run(): void}
  ) {
    super(message);
  }
}

/** Somebody interrupted the work. Nothing is wrong, and nobody is told. */
export class AbortError extends Error {
  override name = 'AbortError';

  constructor(
    message = "Aborted. Although this looks like a scary error, it's perfectly normal if you interrupted a loading bar."
  ) {
    super(message);
  }
}

/** There was no answer at all. */
export class UnknownNetworkError extends Error {
  override name = 'UnknownNetworkError';

  constructor(
    readonly url: string,
    options?: ErrorOptions
  ) {
    super(`Could not fetch ${url} for unknown reason.`, options);
  }
}

/** What the page wants to load is newer than the page. */
export class OutdatedPackagerError extends Error {
  override name = 'OutdatedPackagerError';
}

export class HTTPError extends Error {
  override name = 'HTTPError';

  constructor(
    message: string,
    readonly status: number
  ) {
    super(message);
  }
}

export class CannotAccessProjectError extends Error {
  override name = 'CannotAccessProjectError';
}
