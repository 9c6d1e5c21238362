/*
 * Fills a bar to `progress`, a share from 0 to 1: 0.256 makes it 25.6% wide and is announced as
 * 26.
 */
import styles from './progress-bar.module.css';

export const ProgressBar = ({progress = 0, text = ''}: {progress?: number; text?: string}) => (
  <div className={styles.working} role="status">
    <div className="progress" role="progressbar" aria-valuenow={Math.round(progress * 100)} aria-label={text}>
      <span style={{width: `${progress * 100}%`}} />
    </div>
    <i>{text}</i>
  </div>
);
