/*
 * Shows the user's totals as tiles above a chart of daily views. Stats and quota come in from the
 * window, and nothing is fetched here. The views of the week and the chart are both cut from the
 * same record of views by day. The percentage text and the bar are exported, so that other views
 * can show the quota in the same way.
 */
import {ChartColumn, Eye, Gem, HardDrive, Heart, TriangleAlert, type LucideIcon} from 'lucide-react';
import {defineMessages, FormattedMessage, type MessageDescriptor} from 'react-intl';
import {ActivityChart} from '../activity-chart';
import {formatBytes, formatCount, lastDaysRows, roundCredits} from '../figures';
import {classes} from '../../../../ui/styles/classes';
import styles from './my-stuff.module.css';
import {NEARLY_FULL, percentOf, type Quota, type Stats} from './records';

const messages = defineMessages({
  viewsThisWeek: {id: 'vn.community.myStuff.viewsThisWeek', defaultMessage: 'Views this week'},
  totalViews: {id: 'vn.community.myStuff.totalViews', defaultMessage: 'Total views'},
  hearts: {id: 'vn.community.myStuff.hearts', defaultMessage: 'Hearts'},
  creditsEarned: {id: 'vn.community.myStuff.creditsEarned', defaultMessage: 'Credits earned'}
});

/**
 * The quota may still be null; its tile is then left out and the rest is shown.
 */
export function OverviewSection({stats, quota}: {stats: Stats; quota: Quota | null}) {
  // Missing revenue counts as 0 and hides its tile, whereas missing views or hearts are shown as 0
  // by formatCount.
  const {viewHistory, totalViews, totalHearts, totalRevenue = 0} = stats;
  // Seven days with today included. With 3 views today, 5 six days ago and 9 seven days ago, the
  // sum is 8.
  const week = lastDaysRows(viewHistory, 7).reduce((sum, {value}) => sum + value, 0);
  return (
    <>
      <div className={styles.tiles}>
        <Tile icon={ChartColumn} value={formatCount(week)} label={messages.viewsThisWeek} />
        <Tile icon={Eye} value={formatCount(totalViews)} label={messages.totalViews} />
        <Tile icon={Heart} value={formatCount(totalHearts)} label={messages.hearts} />
        {totalRevenue > 0 && <Tile icon={Gem} value={roundCredits(totalRevenue)} label={messages.creditsEarned} />}
        {quota && <QuotaTile quota={quota} />}
      </div>
      <ActivityChart
        title={<FormattedMessage id="vn.community.myStuff.viewsChart" defaultMessage="Views over the last 2 weeks" />}
        rows={lastDaysRows(viewHistory)}
        format={formatCount}
        emptyText={
          <FormattedMessage
            id="vn.community.myStuff.noViewsYet"
            defaultMessage="No views yet. Share a project to get started."
          />
        }
      />
    </>
  );
}

/**
 * Expects a value that is ready to show; the callers do the formatting.
 */
const Tile = ({icon: Icon, value, label}: {icon: LucideIcon; value: string | number; label: MessageDescriptor}) => (
  <div className={styles.tile}>
    <Icon size={18} />
    <b>{value}</b>
    <span>
      <FormattedMessage {...label} />
    </span>
  </div>
);

function QuotaTile({quota}: {quota: Quota}) {
  const percent = percentOf(quota);
  // Compares the exact percentage, while PercentFull rounds it. A value just below the threshold
  // can therefore show the same number without the warning.
  const isNearlyFull = percent >= NEARLY_FULL;
  return (
    <div className={classes(styles.tile, styles.wide, isNearlyFull && styles.warn)}>
      <HardDrive size={18} />
      <b>{formatBytes(quota.used)}</b>
      <span>
        <FormattedMessage
          id="vn.community.myStuff.ofUsed"
          defaultMessage="of {limit} used"
          values={{limit: formatBytes(quota.limit)}}
        />
      </span>
      <span className={styles.fullness}>
        {isNearlyFull && <TriangleAlert size={14} />}
        <PercentFull percent={percent} />
      </span>
      <QuotaBar percent={percent} />
    </div>
  );
}

/**
 * Rounds for display only and has no upper bound, so usage beyond the limit reads as more than
 * 100%.
 */
export const PercentFull = ({percent}: {percent: number}) => (
  <FormattedMessage
    id="vn.community.myStuff.percentFull"
    defaultMessage="{percent}% full"
    values={{percent: Math.round(percent)}}
  />
);

/**
 * The width stops at 100 so that the bar stays within its frame: at 130 percent it is simply full,
 * while the text beside it says 130%.
 */
export const QuotaBar = ({percent}: {percent: number}) => (
  <div className="progress">
    <span style={{width: `${Math.min(100, percent)}%`}} />
  </div>
);
