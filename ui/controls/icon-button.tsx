import type {LucideIcon} from 'lucide-react';

/** A button that is only its icon; the title says what it does. */
export const IconButton = ({icon: Icon, title, onClick}: {icon: LucideIcon; title: string; onClick: () => void}) => (
  <button type="button" className="icon-button" title={title} aria-label={title} onClick={onClick}>
    <Icon size={16} />
  </button>
);
