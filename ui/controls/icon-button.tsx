import type {LucideIcon} from 'lucide-react';

interface IconButtonProps {
  icon: LucideIcon;
  title: string;
  onClick: () => void;
  size?: number;
  /** Of a button that stays pressed. */
  isPressed?: boolean;
}

/** A button that is only its icon; the title says what it does. */
export const IconButton = ({icon: Icon, title, onClick, size = 16, isPressed}: IconButtonProps) => (
  <button
    type="button"
    className="icon-button"
    title={title}
    aria-label={title}
    aria-pressed={isPressed}
    onClick={onClick}
  >
    <Icon size={size} />
  </button>
);
