/*
 * Draws the dragged picture at the pointer's offset, moved there by a transform, and nothing while
 * no drag runs or its position is unknown.
 */
import styles from './drag-layer.module.css';
import type {TileDrag} from './tile-drag';

/** The picture of what is being dragged, under the pointer. */
export function DragLayer({dragging, currentOffset, img}: Pick<TileDrag, 'dragging' | 'currentOffset' | 'img'>) {
  if (!dragging || !currentOffset) return null;
  return (
    <div className={styles.layer}>
      <div style={{transform: `translate(${currentOffset.x}px, ${currentOffset.y}px)`}}>
        <img className={styles.picture} src={img ?? undefined} alt="" draggable={false} />
      </div>
    </div>
  );
}
