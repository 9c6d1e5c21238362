/*
 * Shows the restore points and the interval of the automatic ones, and turns clicks into calls on
 * the page's shared controller. List, error and interval live in the controller's state, which the
 * window reads by subscription, so that a change there redraws it. The list is fetched when the
 * window opens and dropped when it closes. Restoring and deleting pass through a question here
 * first, because the controller does not ask; creating, exporting and refreshing go to it
 * directly.
 */
import {CloudOff, History, Plus, RefreshCw, Trash2, TriangleAlert} from 'lucide-react';
import {useEffect, useSyncExternalStore} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {useStore} from 'react-redux';
import {TYPE_MANUAL, type RestorePoint} from '../../../storage/restore-point-metadata';
import {useAppDispatch, type AppState} from '../../base/reducers/app-state';
import {closeRestorePointModal} from '../../base/reducers/modals';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {SelectMenu} from '../../../ui/controls/select-menu';
import {Spinner} from '../../../ui/controls/spinner';
import {formatLoadSize} from '../../../common/size-text';
import {confirmDeletion, showConfirm, whileOpen} from '../../base/dialogs/simple-dialogs';
import {openText} from '../../base/open-text';
import {getInstance} from '../../base/rooms/current';
import {hasWorkToLose, mayReplaceProject} from '../load-project';
import {RestorePointRow} from './row';
import {restorePoints as controller, type RestorePointsState} from './controller';
import {shownTitle} from './shown-title';
import styles from '../project-windows.module.css';

/**
 * With satisfies, each entry is checked as a message while the exact keys stay known, so that a
 * misspelt key fails to compile.
 */
const messages = {
  title: {id: 'zp.restorePoints.title', defaultMessage: 'Restore Points'},
  never: {id: 'zp.restorePoints.never', defaultMessage: 'Never'},
  everyMinute: {id: 'zp.restorePoints.1minute', defaultMessage: 'Every minute'},
  minutes: {id: 'zp.restorePoints.minutes', defaultMessage: 'Every {n} minutes'},
  everyMs: {id: 'zp.restorePoints.everyMs', defaultMessage: 'Every {n}ms'},
  refresh: {id: 'zp.restorePoints.refresh', defaultMessage: 'Refresh'},
  automatic: {id: 'zp.restorePoints.automaticHeading', defaultMessage: 'Automatic restore points'},
  confirmTitle: {id: 'zp.restorePoints.confirmTitle', defaultMessage: 'Confirm'},
  confirmLoad: {
    id: 'zp.restorePoints.confirmLoad',
    defaultMessage: 'You have unsaved changes. Replace existing project?'
  },
  confirmDelete: {
    id: 'zp.restorePoints.confirmDelete',
    defaultMessage: 'Are you sure you want to delete "{projectTitle}"? This cannot be undone.'
  },
  confirmDeleteAll: {
    id: 'zp.restorePoints.confirmDeleteAll',
    defaultMessage: 'Are you sure you want to delete ALL restore points? This cannot be undone.'
  }
} satisfies Record<string, MessageDescriptor>;

const MINUTE = 60_000;
/**
 * The controller takes any negative interval as off; this is the one that the menu sets.
 */
const NEVER = -1;
const intervals = [MINUTE, 5 * MINUTE, 10 * MINUTE, 15 * MINUTE, 30 * MINUTE, NEVER];

/** The list of restore points, and how often one is made. */
export default function RestorePointModal() {
  // React compares snapshots by identity. The controller replaces its state object with each
  // change and otherwise hands out the same one; a change made in place would not be drawn.
  const state = useSyncExternalStore(controller.subscribe, () => controller.state);
  const store = useStore<AppState>();
  const dispatch = useAppDispatch();
  const intl = useIntl();
  const {formatMessage} = intl;
  // The same call does two things, by the flag of this window in the store. While it is set,
  // refresh fetches the list; once the window has been closed, refresh only empties the state, so
  // that the list is not kept in memory.
  useEffect(() => {
    void controller.refresh();
    return () => void controller.refresh();
  }, []);

  const restore = async (point: RestorePoint): Promise<void> => {
    const [title, question] = [messages.confirmTitle, messages.confirmLoad].map(message => formatMessage(message));
    // The restore point that is made of the present project has no text that waits.
    const mustAsk = hasWorkToLose(store.getState()) || openText()?.isWaiting();
    const isMeant = whileOpen(store.getState().scratchGui.vm);
    // In a connected room mayReplaceProject decides alone, and mustAsk plays no part. Elsewhere
    // the question comes up only if there is something to lose: without unsaved work or waiting
    // text, the restore goes ahead at once.
    const isAgreed = getInstance()?.isConnected
      ? await mayReplaceProject(store)
      : !mustAsk || (await showConfirm(title, question, undefined, isMeant));
    // No closing is needed here: the controller closes the window itself, after checking once more
    // that a project is showing.
    if (isAgreed) await controller.restore(point);
  };
  /** Without a point, all of them. */
  const remove = async (point?: RestorePoint): Promise<void> => {
    // The title goes through the same translation as in the row, so that the question names the
    // point as the user sees it.
    const question = point
      ? formatMessage(messages.confirmDelete, {projectTitle: shownTitle(point.title, intl)})
      : formatMessage(messages.confirmDeleteAll);
    // An undefined id makes the controller delete all points, so a missing point must be meant
    // that way by the caller.
    if (await confirmDeletion(formatMessage(messages.confirmTitle), question)) await controller.remove(point?.id);
  };

  // The footer appears only under a loaded list that has entries. Its button calls remove through
  // an arrow function: passed directly, remove would take the click event for a point and ask the
  // wrong question before deleting everything.
  return (
    <WindowedModal
      id="restorePointModal"
      contentLabel={formatMessage(messages.title)}
      width={680}
      height={560}
      minWidth={500}
      minHeight={420}
      centered
      onRequestClose={() => dispatch(closeRestorePointModal())}
    >
      <div className={styles['restore-points']}>
        <IntervalRow interval={state.interval} />
        <Toolbar state={state} />
        <List state={state} onRestore={restore} onRemove={remove} />
        {!state.isLoading && !state.error && state.restorePoints.length > 0 && (
          <footer>
            <FormattedMessage id="zp.restorePoints.size2" defaultMessage="Shared assets are counted once." />
            <button type="button" className="button button-quiet" onClick={() => void remove()}>
              <Trash2 size={16} />
              <FormattedMessage id="zp.restorePoints.deleteAll" defaultMessage="Delete all" />
            </button>
          </footer>
        )}
      </div>
    </WindowedModal>
  );
}

function IntervalRow({interval}: {interval: number}) {
  const {formatMessage} = useIntl();
  const label = (value: number): string => {
    // Has to come before the lookup below: -1 is among the intervals too and would be rounded to 0
    // minutes.
    if (value === NEVER) return formatMessage(messages.never);
    if (value === MINUTE) return formatMessage(messages.everyMinute);
    // 300000 is listed and gives "Every 5 minutes"; 45000 is not and gives "Every 45000ms", since
    // rounding would misstate it.
    return intervals.includes(value)
      ? formatMessage(messages.minutes, {n: Math.round(value / MINUTE)})
      : formatMessage(messages.everyMs, {n: value});
  };
  // The present interval is added to the choices, so that a stored value outside the list still
  // has an option to match. The Set drops it if it is listed: 60000 leaves six options, 45000
  // makes seven. The menu works with strings, hence the conversion both ways.
  return (
    <>
      <div className={styles.interval}>
        <span>
          <b>
            <FormattedMessage {...messages.automatic} />
          </b>
          <FormattedMessage
            id="zp.restorePoints.automaticDescription"
            defaultMessage="Local recovery snapshots. Keep separate backups too."
          />
        </span>
        <SelectMenu
          align="right"
          ariaLabel={formatMessage(messages.automatic)}
          value={String(interval)}
          options={[...new Set([...intervals, interval])].map(value => ({value: String(value), label: label(value)}))}
          onChange={value => controller.setInterval(Number(value))}
        />
      </div>
      {interval < 0 && (
        <p className={styles.warning}>
          <CloudOff size={16} />
          <FormattedMessage
            id="zp.restorePoints.off"
            defaultMessage="Automatic restore points are off. Manual restore points are still available."
          />
        </p>
      )}
    </>
  );
}

/**
 * The summary is left out during loading and after an error, because a refresh empties the list
 * first and the count would read 0. Making a point sets isLoading as well, which keeps both
 * buttons from starting more work meanwhile.
 */
function Toolbar({state: {isLoading, error, restorePoints, totalSize}}: {state: RestorePointsState}) {
  const refresh = useIntl().formatMessage(messages.refresh);
  return (
    <div className={styles.toolbar}>
      <h2>
        <FormattedMessage id="zp.restorePoints.savedHeading" defaultMessage="Saved versions" />
      </h2>
      <span>
        {!isLoading && !error && (
          <FormattedMessage
            id="zp.restorePoints.summary"
            defaultMessage="{count, plural, one {# restore point} other {# restore points}} · {size}"
            values={{count: restorePoints.length, size: formatLoadSize(totalSize)}}
          />
        )}
      </span>
      <button
        type="button"
        className="icon-button"
        title={refresh}
        aria-label={refresh}
        disabled={isLoading}
        onClick={() => controller.refresh()}
      >
        <RefreshCw size={16} />
      </button>
      <button
        type="button"
        className="button button-primary"
        disabled={isLoading}
        onClick={() => controller.create(TYPE_MANUAL)}
      >
        <Plus size={16} />
        <FormattedMessage id="zp.restorePoints.create" defaultMessage="Create" />
      </button>
    </div>
  );
}

/**
 * Export has no callback here: it replaces and deletes nothing, so it needs no question and goes
 * straight to the controller.
 */
interface ListProps {
  state: RestorePointsState;
  onRestore: (point: RestorePoint) => void;
  onRemove: (point: RestorePoint) => void;
}

function List({state: {isLoading, error, restorePoints, exporting}, onRestore, onRemove}: ListProps) {
  // The order of these cases matters. An error comes first, since the list beside it may be empty
  // or out of date. Trying again clears the error, so that the spinner follows.
  if (error) {
    return (
      <div className={`empty ${styles.state}`} role="alert">
        <TriangleAlert />
        <b>
          <FormattedMessage id="zp.restorePoints.listError" defaultMessage="Restore points could not be loaded" />
        </b>
        <p>{error}</p>
        <button type="button" className="button" onClick={() => controller.refresh()}>
          <RefreshCw size={16} />
          <FormattedMessage id="zp.restorePoints.retry" defaultMessage="Try again" />
        </button>
      </div>
    );
  }
  // Must be checked before the empty list: a refresh empties the list while it loads, and the user
  // would be told that there are no points.
  if (isLoading) {
    return (
      <div className={`empty ${styles.state}`} role="status">
        <Spinner />
        <FormattedMessage id="zp.restorePoints.loading" defaultMessage="Loading restore points…" />
      </div>
    );
  }
  if (restorePoints.length === 0) {
    return (
      <div className={`empty ${styles.state}`}>
        <History />
        <b>
          <FormattedMessage id="zp.restorePoints.empty" defaultMessage="No restore points yet" />
        </b>
        <p>
          <FormattedMessage
            id="zp.restorePoints.emptyDescription"
            defaultMessage="Create one now or keep working until the next automatic snapshot."
          />
        </p>
      </div>
    );
  }
  // The rows keep the order of the state, newest first. Exports are tracked by id, so several can
  // run at once and each holds back only the buttons of its own row; a refresh does not reset
  // them.
  return (
    <div className={styles.list}>
      <table>
        <thead>
          <tr>
            <th>
              <FormattedMessage id="zp.restorePoints.projectColumn" defaultMessage="Project" />
            </th>
            <th>
              <FormattedMessage id="zp.restorePoints.typeColumn" defaultMessage="Type" />
            </th>
            <th>
              <FormattedMessage id="zp.restorePoints.createdColumn" defaultMessage="Created" />
            </th>
            <th>
              <FormattedMessage id="zp.restorePoints.sizeColumn" defaultMessage="Size" />
            </th>
            <th />
          </tr>
        </thead>
        <tbody>
          {restorePoints.map(point => (
            <RestorePointRow
              key={point.id}
              point={point}
              isExporting={exporting.includes(point.id)}
              onRestore={() => onRestore(point)}
              onExport={() => controller.export(point.id)}
              onRemove={() => onRemove(point)}
            />
          ))}
        </tbody>
      </table>
    </div>
  );
}
