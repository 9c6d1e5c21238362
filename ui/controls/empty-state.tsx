import {SearchX, type LucideIcon} from 'lucide-react';
import type {ReactNode} from 'react';
import {pageText} from '../locales/page-text';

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

/** It can stand in a root of its own, which has no formatter. */
export const EmptySearch = ({query, onClear}: {query: string; onClear: () => void}) => (
  <EmptyState
    icon={SearchX}
    title={pageText({id: 'ui.emptySearch', defaultMessage: 'Nothing found for “{query}”'}, {query})}
  >
    <button type="button" className="button" onClick={onClear}>
      {pageText({id: 'ui.searchField.clear', defaultMessage: 'Clear search'})}
    </button>
  </EmptyState>
);
