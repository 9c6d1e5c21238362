/*
 * Adds the tutorials to the editor: a menu command that opens their library, and the card of the
 * chosen one over the editor. The two meet only in the store, where the library's modal and the
 * state of the cards are kept.
 */
import {GraduationCap} from 'lucide-react';
import {lazyComponent} from '../../../ui/controls/lazy-component';
import {tellNotLoaded} from '../../base/dialogs/not-loaded';
import type {Feature} from '../../base/feature';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {closeCards} from '../../base/reducers/cards';
import {openModal} from '../../base/reducers/modals';

const TutorialCard = lazyComponent(() => import('./tutorial-card'));

/** A stage that fills the window is for playing. */
function Overlay() {
  const dispatch = useAppDispatch();
  const isShown = useAppSelector(({scratchGui: {cards, mode}}) => cards.visible && !mode.isFullScreen);
  return (
    isShown && (
      <TutorialCard
        onNotLoaded={error => {
          // Closing it in the store as well keeps a card that could not load from counting as
          // visible.
          tellNotLoaded(error);
          dispatch(closeCards());
        }}
      />
    )
  );
}

export const tutorials: Feature = {
  commands: [
    {
      id: 'tutorials',
      menu: ['edit', 4, 2],
      icon: GraduationCap,
      label: {id: 'gui.menuBar.tutorialsLibrary', defaultMessage: 'Tutorials'},
      run: ({store}) => store.dispatch(openModal('tipsLibrary'))
    }
  ],
  Overlay
};
