/**
 * Draws icons for sound effects from one path each on a grid of 24 by 24; the lines take the text
 * colour around them, and size only scales the drawing.
 */
interface IconProps {
  size?: number;
}

const soundIcon =
  (path: string) =>
  ({size = 24}: IconProps) => (
    <svg
      viewBox="0 0 24 24"
      width={size}
      height={size}
      fill="none"
      stroke="currentColor"
      strokeWidth="2"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden
    >
      <path d={path} />
    </svg>
  );

export const FadeInIcon = soundIcon('M3 20 21 5v15z');
export const FadeOutIcon = soundIcon('M21 20 3 5v15z');
export const ReverseIcon = soundIcon('M4 12h16M10 6l-6 6 6 6M20 7v10');
export const EchoIcon = soundIcon('M4 4v16M9.5 7v10M15 9.5v5M20 11.5v1');
