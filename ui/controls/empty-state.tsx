import type {LucideIcon} from 'lucide-react';
import type {ReactNode} from 'react';

interface EmptyStateProps {
  icon: LucideIcon;
  /** What is so. */
  title: ReactNode;
  /** What to do, and at most one button for it. */
  hint?: ReactNode;
  children?: ReactNode;
}

export const EmptyState = ({icon: Icon, title, hint, children}: EmptyStateProps) => (
  <div className="empty">
    <Icon aria-hidden />
    <b>{title}</b>
    {hint && <p>{hint}</p>}
    {children}
  </div>
);
