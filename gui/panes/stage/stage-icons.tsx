/**
 * Draws small pictures of a page layout. layoutIcon takes the path of the filled part and returns
 * a component, so the icons share one frame and take their colour from the surrounding text.
 */
interface IconProps {
  size?: number;
}

/** A page whose filled part is the stage. */
const layoutIcon =
  (stage: string) =>
  ({size = 20}: IconProps) => (
    <svg viewBox="0 0 24 24" width={size} height={size} fill="none" stroke="currentColor" strokeWidth="2" aria-hidden>
      <rect x="3" y="4" width="18" height="16" rx="3" />
      <path d={stage} fill="currentColor" stroke="none" />
    </svg>
  );

/**
 * The filled part begins at 14, 10 and 7 of 24 units, so it grows from icon to icon.
 */
export const SmallStageIcon = layoutIcon('M14 5h5.5a.5.5 0 0 1 .5.5V11a1 1 0 0 1-1 1h-5z');
export const LargeStageIcon = layoutIcon('M10 5h9.5a.5.5 0 0 1 .5.5V15a1 1 0 0 1-1 1H10z');
export const FullStageIcon = layoutIcon('M7 5h12.5a.5.5 0 0 1 .5.5V17a1 1 0 0 1-1 1H7z');
