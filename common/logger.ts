export interface Logger {
  /** A logger whose namespace is this one's and the name. */
  (name: string): Logger;
  debug(...values: unknown[]): void;
  log(...values: unknown[]): void;
  info(...values: unknown[]): void;
  warn(...values: unknown[]): void;
  warning(...values: unknown[]): void;
  error(...values: unknown[]): void;
}

const GREY = 90;
const inPage = typeof document !== 'undefined';

/** A console channel. Every line starts with the namespace and the level. */
export function createLogger(namespace = ''): Logger {
  const prefix = (level: string, color: number): string[] => {
    const parts = namespace ? [paint(namespace, GREY)] : [];
    return [...parts, paint(level, color)];
  };
  const debug = console.debug.bind(console, ...prefix('debug', 34));
  const warn = console.warn.bind(console, ...prefix('warn', 33));
  const logger = (name: string): Logger => createLogger(namespace ? `${namespace} ${name}` : name);
  return Object.assign(logger, {
    debug,
    log: debug,
    info: console.log.bind(console, ...prefix('info', 36)),
    warn,
    warning: warn,
    error: console.error.bind(console, ...prefix('error', 31))
  });
}

/** Every channel always logs; both exist for callers that switch channels on and off. */
createLogger.enable = (): void => {};
createLogger.disable = (): void => {};

function paint(text: string, color: number): string {
  return inPage ? text : `\u001b[${color}m${text}\u001b[0m`;
}

/** The runtime's channel, shared by the block model and the project readers. */
export const vmLog = createLogger('vm');
