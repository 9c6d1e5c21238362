/*
 * Draws daily values as columns scaled to the largest one, or a hint if there is nothing to show.
 */
import type {ReactNode} from 'react';
import type {DayRow} from './figures';
import styles from './activity-chart.module.css';

interface ActivityChartProps {
  title: ReactNode;
  rows: DayRow[];
  format?: (value: number) => string;
  emptyText: ReactNode;
}

/** A column for each day. One that is not empty can always be seen. */
export function ActivityChart({title, rows, format = String, emptyText}: ActivityChartProps) {
  // Without rows this is -Infinity, which also leads to the hint and avoids dividing by zero
  // below. With a largest value of 200, a day of 100 gets 50% and a day of 3 gets 6% instead of
  // 1.5%.
  const largest = Math.max(...rows.map(({value}) => value));
  return (
    <>
      <h3 className="section">{title}</h3>
      {largest <= 0 ? (
        <p className="hint">{emptyText}</p>
      ) : (
        <div className={styles.chart}>
          {rows.map(({key, label, value}) => (
            <span key={key} title={`${label}: ${format(value)}`} aria-label={`${label}: ${format(value)}`} tabIndex={0}>
              <i>
                <u style={{height: `${value > 0 ? Math.max((value / largest) * 100, 6) : 0}%`}} />
              </i>
              <small aria-hidden>{label}</small>
            </span>
          ))}
        </div>
      )}
    </>
  );
}
