import {useAppSelector} from '../../reducers/app-state';
import styles from './drag-layer.module.css';

/** The picture of what is being dragged, under the pointer. */
export function AssetDragLayer() {
  const {dragging, currentOffset, img} = useAppSelector(state => state.scratchGui.assetDrag);
  if (!dragging || !currentOffset) return null;
  return (
    <div className={styles.layer}>
      <div style={{transform: `translate(${currentOffset.x}px, ${currentOffset.y}px)`}}>
        <img className={styles.picture} src={img ?? undefined} alt="" draggable={false} />
      </div>
    </div>
  );
}
