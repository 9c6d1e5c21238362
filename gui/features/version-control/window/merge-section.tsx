import {GitMerge} from 'lucide-react';
import {useState} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {SelectMenu} from '../../../../ui/controls/select-menu';
import {showCodeTab} from '../../../base/code-tab';
import {getDefaultAuthor} from '../history/author';
import type {Resolutions} from '../history/merge';
import {applyMerge, previewMerge, startMerge} from '../store';
import {Path} from './pieces';
import {useGit} from './use-git';
import styles from './window.module.css';

const texts = {
  heading: {id: 'vn.git.branches.merge', defaultMessage: 'Merge'},
  from: {id: 'vn.git.branches.mergeFrom', defaultMessage: 'Merge from…'},
  preview: {id: 'vn.git.branches.preview', defaultMessage: 'Preview'},
  help: {id: 'vn.git.branches.conflictHelp', defaultMessage: 'Resolve conflicts by choosing a side for each file:'},
  clean: {id: 'vn.git.branches.clean', defaultMessage: 'No conflicts: everything goes together.'},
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

/** Brings another branch into the current one. Those of remotes can be merged, too: a pull only moves forward. */
export function MergeSection() {
  const {state, vm, isBusy, run, fail, close} = useGit();
  const {formatMessage} = useIntl();
  const [theirs, setTheirs] = useState('');
  const [conflicts, setConflicts] = useState<string[] | null>(null);
  const [resolutions, setResolutions] = useState<Resolutions>({});
  const {branches, repo, history} = state;
  const ours = repo.branch ?? '';
  const others = [...branches, ...history.remoteBranches].filter(name => name !== ours);

  const choose = (name: string): void => {
    setTheirs(name);
    setConflicts(null);
    setResolutions({});
  };
  const preview = () =>
    run(async () => {
      setResolutions({});
      const found = await previewMerge({ours, theirs});
      setConflicts(found.conflicts);
      return found;
    });
  const options = {vm, ours, theirs, resolutions, author: getDefaultAuthor()};
  const apply = async (): Promise<void> => {
    // One side of each conflict will be gone: nobody should find that out afterwards.
    if (!conflicts && (await preview())?.conflicts.length !== 0) return;
    if (await run(() => applyMerge(options))) choose('');
  };
  const resolveInEditor = (): void =>
    void run(async () => {
      const {whole, clean, conflicts: found} = await previewMerge({ours, theirs});
      if (!clean && whole.length === found.length) {
        setConflicts(found);
        fail(formatMessage(texts.onlyWhole));
        return;
      }
      const {merged} = await startMerge(options);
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
      {conflicts && (
        <p className={`hint ${styles.help}`}>
          <FormattedMessage {...(conflicts.length ? texts.help : texts.clean)} />
        </p>
      )}
      {conflicts && conflicts.length > 0 && (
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
