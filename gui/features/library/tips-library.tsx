/*
 * Offers the tutorials in the library window and starts the chosen one. The decks are filtered,
 * and each becomes an item with its name as plain text, because search and tiles work on strings.
 * A tutorial bound to another project opens that project in a new tab; the others start here.
 */
import {isValidElement, useMemo, type ReactNode} from 'react';
import {defineMessages, useIntl, type IntlShape, type MessageDescriptor} from 'react-intl';
import {APP_NAME} from '../../../ui/desktop/brand';
import {isDesktopApp} from '../../../ui/desktop/is-desktop-app';
import {decks, type Deck} from '../tutorials/decks';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {activateDeck} from '../../base/reducers/cards';
import {closeModal} from '../../base/reducers/modals';
import {LibraryComponent} from './library';
import {tutorialTags} from './tags';

const messages = defineMessages({title: {id: 'gui.tipsLibrary.tutorials', defaultMessage: 'Choose a Tutorial'}});

interface Tutorial {
  id: string;
  name: string;
  tags: readonly string[];
  deck: Deck;
}

/** The tutorials; the chosen one begins at its first card. */
export default function TipsLibrary() {
  const dispatch = useAppDispatch();
  const intl = useIntl();
  const projectId = useAppSelector(state => state.scratchGui.projectState.projectId);
  // Names depend on the language, so the list is made anew when `intl` changes.
  const data = useMemo(
    () =>
      Object.entries(decks)
        .filter(([, deck]) => isOffered(deck))
        .map(([id, deck]): Tutorial => ({id, name: textOf(deck.name, intl), tags: deck.tags ?? [], deck})),
    [intl]
  );
  // The address of a project carries `urlId`, which falls back to the id of the deck.
  const start = ({id, deck: {requiredProjectId, urlId = id}}: Tutorial): void => {
    // Compared as text, so a project id held as the number 104 matches '104'.
    if (!requiredProjectId || requiredProjectId === String(projectId)) dispatch(activateDeck(id));
    else window.open(`${location.origin}/projects/${requiredProjectId}/editor?tutorial=${urlId}`, '_blank');
  };
  return (
    <LibraryComponent
      id="tipsLibrary"
      title={messages.title}
      data={data}
      tags={tutorialTags}
      picturesOf={({deck}) => [deck.img]}
      look="featured"
      onItemSelected={start}
      onRequestClose={() => dispatch(closeModal('tipsLibrary'))}
    />
  );
}

/** The application has no projects of the website, and shows only steps that explain themselves. */
const isOffered = ({hidden, requiredProjectId, steps}: Deck): boolean =>
  !hidden && (!isDesktopApp() || (!requiredProjectId && steps.some(({title}) => title)));

/** Names may be messages, which the search has to read. */
function textOf(name: ReactNode, intl: IntlShape): string {
  // Of an element only the props are read, as a message, so the name has to be the message element
  // itself and not one wrapped around it.
  if (!isValidElement<MessageDescriptor>(name)) return String(name);
  return intl.formatMessage(name.props, {APP_NAME});
}
