/*
 * Keeps the state of the cards window: which deck is open, at which step, where the window lies
 * and whether it is folded. Activating a deck starts it afresh, while closing only hides the
 * window, so deck, step and place survive until it is viewed again.
 */
import {reducerTable} from './reducer-table';

export interface CardsState {
  visible: boolean;
  activeDeckId: string | null;
  step: number;
  /** Where the user dragged the window; 0, 0 is the place it starts at. */
  x: number;
  y: number;
  expanded: boolean;
  dragging: boolean;
}

export const initialState: CardsState = {
  visible: false,
  activeDeckId: null,
  step: 0,
  x: 0,
  y: 0,
  expanded: true,
  dragging: false
};

const PREFIX = 'scratch-gui/cards/';

export default reducerTable(initialState, {
  [`${PREFIX}ACTIVATE_DECK`]: (state, {activeDeckId}) => ({
    ...state,
    activeDeckId,
    step: 0,
    x: 0,
    y: 0,
    expanded: true,
    visible: true
  }),
  // Has no upper bound, since the number of steps is not known here: the caller must not go past
  // the last one.
  [`${PREFIX}NEXT_STEP`]: state => (state.activeDeckId === null ? state : {...state, step: state.step + 1}),
  // Step 0 is the first, and going back from there returns the same state.
  [`${PREFIX}PREV_STEP`]: state =>
    state.activeDeckId === null || state.step === 0 ? state : {...state, step: state.step - 1},
  [`${PREFIX}CLOSE_CARDS`]: state => ({...state, visible: false}),
  [`${PREFIX}VIEW_CARDS`]: state => ({...state, visible: true}),
  [`${PREFIX}SHRINK_EXPAND_CARDS`]: state => ({...state, expanded: !state.expanded}),
  // Takes the new position itself, not the distance moved.
  [`${PREFIX}DRAG_CARD`]: (state, {x, y}) => ({...state, x, y}),
  [`${PREFIX}START_DRAG`]: state => ({...state, dragging: true}),
  [`${PREFIX}END_DRAG`]: state => ({...state, dragging: false})
});

export const activateDeck = (activeDeckId: string) => ({type: `${PREFIX}ACTIVATE_DECK`, activeDeckId});
export const nextCardStep = () => ({type: `${PREFIX}NEXT_STEP`});
export const prevCardStep = () => ({type: `${PREFIX}PREV_STEP`});
export const closeCards = () => ({type: `${PREFIX}CLOSE_CARDS`});
export const shrinkExpandCards = () => ({type: `${PREFIX}SHRINK_EXPAND_CARDS`});
export const dragCard = (x: number, y: number) => ({type: `${PREFIX}DRAG_CARD`, x, y});
export const startCardDrag = () => ({type: `${PREFIX}START_DRAG`});
export const endCardDrag = () => ({type: `${PREFIX}END_DRAG`});
