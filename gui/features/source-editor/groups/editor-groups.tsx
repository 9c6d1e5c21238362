/*
 * Lays the groups out in rows from the top, in the order of the list within a row, and draws
 * nothing while loading has brought no files yet.
 */
import {useBench} from '../use-workbench';
import {EditorGroup} from './editor-group';
import styles from './groups.module.css';

export function EditorGroups() {
  const {groups} = useBench(state => state.layout);
  const isLoading = useBench(state => state.isLoading && state.files.length === 0);
  if (isLoading) return null;
  const rows = [...new Set(groups.map(({row}) => row))].sort((a, b) => a - b);
  return rows.map(row => (
    <div key={row} className={styles.row}>
      {groups.map(group => group.row === row && <EditorGroup key={group.id} group={group} />)}
    </div>
  ));
}
