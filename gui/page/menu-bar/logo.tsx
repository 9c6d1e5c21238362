/**
 * Draws two block-like shapes in the current text colour, hidden from screen readers as
 * decoration.
 */
export const Logo = () => (
  <svg width="28" height="28" viewBox="0 0 32 32" fill="currentColor" aria-hidden="true">
    <path d="M5 8a4 4 0 0 1 4-4h3c0 3 5 3 5 0h6a4 4 0 0 1 4 4v5a4 4 0 0 1-4 4h-6c0 3-5 3-5 0H9a4 4 0 0 1-4-4z" />
    <path d="M5 21h7c0 3 5 3 5 0h6a4 4 0 0 1 4 4 4 4 0 0 1-4 4H9a4 4 0 0 1-4-4z" opacity=".6" />
  </svg>
);
