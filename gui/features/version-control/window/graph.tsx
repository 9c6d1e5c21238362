/*
 * Draws the commit graph as one SVG: a faint full-height line for each lane, then for each row the
 * lines to its parents and its dot. The layout arrives computed, and only the current branch is
 * taken from useGit. Each row goes to Commit with its index, and xOf and yOf turn lane and index
 * into pixels.
 */
import {dotRadius, laneColors, laneWidth, rowHeight, type GraphLayout, type GraphRow} from './graph-layout';
import {useGit} from './use-git';
import styles from './window.module.css';

const MARGIN = 10;
/**
 * Three lanes give 3 * 16 + 2 * 10 = 68 pixels.
 */
export const graphWidth = ({lanesCount}: GraphLayout): number => lanesCount * laneWidth + 2 * MARGIN;
const xOf = (lane: number): number => MARGIN + (lane + 0.5) * laneWidth;
/**
 * Half a row centres the dot: index 0 gives 21, index 1 gives 63. Dots meet the list beside them
 * only while its rows are rowHeight tall.
 */
const yOf = (index: number): number => (index + 0.5) * rowHeight;

/** Lines from each commit to those that it comes from. The list beside it says the same in words. */
export function Graph({layout}: {layout: GraphLayout}) {
  const {branch} = useGit().state.repo;
  const colors = laneColors(layout);
  const height = layout.rows.length * rowHeight;
  return (
    <svg className={styles.graph} width={graphWidth(layout)} height={height} aria-hidden>
      {colors.map((color, lane) => (
        <line
          key={lane}
          x1={xOf(lane)}
          x2={xOf(lane)}
          y1={0}
          y2={height}
          stroke={color}
          strokeWidth={2}
          opacity={0.3}
        />
      ))}
      {layout.rows.map((row, index) => (
        <Commit key={row.oid} row={row} index={index} colors={colors} isCurrent={row.branches.includes(branch ?? '')} />
      ))}
    </svg>
  );
}

interface CommitProps {
  row: GraphRow;
  index: number;
  colors: readonly string[];
  isCurrent: boolean;
}

function Commit({row: {lane, color, edges}, index, colors, isCurrent}: CommitProps) {
  const [x, y] = [xOf(lane), yOf(index)];
  // Radii come to 7.2 on the current branch, 5.6 for a merge and 4.5 otherwise; being current
  // outranks being a merge.
  const growth = isCurrent ? 2.2 : edges.length > 1 ? 0.6 : -0.5;
  return (
    <>
      {edges.map((parent, i) => {
        const start = (parent.index < 0 ? 0 : yOf(parent.index)) + dotRadius;
        // Within one lane the vertical stroke already ends at x, so no sideways stroke follows.
        const turn = parent.lane === lane ? '' : `H${x}`;
        return (
          <path
            key={i}
            d={`M${xOf(parent.lane)} ${start}V${y - dotRadius}${turn}`}
            fill="none"
            stroke={colors[parent.lane] ?? color}
            strokeWidth={1.6}
          />
        );
      })}
      <circle
        cx={x}
        cy={y}
        r={dotRadius + growth}
        fill={color}
        stroke={isCurrent ? 'rgba(255,255,255,0.85)' : undefined}
        strokeWidth={1.6}
      />
    </>
  );
}
