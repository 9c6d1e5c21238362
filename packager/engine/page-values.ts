/**
 * Settings come from files of strangers, too. What is checked here can only ever be what it says: no value leaves its
 * place in the page.
 */

/** For scripts. */
export const literal = (value: unknown): string => JSON.stringify(value ?? null).replaceAll('<', '\\u003c');

const COLOR = /^(#[\da-f]{3,8}|[a-z]+|[a-z]+\([\w\s.,%/+-]*\))$/i;

export const colorOr = (fallback: string, value: unknown): string =>
  typeof value === 'string' && COLOR.test(value.trim()) ? value.trim() : fallback;

/** Fields of the settings that somebody has emptied hold null. */
export const numberOr = (fallback: number, value: unknown): number =>
  typeof value === 'number' && Number.isFinite(value) ? value : fallback;

/** An image's data address. Browsers look at the content, so any type of image will do where the file has none. */
export function imageAddress(address: string): string {
  const [, type, data] = /^data:([^,]*?);base64,([a-z\d+/=]*)$/i.exec(address) ?? [];
  if (data === undefined) throw new Error('An image could not be read.');
  return `data:${/^image\/[a-z\d.+-]+$/i.test(type) ? type : 'image/png'};base64,${data}`;
}
