/*
 * Shows the active tutorial as a card that can be dragged, shrunk and leafed through. Which
 * tutorial, which step and where the card is all come from the store; buttons and drags dispatch
 * actions, and the card is drawn again from the result. Positions pass through the functions of
 * card-place, which keep the card within reach and turn its own coordinates into those of the
 * window.
 */
import {ArrowLeft, ArrowRight, CircleHelp, Maximize2, Minimize2, X, type LucideIcon} from 'lucide-react';
import {useEffect, useRef, useState, type PointerEvent, type ReactNode} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {useChange} from '../../../ui/hooks/use-change';
import {classes} from '../../../ui/styles/classes';
import {followPointer} from '../../../ui/windows/pointer-drag';
import {decks, type Deck, type DeckStep} from './decks';
import {stepPicture} from './content/step-pictures';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {
  activateDeck,
  closeCards,
  dragCard,
  endCardDrag,
  nextCardStep,
  prevCardStep,
  shrinkExpandCards,
  startCardDrag
} from '../../base/reducers/cards';
import {openModal} from '../../base/reducers/modals';
import {inWindow, placeOf, withinReach} from './card-place';
import styles from './tutorial-card.module.css';

const messages = defineMessages({
  next: {id: 'vn.cards.next', defaultMessage: 'Next step'},
  previous: {id: 'vn.cards.previous', defaultMessage: 'Previous step'}
});

/** Of the links to other tutorials, the first ones. */
const MOST_LINKS = 2;

/** The id of the title, which names the card. */
const HEADING = 'tutorial-heading';

/** A tutorial over the editor, one step at a time. */
export default function TutorialCard() {
  const {activeDeckId, step: at, expanded, x, y} = useAppSelector(state => state.scratchGui.cards);
  const dispatch = useAppDispatch();
  const page = usePageSize();
  useChange(page, () => {
    // 0, 0 means that nobody has moved the card. placeOf finds its place anew for each size, so it
    // must not be replaced by real coordinates.
    if (x === 0 && y === 0) return;
    // In a window 1000 wide, a card at x 1384 comes back to 400 + 1000 - 160 = 1240. Its left edge
    // is then at 840, and 160 pixels of it can be seen.
    const near = withinReach({x, y}, page);
    if (near.x !== x || near.y !== y) dispatch(dragCard(near.x, near.y));
  });
  const card = useRef<HTMLElement>(null);
  // Depends on the tutorial alone, so going from step to step leaves the focus on the arrows. The
  // card can take it because of its tabIndex of -1.
  useEffect(() => {
    // Whoever has chosen it by keyboard would have to pass the whole editor first.
    if (document.activeElement?.matches(':focus-visible')) card.current?.focus({preventScroll: true});
  }, [activeDeckId]);
  const deck = activeDeckId === null ? undefined : decks[activeDeckId];
  const step = deck?.steps[at];
  // No tutorial, an unknown id and a step past the end all come here. It has to stay below the
  // hooks, which React needs in the same number at each render.
  if (!step) return null;
  // What is drawn, which may differ from the x and y of the store. An expanded card that nobody
  // has moved, in a window 900 high, gets 692, 472 and so stands at left 292, top 520.
  const place = placeOf({x, y}, expanded, page);
  const showAll = (): void => {
    dispatch(openModal('tipsLibrary'));
    dispatch(closeCards());
  };
  const startDrag = (event: PointerEvent<HTMLElement>): void => {
    // Only the main mouse button or a touch drags. A press on one of the header's buttons must
    // remain a click.
    if (event.button !== 0 || (event.target as Element).closest('button')) return;
    dispatch(startCardDrag());
    followPointer(
      event.currentTarget,
      event.nativeEvent,
      (dx, dy) => {
        // place is still that of the render in which the drag began, so the distances are added to
        // the start. Adding them to x and y would make a card that was never moved jump, as these
        // are 0 there.
        const {x: newX, y: newY} = placeOf({x: place.x + dx, y: place.y + dy}, expanded, page);
        dispatch(dragCard(newX, newY));
      },
      () => dispatch(endCardDrag())
    );
  };
  return (
    <article
      ref={card}
      className={classes(styles.card, !expanded && styles.shrunk)}
      style={inWindow(place)}
      tabIndex={-1}
      aria-labelledby={HEADING}
    >
      <header onPointerDown={startDrag}>
        <HeaderButton icon={CircleHelp} onClick={showAll}>
          <FormattedMessage id="gui.cards.all-tutorials" defaultMessage="Tutorials" />
        </HeaderButton>
        <span className={styles.pips}>
          {deck.steps.length > 1 && deck.steps.map((_, i) => <i key={i} className={i === at ? styles.active : ''} />)}
        </span>
        <HeaderButton icon={expanded ? Minimize2 : Maximize2} onClick={() => dispatch(shrinkExpandCards())}>
          {expanded ? (
            <FormattedMessage id="gui.cards.shrink" defaultMessage="Shrink" />
          ) : (
            <FormattedMessage id="gui.cards.expand" defaultMessage="Expand" />
          )}
        </HeaderButton>
        <HeaderButton icon={X} onClick={() => dispatch(closeCards())}>
          <FormattedMessage id="gui.cards.close" defaultMessage="Close" />
        </HeaderButton>
      </header>
      {expanded && (
        <>
          <div className={styles.step}>
            {step.deckIds ? (
              <DeckLinks ids={step.deckIds} onShowAll={showAll} />
            ) : (
              <ImageStep deck={deck} step={step} />
            )}
            {step.trackingPixel}
          </div>
          {at < deck.steps.length - 1 && <Arrow isNext onClick={() => dispatch(nextCardStep())} />}
          {at > 0 && <Arrow onClick={() => dispatch(prevCardStep())} />}
        </>
      )}
    </article>
  );
}

interface HeaderButtonProps {
  icon: LucideIcon;
  onClick: () => void;
  children: ReactNode;
}

/**
 * It has to be a real button element: startDrag recognizes it by that and does not begin a drag.
 */
const HeaderButton = ({icon: Icon, onClick, children}: HeaderButtonProps) => (
  <button type="button" onClick={onClick}>
    <Icon size={16} />
    {children}
  </button>
);

/** The editor plays no videos: the tutorial's own picture stands in for one. */
function ImageStep({deck, step}: {deck: Deck; step: DeckStep}) {
  const locale = useAppSelector(state => state.locales.locale);
  // A picture is looked up in the user's language, then in English. If there is neither, the title
  // stands alone.
  const [title, picture] = step.video ? [deck.name, deck.img] : [step.title, stepPicture(step.image, locale)];
  return (
    <>
      <h2 id={HEADING} aria-live="polite">
        {title}
      </h2>
      {picture && <img src={picture} alt="" draggable={false} />}
    </>
  );
}

/**
 * Shows the last step's links. An id without a tutorial gets no button, and hasOwn keeps inherited
 * names such as "toString" from passing for one.
 */
function DeckLinks({ids, onShowAll}: {ids: readonly string[]; onShowAll: () => void}) {
  const dispatch = useAppDispatch();
  return (
    <>
      <h2 id={HEADING}>
        <FormattedMessage id="gui.cards.more-things-to-try" defaultMessage="More things to try!" />
      </h2>
      <div className={styles.decks}>
        {ids
          .slice(0, MOST_LINKS)
          .filter(id => Object.hasOwn(decks, id))
          .map(id => (
            <button key={id} type="button" onClick={() => dispatch(activateDeck(id))}>
              <img src={decks[id].img} alt="" draggable={false} />
              <span>{decks[id].name}</span>
            </button>
          ))}
      </div>
      <button type="button" className="button" onClick={onShowAll}>
        <FormattedMessage id="gui.cards.see-more" defaultMessage="See more" />
      </button>
    </>
  );
}

/**
 * The card leaves out the arrow that would lead past either end: of 7 steps, the first has no
 * "previous" and the seventh no "next".
 */
function Arrow({isNext = false, onClick}: {isNext?: boolean; onClick: () => void}) {
  // The button holds only an icon, so this text is both its tooltip and its name for screen
  // readers.
  const label = useIntl().formatMessage(isNext ? messages.next : messages.previous);
  const Icon = isNext ? ArrowRight : ArrowLeft;
  const side = isNext ? styles.next : styles.previous;
  return (
    <>
      <i className={classes(styles.edge, side)} />
      <button type="button" className={classes(styles.arrow, side)} title={label} aria-label={label} onClick={onClick}>
        <Icon size={20} />
      </button>
    </>
  );
}

/**
 * Gives the inner size of the window and renders the card again when that changes, which is what
 * lets the card be brought back within reach.
 */
function usePageSize(): {width: number; height: number} {
  const [size, setSize] = useState({width: innerWidth, height: innerHeight});
  useEffect(() => {
    const update = (): void => setSize({width: innerWidth, height: innerHeight});
    window.addEventListener('resize', update);
    return () => window.removeEventListener('resize', update);
  }, []);
  return size;
}
