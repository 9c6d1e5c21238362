/*
 * Shows how many views the current project has, asked from a counting service once per project and
 * page. The outer component decides whether there is a project to count, the inner one fetches and
 * draws. Totals that arrived are kept in a map outside the components, so coming back to a project
 * needs no second request. A failed request is logged, leaves the counter hidden and is not
 * remembered.
 */
import {Eye} from 'lucide-react';
import {useEffect, useState} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {addresses} from '../../../ui/desktop/brand';
import {guiLog} from '../../../ui/desktop/gui-log';
import {useAppSelector} from '../../base/reducers/app-state';
import {defaultProjectId, isShowingProject, isUpdating} from '../../base/reducers/project-state';
import styles from '../../base/menu-bar/menu-bar.module.css';

/** Total views by project id, for as long as the page lives. */
const known = new Map<string, number>();

/** How often the shown project has been looked at, when it is one of the website's. */
export function ProjectViewCounter() {
  const id = useAppSelector(
    ({
      scratchGui: {
        projectState: {loadingState, projectId}
      }
    }) => (isShowingProject(loadingState) || isUpdating(loadingState) ? projectId : null)
  );
  const isCounted = addresses.viewCounter !== '' && id !== null && id !== '' && id !== defaultProjectId;
  // The key makes a new counter for each id, so its state cannot start with the total of the
  // project before.
  return isCounted && <Counter key={id} projectId={id} />;
}

function Counter({projectId}: {projectId: string}) {
  // Undefined means not known yet and draws nothing, while 0 is a total like others and is drawn.
  const [total, setTotal] = useState(known.get(projectId));
  const label = useIntl().formatMessage({id: 'zp.viewCounter.viewsLabel', defaultMessage: 'Views'});
  useEffect(() => {
    if (known.has(projectId)) return undefined;
    const request = new AbortController();
    fetchViews(projectId, request.signal)
      .then(views => {
        known.set(projectId, views);
        setTotal(views);
      })
      .catch(error => {
        // Leaving the project aborts the request, which rejects the promise as well. That is no
        // failure to log.
        if (!request.signal.aborted) guiLog.error('Failed to fetch view counter', error);
      });
    return () => request.abort();
  }, [projectId]);
  return (
    total !== undefined && (
      <span className={styles.fact} data-vn-item="__view-counter" title={label} aria-label={label} role="group">
        <Eye size={16} />
        <FormattedMessage
          id="zp.viewCounter.views"
          defaultMessage="{count, number} {count, plural, one {view} other {views}}"
          values={{count: total}}
        />
      </span>
    )
  );
}

async function fetchViews(projectId: string, signal: AbortSignal): Promise<number> {
  const response = await fetch(`${addresses.viewCounter}/api/scratch/${encodeURIComponent(projectId)}`, {signal});
  // A project that the service does not know counts as one without views.
  if (response.status === 404) return 0;
  if (!response.ok) throw new Error(`${response.status} ${response.statusText}`);
  const body = await response.json();
  if (typeof body !== 'object' || body === null) throw new Error('Invalid response');
  // Number(null) would be 0, so a missing total is turned into NaN and refused below.
  const total = body.total == null ? NaN : Number(body.total);
  if (!Number.isFinite(total)) throw new Error('Invalid total');
  return total;
}
