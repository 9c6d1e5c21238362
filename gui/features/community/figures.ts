/*
 * Turns raw figures and times of the community service into the text that its windows show. Most
 * values arrive as unknown and pass through numberOf first, so a missing or unreadable one counts
 * as 0 instead of failing. Numbers and dates follow the language set on the document element.
 */
import {defineMessages} from 'react-intl';
import {pageText} from '../../../ui/locales/page-text';

const ages = defineMessages({
  now: {id: 'vn.community.age.now', defaultMessage: 'just now'},
  minutes: {id: 'vn.community.age.minutes', defaultMessage: '{n}m'},
  hours: {id: 'vn.community.age.hours', defaultMessage: '{n}h'},
  days: {id: 'vn.community.age.days', defaultMessage: '{n}d'},
  years: {id: 'vn.community.age.years', defaultMessage: '{n}y'}
});

const KB = 1024;
const MB = KB ** 2;
const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

/**
 * NaN, null, undefined and text that is no number all end as 0.
 */
const numberOf = (value: unknown): number => Number(value) || 0;

export function formatBytes(value: unknown): string {
  const bytes = numberOf(value);
  // 1,572,864 bytes read "1.5 MB", 1,536 read "2 KB" and 1,023 stay "1023 B".
  if (bytes >= MB) return `${(bytes / MB).toFixed(1)} MB`;
  return bytes >= KB ? `${Math.round(bytes / KB)} KB` : `${bytes} B`;
}

export const formatCount = (value: unknown): string => numberOf(value).toLocaleString(document.documentElement.lang);
export const roundCredits = (value: unknown): number => Math.round(numberOf(value) * 100) / 100;

export function relativeTimeLabel(time: number): string {
  const minutes = Math.floor((Date.now() - time) / MINUTE);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (minutes < 1) return pageText(ages.now);
  if (minutes < 60) return pageText(ages.minutes, {n: minutes});
  if (hours < 24) return pageText(ages.hours, {n: hours});
  return days < 365 ? pageText(ages.days, {n: days}) : pageText(ages.years, {n: Math.floor(days / 365)});
}

export interface DayRow {
  /** Days since 1970. */
  key: string;
  label: string;
  value: number;
}

/** The last days, today's at the end, of a record that counts by days since 1970. */
export function lastDaysRows(record: Record<string, unknown> | null | undefined, days = 14): DayRow[] {
  const today = Math.floor(Date.now() / DAY);
  return Array.from({length: days}, (_, i) => {
    // With 14 days and today as 20000, the rows run from 19987 to 20000.
    const day = today - days + 1 + i;
    return {key: String(day), label: dayLabel(day), value: numberOf(record?.[day])};
  });
}

function dayLabel(day: number): string {
  // A day number stands for midnight in UTC; in a zone west of it the label would name the day
  // before.
  const form = {month: 'short', day: 'numeric', timeZone: 'UTC'} as const;
  return new Date(day * DAY).toLocaleDateString(document.documentElement.lang, form);
}

const YEAR_2000 = Date.UTC(2000, 0, 1);

/** Some services count in seconds. Null when there is no date. */
export function dateOf(value: unknown): string | null {
  const time = numberOf(value);
  // 1,700,000,000 lies below the limit, so it is taken as seconds and gives a day in 2023. A
  // missing value becomes 1970 and so null.
  const date = new Date(time < YEAR_2000 ? time * 1000 : time);
  return date.getTime() >= YEAR_2000 ? date.toLocaleDateString(document.documentElement.lang) : null;
}
