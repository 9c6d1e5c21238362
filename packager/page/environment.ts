/** What the browser can do and what is known of it, looked up once. */
export const textDecoderAvailable = 'TextDecoder' in globalThis;
export const isChromeOS = navigator.userAgent.includes('CrOS');
export const versionText = 'Standalone v1.5.0 (2026-11-07)';
