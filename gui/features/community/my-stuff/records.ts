/** What the platform tells of a project. */
export interface ListedProject {
  id: string;
  title: string;
  owner?: string;
  description?: string;
  thumbUrl?: string;
  shared?: boolean;
  visibility?: string;
  loveCount?: number;
  brokenHeartCount?: number;
  views?: number;
  /** In credits, as what it has earned. */
  price?: number;
  revenue?: number;
  bought?: boolean;
  sizeBytes?: number;
}

/** Of the uploads of one week; sizes in bytes. */
export interface Quota {
  used: number;
  limit: number;
  daily?: Array<{day: number; bytes: number}>;
  oldestEventMs?: number;
  eventCount?: number;
}
export const percentOf = ({used, limit}: Quota): number => (limit > 0 ? (used / limit) * 100 : 0);
export const NEARLY_FULL = 80;

export interface Stats {
  /** Views by days since 1970. */
  viewHistory?: Record<string, number>;
  totalViews?: number;
  totalHearts?: number;
  totalRevenue?: number;
}
