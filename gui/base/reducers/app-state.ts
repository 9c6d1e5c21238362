import {useDispatch, useSelector, type TypedUseSelectorHook} from 'react-redux';
import type {PaintState} from '../../../paint/state/types';
import type {GuiState} from './root-reducer';
import type {LocalesState} from './locales';

/** The whole store. `scratchPaint` is empty until the paint editor loads. */
export interface AppState {
  locales: LocalesState;
  scratchGui: GuiState;
  scratchPaint: Partial<PaintState>;
}

export const useAppSelector: TypedUseSelectorHook<AppState> = useSelector;
export const useAppDispatch = useDispatch;

/** The virtual machine of the page. */
export const useVm = () => useAppSelector(state => state.scratchGui.vm);
