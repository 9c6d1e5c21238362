import {SearchX, type LucideIcon} from 'lucide-react';
import type {ReactNode} from 'react';
import {FormattedMessage} from 'react-intl';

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

export const EmptySearch = ({query, onClear}: {query: string; onClear: () => void}) => (
  <EmptyState
    icon={SearchX}
    title={<FormattedMessage id="ui.emptySearch" defaultMessage="Nothing found for “{query}”" values={{query}} />}
  >
    <button type="button" className="button" onClick={onClear}>
      <FormattedMessage id="ui.searchField.clear" defaultMessage="Clear search" />
    </button>
  </EmptyState>
);
