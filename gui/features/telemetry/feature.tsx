import {lazy, Suspense} from 'react';
import type {EditorProps} from '../../base/editor-props';
import type {Feature} from '../../base/feature';
import {useAppSelector} from '../../base/reducers/app-state';

const TelemetryWindow = lazy(() => import('./telemetry-window'));

/** Only a page around the editor can open the window, with the user's choice so far and what becomes of the next. */
const Overlay = (props: EditorProps) =>
  useAppSelector(state => state.scratchGui.modals.telemetryModal) && (
    <Suspense>
      <TelemetryWindow {...props} />
    </Suspense>
  );

export const telemetry: Feature = {Overlay};
