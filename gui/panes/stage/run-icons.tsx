/**
 * Draws the green flag and the stop sign as inline SVG with fixed colours. Both scale from a view
 * box of 24 units to the given size and are hidden from assistive technology, so a button around
 * them needs a label.
 */
interface IconProps {
  size?: number;
  className?: string;
}

export const GreenFlagIcon = ({size = 24, className}: IconProps) => (
  <svg viewBox="0 0 24 24" width={size} height={size} className={className} aria-hidden>
    <path d="M5 3v18" stroke="#2f7d3b" strokeWidth="2.6" strokeLinecap="round" />
    <path
      d="M6 4c4-2 7 2 13 0v10c-6 2-9-2-13 0z"
      fill="#4cbf56"
      stroke="#2f7d3b"
      strokeWidth="1.6"
      strokeLinejoin="round"
    />
  </svg>
);

export const StopIcon = ({size = 24, className}: IconProps) => (
  <svg viewBox="0 0 24 24" width={size} height={size} className={className} aria-hidden>
    <path
      d="M8.3 3h7.4L21 8.3v7.4L15.7 21H8.3L3 15.7V8.3z"
      fill="#ec5959"
      stroke="#b83535"
      strokeWidth="1.6"
      strokeLinejoin="round"
    />
  </svg>
);
