/*
 * Shows the help topics in a modal: a search field and the topics by category at the left, the
 * chosen topic at the right. The search text is local state, while the chosen topic id comes from
 * the store. A click on a topic or a change of the search dispatches openHelpModal, and the new id
 * comes back through the selector. On each render the topics are filtered anew, and the one to
 * show is worked out from that result and the id.
 */
import {useEffect, useRef, useState} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {EmptySearch} from '../../../ui/controls/empty-state';
import {SearchField} from '../../../ui/controls/search-field';
import {
  Sidebar,
  SidebarContent,
  SidebarGroup,
  SidebarGroupHeader,
  SidebarItem,
  SidebarLayout
} from '../../../ui/windows/modal-sidebar';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {closeModal, openHelpModal} from '../../base/reducers/modals';
import {categories, findTopics, isChinese, textsOf, type Category} from '../../base/topic';
import {topics} from './topics';
import styles from './help.module.css';

const messages = defineMessages({
  title: {id: 'vn.help.title', defaultMessage: 'Help'},
  search: {id: 'vn.help.searchPlaceholder', defaultMessage: 'Search help'}
});

/** Topics to read and to search. The chosen one stands in the store, where other parts of the editor ask for one. */
export default function HelpWindow() {
  const {formatMessage} = useIntl();
  const locale = useAppSelector(state => state.locales.locale);
  const dispatch = useAppDispatch();
  // A missing entry becomes null, so undefined and null do not count as two different choices in
  // the comparison below.
  const chosen = useAppSelector(state => state.scratchGui.modals.helpEntry ?? null);
  const [query, setQuery] = useState('');
  const search = useRef<HTMLInputElement>(null);
  // The empty dependency list makes this run after mounting and not on later renders, so choosing
  // a topic does not pull the focus back into the search field.
  useEffect(() => search.current?.focus(), []);
  // Holds the choice of the previous render, so that a change in the store can be told from a
  // render caused by typing.
  const [lastChosen, setLastChosen] = useState(chosen);
  const found = findTopics(topics, query, locale);
  // State is set during rendering here, so React renders again at once with the new values instead
  // of first showing the old ones. Setting lastChosen makes the condition false the next time;
  // without it the component would render without end. Example: the query "dragon" finds nothing
  // and "scripts" is asked for; the query becomes empty, all topics are found and "scripts" is
  // shown. A click in the sidebar picks a topic already found, so the query stays.
  if (chosen !== lastChosen) {
    setLastChosen(chosen);
    // Asked for from elsewhere: the search must not hide it.
    if (chosen && !found.some(({id}) => id === chosen)) setQuery('');
  }
  // Without a choice, or when the chosen topic is not among those found, the first one found is
  // shown. It is undefined only when nothing is found, and then the empty state appears.
  const shown = found.find(({id}) => id === chosen) ?? found.at(0);
  const find = (text: string): void => {
    setQuery(text);
    // Opens help with no topic id, so that an earlier choice gives way to the first match. When
    // the choice turns null, the check above leaves the query as typed.
    dispatch(openHelpModal());
  };
  // The content pane has the topic id as its key, so React mounts it afresh for another topic and
  // no state of the previous page, such as its scroll position, is carried over.
  return (
    <WindowedModal
      id="helpModal"
      centered
      contentLabel={formatMessage(messages.title)}
      width={880}
      height={620}
      minWidth={520}
      minHeight={400}
      onRequestClose={() => dispatch(closeModal('helpModal'))}
    >
      <SidebarLayout>
        <Sidebar
          ariaLabel={formatMessage(messages.title)}
          width="wide"
          className={styles.topics}
          header={
            <SearchField
              ref={search}
              className={styles.search}
              placeholder={formatMessage(messages.search)}
              value={query}
              onChange={find}
            />
          }
        >
          {(Object.keys(categories) as Category[]).map(category => {
            // Filtering keeps the order of the found topics within a category, while the
            // categories follow the order of their keys. A category without matches renders
            // nothing, not even its header.
            const group = found.filter(topic => topic.category === category);
            return (
              group.length > 0 && (
                <SidebarGroup key={category}>
                  <SidebarGroupHeader label={isChinese(locale) ? categories[category] : category} />
                  {group.map(topic => (
                    <SidebarItem
                      key={topic.id}
                      label={textsOf(topic, locale).title}
                      selected={topic === shown}
                      onClick={() => dispatch(openHelpModal(topic.id))}
                    />
                  ))}
                </SidebarGroup>
              )
            );
          })}
        </Sidebar>
        <SidebarContent key={shown?.id} className={styles.topic}>
          {shown ? <TopicPage {...textsOf(shown, locale)} /> : <EmptySearch query={query} onClear={() => find('')} />}
        </SidebarContent>
      </SidebarLayout>
    </WindowedModal>
  );
}

/**
 * Takes what textsOf returns as its props, so the language is already settled here. The text of a
 * step is its React key, so no two steps of one topic may be the same.
 */
const TopicPage = ({title, short, howTo}: ReturnType<typeof textsOf>) => (
  <>
    <h2>{title}</h2>
    <p>{short}</p>
    <h3 className="section">
      <FormattedMessage id="vn.help.steps" defaultMessage="Steps" />
    </h3>
    <ol>
      {howTo.map(step => (
        <li key={step}>{step}</li>
      ))}
    </ol>
  </>
);
