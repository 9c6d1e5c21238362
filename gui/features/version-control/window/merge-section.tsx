/*
 * Lets the user pick a branch, preview its merge into the current one, choose a side for each
 * conflict, and then apply the merge or carry it on in the editor. The chosen branch, the preview
 * found for it and the sides picked belong together, so a new choice clears the other two.
 * Previewing, applying and starting a merge go through run, and while isBusy holds the menu and
 * the action buttons are disabled. A merge that is done clears the choice.
 */
import {GitMerge} from 'lucide-react';
import {useState} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {SelectMenu} from '../../../../ui/controls/select-menu';
import {showCodeTab} from '../../../base/code-tab';
import {getDefaultAuthor} from '../history/author';
import type {Resolutions} from '../history/merge';
import {applyMerge, previewMerge, startMerge, type MergePreview} from '../store';
import {problemText} from '../tree-interface';
import {Path} from './pieces';
import {useGit} from './use-git';
import styles from './window.module.css';

const texts = {
  heading: {id: 'vn.git.branches.merge', defaultMessage: 'Merge'},
  from: {id: 'vn.git.branches.mergeFrom', defaultMessage: 'Merge from…'},
  preview: {id: 'vn.git.branches.preview', defaultMessage: 'Preview'},
  help: {id: 'vn.git.branches.conflictHelp', defaultMessage: 'Resolve conflicts by choosing a side for each file:'},
  clean: {id: 'vn.git.branches.clean', defaultMessage: 'No conflicts: everything goes together.'},
  problems: {
    id: 'vn.git.branches.problems',
    defaultMessage: 'The merged text has errors. Until they are mended, your project stays as it is:'
  },
  ours: {id: 'vn.git.branches.ours', defaultMessage: 'Ours'},
  theirs: {id: 'vn.git.branches.theirs', defaultMessage: 'Theirs'},
  apply: {id: 'vn.git.branches.apply', defaultMessage: 'Apply merge'},
  resolve: {id: 'vn.git.branches.resolveInEditor', defaultMessage: 'Resolve in editor'},
  onlyWhole: {
    id: 'vn.git.error.binaryConflicts',
    defaultMessage: 'Only binary files conflict here; pick a side for each file instead.'
  }
} satisfies Record<string, MessageDescriptor>;
const sides = ['ours', 'theirs'] as const;

/**
 * A merge may be free of conflicts and still yield text with errors, so both are asked. No preview
 * at all counts as not sound.
 */
const isSound = (merge?: MergePreview): boolean => merge?.clean === true && !merge.problems.length;

/** Brings another branch into the current one. Those of remotes can be merged, too: a pull only moves forward. */
export function MergeSection() {
  const {state, vm, isBusy, run, fail, close} = useGit();
  const {formatMessage} = useIntl();
  const [theirs, setTheirs] = useState('');
  const [found, setFound] = useState<MergePreview | null>(null);
  // Side by path. A path without an entry shows 'ours' as pressed, so an untouched conflict has no
  // entry here.
  const [resolutions, setResolutions] = useState<Resolutions>({});
  // Before a preview both lists are empty, so the parts that show them need no check of their own.
  const {conflicts = [], problems = []} = found ?? {};
  const {branches, repo, history} = state;
  // Without a current branch there is nothing to merge into, and the menu is disabled.
  const ours = repo.branch ?? '';
  const others = [...branches, ...history.remoteBranches].filter(name => name !== ours);

  const choose = (name: string): void => {
    setTheirs(name);
    // A preview left from another branch would let apply go ahead without showing the conflicts of
    // this one.
    setFound(null);
    setResolutions({});
  };
  const preview = () =>
    run(async () => {
      // Sides picked for an earlier preview must not carry over to the new one.
      setResolutions({});
      const next = await previewMerge({ours, theirs});
      setFound(next);
      // State set here is seen only at the next render, so apply needs the preview as a result.
      return next;
    });
  const options = {vm, ours, theirs, resolutions, author: getDefaultAuthor()};
  const apply = async (): Promise<void> => {
    // One side of each conflict will be gone: nobody should find that out afterwards.
    if (!found && !isSound(await preview())) return;
    // Unless run gives a truthy result, the branch, the preview and the sides stay for another
    // try.
    if (await run(() => applyMerge(options))) choose('');
  };
  const resolveInEditor = (): void =>
    void run(async () => {
      const next = await previewMerge({ours, theirs});
      // Stops when each conflict is over a whole file, as nothing is left to edit: 2 conflicts
      // with 2 whole end here, 3 with 2 go on to the editor.
      if (!next.clean && next.whole.length === next.conflicts.length) {
        // Brings up the buttons for choosing sides. Unlike preview, this keeps the sides already
        // picked.
        setFound(next);
        fail(formatMessage(texts.onlyWhole));
        return;
      }
      const {merged} = await startMerge(options);
      // Nothing was left to resolve, so the window stays open, as after apply. Otherwise it closes
      // and gives way to the code tab.
      if (merged) return choose('');
      close();
      showCodeTab();
    });
  return (
    <>
      <h3 className="section">
        <GitMerge size={16} />
        <FormattedMessage {...texts.heading} />
      </h3>
      <div className={styles.lineUp}>
        <SelectMenu
          className={styles.grow}
          ariaLabel={formatMessage(texts.from)}
          options={['', ...others].map(value => ({value, label: value || formatMessage(texts.from)}))}
          value={theirs}
          disabled={isBusy || !ours}
          onChange={choose}
        />
        <button type="button" className="button" disabled={isBusy || !theirs} onClick={() => void preview()}>
          <FormattedMessage {...texts.preview} />
        </button>
      </div>
      {found && (conflicts.length > 0 || isSound(found)) && (
        <p className={`hint ${styles.help}`}>
          <FormattedMessage {...(conflicts.length ? texts.help : texts.clean)} />
        </p>
      )}
      {conflicts.length > 0 && (
        <ul className={styles.list}>
          {conflicts.map(path => (
            <li key={path}>
              <Path path={path} />
              <span className="toggles is-text" role="group" aria-label={path}>
                {sides.map(side => (
                  <button
                    key={side}
                    type="button"
                    aria-pressed={(resolutions[path] ?? 'ours') === side}
                    onClick={() => setResolutions({...resolutions, [path]: side})}
                  >
                    <FormattedMessage {...texts[side]} />
                  </button>
                ))}
              </span>
            </li>
          ))}
        </ul>
      )}
      {problems.length > 0 && (
        <>
          <p className={`hint ${styles.help}`}>
            <FormattedMessage {...texts.problems} />
          </p>
          <ul className={styles.list}>
            {Array.from(new Set(problems.map(problemText)), text => (
              <li key={text}>{text}</li>
            ))}
          </ul>
        </>
      )}
      {theirs && (
        <div className={`${styles.lineUp} ${styles.help}`}>
          <button type="button" className="button button-primary" disabled={isBusy} onClick={() => void apply()}>
            <FormattedMessage {...texts.apply} />
          </button>
          <button type="button" className="button" disabled={isBusy} onClick={resolveInEditor}>
            <FormattedMessage {...texts.resolve} />
          </button>
        </div>
      )}
    </>
  );
}
