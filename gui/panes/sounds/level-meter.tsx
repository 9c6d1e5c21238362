const BARS = 19;
const GAP = 2.5;
const GREEN = 11;
const YELLOW = 16;

/** Bars that light up from the bottom with the loudness, which goes from 0 to 1. */
export function LevelMeter({level, width, height}: {level: number; width: number; height: number}) {
  const barHeight = (height - 50) / BARS;
  return (
    <svg width={width} height={height} aria-hidden>
      {Array.from({length: Math.floor(BARS * Math.min(1, level))}, (_, i) => (
        <rect
          key={i}
          x="1"
          y={height - GAP / 2 - barHeight - i * (barHeight + GAP)}
          width={width - 2}
          height={barHeight}
          rx="3"
          fill={i < GREEN ? '#4cbf56' : i < YELLOW ? '#ffbf00' : '#ec5959'}
        />
      ))}
    </svg>
  );
}
