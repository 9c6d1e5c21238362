/*
 * Passes the store's asset drag state to the drag layer as props.
 */
import {DragLayer} from '../../../ui/tiles/drag-layer';
import {useAppSelector} from '../../base/reducers/app-state';

export const AssetDragLayer = () => <DragLayer {...useAppSelector(state => state.scratchGui.assetDrag)} />;
