/*
 * Shows the backpack strip and its list, and connects them to the stored items. BackpackContents
 * holds the items and what is going on with them; the component subscribes to it, filters its
 * contents and draws a tile for each result. Actions flow the other way: drops go through save and
 * tiles through operations, both from useOperations, which call BackpackContents and then tell the
 * user how it went. Whether the panel is expanded is kept apart from whether the list is in the
 * page, since the list has to outlast the closing animation.
 */
import {useCallback, useEffect, useMemo, useRef, useState, useSyncExternalStore} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {useStore} from 'react-redux';
import {useLatest} from '../../../ui/hooks/use-latest';
import {NotificationSystem} from '../../../ui/notices/notification-system';
import {classes} from '../../../ui/styles/classes';
import {isAnimated} from '../../../ui/windows/window-animations';
import {updateCallbacks} from '../../base/commands/operations';
import {addBackpackItem} from './storage/add-item';
import {mainWorkspace} from '../../base/workspace/main-workspace';
import {positionBlocksInView} from '../../base/workspace/place-code';
import {closeAlertById, showAlert} from '../../base/reducers/alerts';
import {useAppDispatch, useAppSelector, useVm, type AppState} from '../../base/reducers/app-state';
import {isShowingProject} from '../../base/reducers/project-state';
import {BackpackContents} from './backpack-contents';
import {BackpackHeader, BackpackStatus, BackpackTools, describeError} from './backpack-panel';
import {getFilteredContents, type Filter} from './filter-items';
import {BackpackItemTile, type ItemOperations} from './item-tile';
import {ListEdge, ROWS_HEIGHT, useListHeight} from './list-height';
import {TileDrops, useScriptDrops} from './use-drops';
import styles from './backpack.module.css';

/** As long as the list takes to close. */
const CLOSING = 330;
/**
 * Milliseconds that the alert about a saved or added item stays.
 */
const NOTICE = 3000;

/** The strip below the tabs where the user keeps things for other projects. `host` says where they are stored. */
export function Backpack({host = ''}: {host?: string}) {
  // Made once per mounted component; a later change of `host` or of the address does not reach it.
  const [contents] = useState(() => new BackpackContents({host, ...readCredentials()}));
  // Both methods are handed over detached from their object, so they must work without being
  // called on it. React also needs `get` to return the same object until something changes, or it
  // renders without end.
  const state = useSyncExternalStore(contents.subscribe, contents.get);
  const [expanded, setExpanded] = useState(false);
  const isListed = useListed(expanded);
  const [filter, setFilter] = useState<Filter>('all');
  const [query, setQuery] = useState('');
  const items = useMemo(() => getFilteredContents(state.contents, filter, query), [state.contents, filter, query]);
  // A single id, so at most one tile is being renamed at a time.
  const [renamingId, setRenamingId] = useState<string | null>(null);
  const [height, setHeight] = useListHeight();
  // The place where drops count. It is the header while the panel is closed and the frame of the
  // list while it is open, so one ref serves both kinds of drops.
  const zone = useRef<HTMLDivElement>(null);
  const {operations, save} = useOperations(contents, setRenamingId, expanded);
  const [isOver, setOver] = useState(false);
  useScriptDrops({zone, save, onOver: setOver});

  const toggle = useLatest(() => {
    // Loads on opening, not on closing. The idle callback below may have called load already, so
    // load has to bear repeated calls.
    if (!expanded) void contents.load();
    setExpanded(!expanded);
    setRenamingId(null);
  });
  // The registered function looks up toggle.current when it is called, so it needs no new
  // registration each time `expanded` changes.
  useEffect(() => updateCallbacks({toggleBackpack: () => toggle.current()}), [toggle]);
  useEffect(() => contents.followOthers(), [contents]);
  // The project comes first.
  const isShown = useAppSelector(state => isShowingProject(state.scratchGui.projectState.loadingState));
  useEffect(() => {
    if (!isShown) return undefined;
    // Waits for an idle moment, but at most 5 seconds after the project is shown. If the project
    // is replaced or the panel unmounts before that, the load is called off.
    const handle = requestIdleCallback(() => void contents.load(), {timeout: 5000});
    return () => cancelIdleCallback(handle);
  }, [contents, isShown]);
  const search = (text: string): void => {
    setQuery(text);
    // The filter sees loaded items alone, so a search asks for the rest. While a load is running,
    // moreToLoad may still be out of date, hence the second condition. Blank text, as from the
    // clear button, loads nothing.
    if (text.trim() && (state.moreToLoad || state.loading)) void contents.loadMore(true);
  };

  return (
    <section className={styles['backpack-container']} data-backpack-container="">
      <TileDrops zone={zone} save={save} onOver={setOver} />
      {expanded && <ListEdge height={height} onResize={setHeight} />}
      <BackpackHeader
        zone={expanded ? undefined : zone}
        isOver={isOver && !expanded}
        count={state.contents.length}
        expanded={expanded}
        onToggle={host ? () => toggle.current() : undefined}
      >
        {expanded && (
          <BackpackTools
            filter={filter}
            onFilter={setFilter}
            query={query}
            onSearch={search}
            refreshing={state.loading}
            onRefresh={() => void contents.refresh()}
          />
        )}
      </BackpackHeader>
      {isListed && (
        <div
          ref={expanded ? zone : undefined}
          className={classes(styles.frame, isOver && styles['is-over'])}
          style={{height: expanded ? height : 0}}
          inert={!expanded}
          data-backpack-drop-zone="true"
        >
          <div className={classes(styles.list, height >= ROWS_HEIGHT && styles['is-rows'])} onWheel={scrollSideways}>
            <BackpackStatus
              state={state}
              hasItems={items.length > 0}
              isFiltered={filter !== 'all'}
              query={query}
              onClear={() => search('')}
            />
            {items.map(item => (
              <BackpackItemTile
                key={item.id}
                item={item}
                busy={state.busy.has(item.id)}
                renaming={item.id === renamingId}
                canRename={contents.canRename}
                operations={operations}
              />
            ))}
            {state.moreToLoad && !query.trim() && (
              <button type="button" className={`button ${styles.more}`} onClick={() => void contents.loadMore()}>
                <FormattedMessage id="gui.backpack.more" defaultMessage="More" />
              </button>
            )}
          </div>
        </div>
      )}
    </section>
  );
}

/** What the user does to items, and how he hears of it. */
function useOperations(contents: BackpackContents, onRenameStart: (id: string | null) => void, expanded: boolean) {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const store = useStore<AppState>();
  const intl = useIntl();
  const notice = useRef<ReturnType<typeof setTimeout>>(undefined);
  // After unmounting, no timer is left to dispatch.
  useEffect(() => () => clearTimeout(notice.current), []);
  const tell = useLatest((isDone: boolean, alert: string) => {
    // Read from the contents and not from the rendered state, which can lag behind right after a
    // save or insert. While the panel is expanded its status line gets the error, so a
    // notification is for the closed panel. A failure without an error stays silent.
    const {error} = contents.get();
    if (isDone) {
      // The last one counts its own time.
      clearTimeout(notice.current);
      dispatch(showAlert(alert));
      // With a second save 2 seconds after the first, the old timer would take the alert away
      // after 1 second; cleared, it closes 3 seconds after the second save.
      notice.current = setTimeout(() => dispatch(closeAlertById(alert)), NOTICE);
    } else if (error && !expanded) {
      NotificationSystem.show(describeError(error, intl), 'error', 0);
    }
  });
  const save = useCallback(
    async (make: Parameters<BackpackContents['save']>[0]) => tell.current(await contents.save(make), 'backpackSaved'),
    [contents, tell]
  );
  // Keeps its identity between renders, without which the memoized tiles would all render again
  // with each change of the panel.
  const operations = useMemo(
    (): ItemOperations => ({
      // Sprite, scroll position and size are taken now, and the returned function may run later. A
      // tile waits to see whether a click becomes a double click, and the item still goes to the
      // sprite that was open at the first click.
      prepareInsert(item) {
        const target = vm.editingTarget?.id;
        const {
          scratchGui: {workspaceMetrics},
          locales: {isRtl}
        } = store.getState();
        const view = target ? workspaceMetrics.targets[target] : undefined;
        const size = codeSize();
        const place = (blocks: any): any => positionBlocksInView(blocks, view, isRtl, size);
        return async () => {
          if (!target) return;
          // tell.current is looked up after the wait, so it goes by whether the panel is open by
          // then.
          const isAdded = await contents.insert(item, () => addBackpackItem(vm, item, target, place));
          tell.current(isAdded, 'backpackInserted');
        };
      },
      onDelete: item => void contents.delete(item),
      onRename: (item, name) => void contents.rename(item, name),
      onRenameStart
    }),
    [contents, vm, store, tell, onRenameStart]
  );
  return {operations, save};
}

/** The list stays while it closes. */
function useListed(expanded: boolean): boolean {
  const [isListed, setListed] = useState(expanded);
  // Set during the render, so the list is there in the same pass in which the panel opens.
  if (expanded && !isListed) setListed(true);
  useEffect(() => {
    // Closed and already gone: nothing to wait for.
    if (!expanded && !isListed) return undefined;
    // The blocks' controls find their place again.
    const settle = (): void => {
      setListed(expanded);
      window.dispatchEvent(new Event('resize'));
    };
    // Closing removes the list after 330 ms, or in the next task without animations. Opening again
    // before that clears the timer, and the list stays without being built anew.
    const timer = setTimeout(settle, isAnimated() ? CLOSING : 0);
    return () => clearTimeout(timer);
  }, [expanded, isListed]);
  return isListed;
}

/** Of the part of the code area beside the palette. */
function codeSize(): {width: number; height: number} | undefined {
  // Without a workspace there is no size, and the blocks are placed without one.
  const metrics = mainWorkspace()?.getMetrics();
  return metrics ? {width: metrics.viewWidth, height: metrics.viewHeight} : undefined;
}

/** A wheel turns up and down, a single row does not. */
function scrollSideways({currentTarget: list, deltaY, shiftKey}: React.WheelEvent): void {
  // Acts when the list has nothing to scroll vertically, as with a single row; with Shift the
  // browser scrolls sideways by itself.
  if (!shiftKey && list.scrollHeight <= list.clientHeight) list.scrollLeft += deltaY;
}

/** A backpack on a server belongs to somebody, whom the page's address names. */
function readCredentials(): {username: string | null; token: string | null} {
  // "?username=a%20b&token=x" gives "a%20b" for username. A name that is missing gives null, one
  // without a value gives an empty string.
  const read = (name: string): string | null => location.href.match(new RegExp(`[?&]${name}=([^&]*)`))?.[1] ?? null;
  const username = read('username');
  // decodeURIComponent throws on a broken escape such as "%E0%"; the name is then used as it
  // stands in the address.
  try {
    return {username: username && decodeURIComponent(username), token: read('token')};
  } catch {
    return {username, token: read('token')};
  }
}
