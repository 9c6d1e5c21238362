/*
 * Shows the commits as a graph with a list beside it, and the details of the selected one below.
 * History from useGit is laid out once per change, and the same rows feed the graph, the list and
 * the search for branch tips, so all agree on order. The selection belongs to the caller: rows
 * report an oid through onSelect and get the result back as a prop. Each row can also check its
 * commit out or save it as a file, both through run.
 */
import {Download, Undo2} from 'lucide-react';
import {useMemo, type CSSProperties} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {saveBlobAs} from '../../../../ui/desktop/save-blob-as';
import {showConfirm, whileOpen} from '../../../base/dialogs/simple-dialogs';
import {detachedLabel} from '../history/commit-graph';
import {checkoutCommit, readSnapshotAtCommit} from '../store';
import {CommitDetail} from './commit-detail';
import {layoutCommitGraph, type GraphRow} from './graph-layout';
import {Graph, graphWidth} from './graph';
import {BranchChip, formatDay, Row, Rows, subjectOf} from './pieces';
import {useGit} from './use-git';
import styles from './window.module.css';

/**
 * The satisfies clause checks each entry as a message yet keeps the keys known, so a misspelt key
 * does not compile.
 */
const texts = {
  heading: {id: 'vn.git.history.heading', defaultMessage: 'Commit history'},
  none: {id: 'vn.git.history.none', defaultMessage: 'No commits yet.'},
  restore: {id: 'vn.git.history.restore', defaultMessage: 'Restore this commit'},
  download: {id: 'vn.git.history.download', defaultMessage: 'Download as .sb3'},
  restoreConfirm: {
    id: 'vn.git.confirm.restoreDetach',
    defaultMessage:
      'Restoring this commit checks it out directly (detached HEAD): it will not belong to any branch, so you cannot push it and the History view will treat your next commit as detached — until you switch back to a branch. Continue?'
  },
  on: {id: 'vn.git.time.on', defaultMessage: 'on {date}'},
  justNow: {id: 'vn.git.time.justNow', defaultMessage: 'just now'},
  minutes: {id: 'vn.git.time.minutesAgo', defaultMessage: '{n} min ago'},
  hours: {id: 'vn.git.time.hoursAgo', defaultMessage: '{n} h ago'},
  days: {id: 'vn.git.time.daysAgo', defaultMessage: '{n} d ago'},
  months: {id: 'vn.git.time.monthsAgo', defaultMessage: '{n} mo ago'}
} satisfies Record<string, MessageDescriptor>;

interface HistoryPageProps {
  selected: string | null;
  onSelect: (oid: string) => void;
}

export function HistoryPage({selected, onSelect}: HistoryPageProps) {
  const {history} = useGit().state;
  const {formatMessage} = useIntl();
  // Only a new history object brings a new layout; one changed in place would leave the old graph
  // standing.
  const layout = useMemo(() => layoutCommitGraph(history.nodes, history.branchLogs, history.remoteBranches), [history]);
  const {rows} = layout;
  const tips = useMemo(() => findTips(rows), [rows]);
  // Undefined when nothing is selected or the oid is not among the rows, and then no details are
  // shown. Their key is the oid, so another commit starts them with fresh state.
  const shown = rows.find(({oid}) => oid === selected);
  // Hands the width of the drawing to the style sheet, 52px for two lanes. The cast is there
  // because CSSProperties does not know custom properties.
  const width = {'--graph': `${graphWidth(layout)}px`} as CSSProperties;
  return (
    <>
      <h2 className={styles.title}>
        <FormattedMessage {...texts.heading} />
      </h2>
      {rows.length ? (
        <div className={styles.history} style={width}>
          <Graph layout={layout} />
          <Rows label={formatMessage(texts.heading)}>
            {rows.map((row, i) => (
              <CommitRow
                key={row.oid}
                row={row}
                tips={tips}
                isFirst={selected ? row.oid === selected : i === 0}
                isSelected={row.oid === selected}
                onSelect={onSelect}
              />
            ))}
          </Rows>
        </div>
      ) : (
        <p className={styles.none}>
          <FormattedMessage {...texts.none} />
        </p>
      )}
      {shown && <CommitDetail key={shown.oid} row={shown} onSelect={onSelect} />}
    </>
  );
}

/** The newest commit of each branch. */
function findTips(rows: readonly GraphRow[]): Map<string, string> {
  const tips = new Map<string, string>();
  // The first row that names a branch wins and later ones do not replace it, so the result hangs
  // on row order. Rows a [main] and b [main, dev] give main → a and dev → b.
  for (const {oid, branches} of rows) for (const branch of branches) if (!tips.has(branch)) tips.set(branch, oid);
  return tips;
}

interface CommitRowProps {
  row: GraphRow;
  tips: ReadonlyMap<string, string>;
  /**
   * Gives the row the list's Tab stop: the selected row, or the top one while nothing is selected.
   */
  isFirst: boolean;
  isSelected: boolean;
  onSelect: (oid: string) => void;
}

function CommitRow({row: {oid, commit, branches}, tips, isFirst, isSelected, onSelect}: CommitRowProps) {
  const {state, vm, isBusy, run} = useGit();
  const {formatMessage} = useIntl();
  const describeTime = useRelativeTime();
  const {history, repo} = state;
  const {author} = commit;
  const restore = async (): Promise<void> => {
    // The order matters: the button's own label serves as the title, the longer text as the
    // question.
    const [title, question] = [texts.restore, texts.restoreConfirm].map(text => formatMessage(text));
    const isSure = await showConfirm(title, question, undefined, whileOpen(vm));
    // Nothing is checked out without a yes. The question is asked before run starts, so run covers
    // the checkout alone.
    if (isSure) await run(() => checkoutCommit({vm, oid}));
  };
  const download = (): void =>
    void run(async () => {
      // If the read fails, the line after it is not reached and no file is saved.
      const bytes = await readSnapshotAtCommit(oid);
      // The name carries the same seven characters of the oid that the row shows.
      saveBlobAs(`commit-${oid.slice(0, 7)}.sb3`, new Blob([bytes], {type: 'application/x.scratch.sb3'}));
    });
  return (
    <Row isFirst={isFirst} isSelected={isSelected} className={styles.commitRow} onOpen={() => onSelect(oid)}>
      <div className={styles.first}>
        <b>{subjectOf(commit.message)}</b>
        <span className={styles.branches}>
          {branches
            .filter(name => name !== detachedLabel)
            .map(name => (
              <BranchChip
                key={name}
                name={name}
                isRemote={history.remoteBranches.includes(name)}
                isCurrent={name === repo.branch}
                isOld={tips.get(name) !== oid}
              />
            ))}
        </span>
      </div>
      <div className={styles.second}>
        {author.name && `${author.name} · `}
        {describeTime(author.timestamp)} <code>{oid.slice(0, 7)}</code>
      </div>
      <div className={styles.actions}>
        {[
          {label: texts.restore, Icon: Undo2, act: restore},
          {label: texts.download, Icon: Download, act: download}
        ].map(({label, Icon, act}) => (
          <button
            key={label.id}
            type="button"
            className="icon-button"
            title={formatMessage(label)}
            aria-label={formatMessage(label)}
            disabled={isBusy}
            onClick={() => void act()}
          >
            <Icon size={16} />
          </button>
        ))}
      </div>
    </Row>
  );
}

/** What a unit is called, and how many seconds one has. */
const units = [
  {text: texts.months, length: 30 * 86_400},
  {text: texts.days, length: 86_400},
  {text: texts.hours, length: 3600},
  {text: texts.minutes, length: 60}
];
/**
 * Past this the date itself is shown. As 360 days are twelve units of 30, the months text never
 * gets beyond 11.
 */
const LONGEST = 360 * 86_400;

function useRelativeTime(): (seconds?: number) => string {
  const {formatMessage} = useIntl();
  // The clock is read when the returned function is called, so a shown time moves on only when its
  // row renders again.
  return seconds => {
    // A missing time and a time of 0 both give an empty text.
    if (!seconds) return '';
    const passed = Math.floor(Date.now() / 1000) - seconds;
    // A commit from a clock that runs ahead lies in the future, where "ago" would make no sense.
    if (passed < 0) return formatMessage(texts.on, {date: formatDay(seconds)});
    if (passed >= LONGEST) return formatDay(seconds);
    // Units run from longest to shortest, so the first that fits is the largest: 9000 seconds pass
    // over months and days, fit hours, and floor to 2. Below 60 none fits, which means just now.
    const unit = units.find(({length}) => passed >= length);
    return unit ? formatMessage(unit.text, {n: Math.floor(passed / unit.length)}) : formatMessage(texts.justNow);
  };
}
