/*
 * Shows which two sides are being merged and how many files have conflicts, and hands the choice
 * between commit and abort to the workbench.
 */
import {GitMerge} from 'lucide-react';
import {FormattedMessage} from 'react-intl';
import {messages} from './messages';
import {useBench, useWorkbench} from './use-workbench';
import styles from './source-editor.module.css';

export function MergeBanner() {
  const workbench = useWorkbench();
  const merge = useBench(state => state.merge);
  // Disables both buttons while the workbench is at work, so that a commit and an abort can't be
  // started on top of each other from here.
  const isBusy = useBench(state => state.isBusy);
  // Comes after all hooks, because React needs the same hooks in each render.
  if (!merge) return null;
  const {ours, theirs, conflicts} = merge;
  return (
    <div className={styles['merge-banner']} role="status">
      <GitMerge size={18} />
      <p>
        <b>
          <FormattedMessage {...messages.mergeBanner} values={{ours, theirs}} />
        </b>{' '}
        <FormattedMessage {...messages.mergeBannerHelp} values={{count: conflicts.length}} />
      </p>
      <button
        type="button"
        className="button button-primary"
        disabled={isBusy}
        onClick={() => void workbench.commitMerge()}
      >
        <FormattedMessage {...messages.commitMerge} />
      </button>
      <button type="button" className="button" disabled={isBusy} onClick={() => void workbench.abortMerge()}>
        <FormattedMessage {...messages.abort} />
      </button>
    </div>
  );
}
