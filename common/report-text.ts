import {Cast} from './cast';

/** What the bubble of a clicked reporter shows. */
export function toReportText(value: unknown): string {
  if (typeof value === 'object' && value !== null) return toObjectText(value);
  return Object.is(value, -0) ? '-0' : Cast.toString(value);
}

/**
 * JSON for people to read: lists and records that recur, also within themselves, are written once. Extensions report
 * whatever they like, also what JSON has no form for.
 */
export function toObjectText(value: object): string {
  const written = new Set<object>();
  const short = (member: object): string => (Array.isArray(member) ? '[...]' : '{...}');
  try {
    const text: unknown = JSON.stringify(value, (_key, member: unknown) => {
      if (typeof member === 'bigint') return String(member);
      if (typeof member !== 'object' || member === null) return member;
      if (written.has(member)) return short(member);
      written.add(member);
      return member;
    });
    return String(text);
  } catch {
    return short(value);
  }
}
