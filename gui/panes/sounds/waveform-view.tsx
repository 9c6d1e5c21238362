import {memo} from 'react';

const STEP = 5;
/** So high stands silence, and so much stays free above the loudest. */
const LEAST = 3;
const MARGIN = 14;

interface Props {
  /** Null where nothing was heard yet. */
  levels: ReadonlyArray<number | null>;
  width: number;
  height: number;
}

/** Loudness over time, as a row of bars. */
export const WaveformView = memo(({levels, width, height}: Props) => (
  <svg viewBox={`0 0 ${width} ${height}`} preserveAspectRatio="none" aria-hidden>
    <path
      d={loudest(levels, width / STEP)
        .map((level, i) => (level === null ? '' : bar(level, i, height)))
        .join('')}
    />
  </svg>
));
WaveformView.displayName = 'WaveformView';

function bar(level: number, index: number, height: number): string {
  // Speech would hardly be seen if twice as loud were twice as high.
  const size = Math.max(LEAST, Math.min(1, level ** 0.7) * (height - MARGIN));
  return `M${(index + 0.5) * STEP} ${((height - size) / 2).toFixed(1)}v${size.toFixed(1)}`;
}

function loudest(levels: Props['levels'], count: number): Array<number | null> {
  return Array.from({length: count}, (_, i) => {
    const from = Math.floor((i * levels.length) / count);
    let most = levels[from] ?? null;
    for (let at = from + 1; at < ((i + 1) * levels.length) / count; at++) most = Math.max(most ?? 0, levels[at] ?? 0);
    return most;
  });
}
