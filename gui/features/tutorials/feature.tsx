import {GraduationCap} from 'lucide-react';
import {lazy, Suspense} from 'react';
import type {Feature} from '../../base/feature';
import {useAppSelector} from '../../base/reducers/app-state';
import {openModal} from '../../base/reducers/modals';

const TutorialCard = lazy(() => import('./tutorial-card'));

/** A stage that fills the window is for playing. */
const Overlay = () =>
  useAppSelector(({scratchGui: {cards, mode}}) => cards.visible && !mode.isFullScreen) && (
    <Suspense>
      <TutorialCard />
    </Suspense>
  );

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
