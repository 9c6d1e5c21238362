/** A file's name as it reads: control characters in it turn "gpj.scr" around, so that it seems to be a picture. */
export const plainFileName = (name: string): string =>
  name.replace(/[\p{Cc}\p{Surrogate}\u200b-\u200f\u202a-\u202e\u2060-\u2069\ufeff]/gu, '');
