import {Buffer} from 'buffer';

/** Git works with it, and pages have none. */
(globalThis as {Buffer?: unknown}).Buffer ??= Buffer;
