/*
 * Draws the shared drag layer from the store's `assetDrag` state.
 */
import {DragLayer} from '../../../ui/tiles/drag-layer';
import {useAppSelector} from '../../reducers/app-state';

export const AssetDragLayer = () => <DragLayer {...useAppSelector(state => state.scratchGui.assetDrag)} />;
