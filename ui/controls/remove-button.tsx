import {X, type LucideIcon} from 'lucide-react';
import {endDoubleClick} from '../../common/double-clicks';

interface RemoveButtonProps {
  title: string;
  onClick: () => void;
  icon?: LucideIcon;
  size?: number;
  /** For screen readers, where the title does not say what goes. */
  label?: string;
  className?: string;
  disabled?: boolean;
}

/** Takes the entry away that it stands in, without a question. */
export const RemoveButton = ({icon: Icon = X, size = 16, label, className, onClick, ...others}: RemoveButtonProps) => (
  <button
    type="button"
    {...others}
    className={className ?? 'icon-button'}
    aria-label={label ?? others.title}
    onClick={() => {
      // The next entry moves under the pointer.
      endDoubleClick();
      onClick();
    }}
  >
    <Icon size={size} />
  </button>
);
