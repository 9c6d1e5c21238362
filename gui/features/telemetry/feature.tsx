import {lazyComponent} from '../../../ui/controls/lazy-component';
import {tellNotLoaded} from '../../base/dialogs/not-loaded';
import type {EditorProps} from '../../base/editor-props';
import type {Feature} from '../../base/feature';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {closeModal} from '../../base/reducers/modals';

const TelemetryWindow = lazyComponent(() => import('./telemetry-window'));

/** Only a page around the editor can open the window, with the user's choice so far and what becomes of the next. */
function Overlay(props: EditorProps) {
  const dispatch = useAppDispatch();
  const isOpen = useAppSelector(state => state.scratchGui.modals.telemetryModal);
  return (
    isOpen && (
      <TelemetryWindow
        {...props}
        onNotLoaded={error => {
          tellNotLoaded(error);
          dispatch(closeModal('telemetryModal'));
        }}
      />
    )
  );
}

export const telemetry: Feature = {Overlay};
