import {Cast} from './cast';

/** What the bubble of a clicked reporter shows. Lists and records that recur are written once. */
export function toReportText(value: unknown): string {
  if (typeof value === 'object' && value !== null) {
    const written = new Set<object>();
    return JSON.stringify(value, (_key, member: unknown) => {
      if (typeof member !== 'object' || member === null) return member;
      if (written.has(member)) return Array.isArray(member) ? '[...]' : '{...}';
      written.add(member);
      return member;
    });
  }
  return Object.is(value, -0) ? '-0' : Cast.toString(value);
}
