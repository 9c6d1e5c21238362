/*
 * Creates the Redux store of the page, fills it from the wrapper's props and the detected
 * language, and puts the store and the translated texts around the inner component. Props shape
 * the state once, while the store is built; later changes of the player and full screen props
 * arrive as dispatched actions. The store is also handed to code outside React, through
 * setPageStore and the window.
 */
import {useEffect, useRef, useState} from 'react';
import {IntlProvider} from 'react-intl';
import {Provider} from 'react-redux';
import {combineReducers, createStore, type Reducer, type Store} from 'redux';
import {AddonHooks} from '../../base/addon-hooks';
import {setPageStore} from '../../base/page-store';
import {chosenLanguage, detectLocale, formattingLocale, supportedLocales} from '../../../ui/locales/languages';
import {setPageMessages} from '../../../ui/locales/page-text';
import {useChange} from '../../../ui/hooks/use-change';
import {useAppDispatch, useAppSelector, type AppState} from '../../base/reducers/app-state';
import {setFullScreen, setPlayer} from '../../base/reducers/editor/mode';
import {ScratchPaintReducer} from '../../../paint/loader';
import locales, {initialState as localesInitialState, initLocale, selectLocale} from '../../base/reducers/locales';
import scratchGui, {
  guiInitialState,
  guiMiddleware,
  initEmbedded,
  initFullScreen,
  initPlayer,
  initTelemetryModal,
  type GuiState
} from '../../base/reducers/root-reducer';
import type {EditorProps, EditorWrapper} from '../../base/editor-props';

/** Creates the page's store and offers it, and the texts of its language, to everything below. */
export const AppStateHOC: EditorWrapper = Inner =>
  function AppStateWrapper(props) {
    // isFullScreen and isPlayerOnly are taken out here and not passed to Inner, which finds them
    // in the store.
    const {isFullScreen = false, isPlayerOnly = false, onSetLanguage, ...others} = props;
    // The initializer form builds the store once per mount, during the first render and so before
    // anything below can ask for it.
    const [store] = useState(() => createAppStore(props));
    const isFirst = useRef(true);
    useEffect(() => {
      if (!isFirst.current) store.dispatch(setPlayer(isPlayerOnly));
    }, [store, isPlayerOnly]);
    useEffect(() => {
      if (!isFirst.current) store.dispatch(setFullScreen(isFullScreen));
      // Effects run in the order they are written, so this must stay in the last one. Cleared
      // earlier, the flag would let the first run dispatch values that the store was already built
      // with.
      isFirst.current = false;
    }, [store, isFullScreen]);
    return (
      <Provider store={store}>
        <Messages onSetLanguage={onSetLanguage}>
          <Inner {...others} />
        </Messages>
      </Provider>
    );
  };

function Messages({children, onSetLanguage}: Pick<EditorProps, 'children' | 'onSetLanguage'>) {
  const {locale, messages} = useAppSelector(state => state.locales);
  const dispatch = useAppDispatch();
  useChange(locale, newLocale => onSetLanguage?.(newLocale));
  useEffect(
    () =>
      chosenLanguage.subscribe((_, isOwn) => {
        // Only a choice that was not made here leads to a dispatch; the language is then detected
        // afresh.
        if (!isOwn) dispatch(selectLocale(detectLocale(Object.keys(supportedLocales))));
      }),
    [dispatch]
  );
  useEffect(() => {
    document.documentElement.lang = locale;
  }, [locale]);
  return (
    // Texts that a language lacks show in English; that is no error.
    <IntlProvider locale={formattingLocale(locale)} messages={messages} onError={() => {}}>
      {children}
    </IntlProvider>
  );
}

function createAppStore(props: EditorProps): Store<AppState> {
  const locale = detectLocale(Object.keys(supportedLocales));
  const combined = combineReducers({
    locales,
    scratchGui,
    scratchPaint: ScratchPaintReducer
  }) as unknown as Reducer<AppState>;
  const reducer: Reducer<AppState> = (before, action) => {
    const after = combined(before, action);
    // Addons see each action with the state before and after it, but cannot replace the result.
    // This runs inside the reducer, where Redux throws if a listener dispatches to the store.
    AddonHooks.appStateReducer(action, before, after);
    return after;
  };
  const store = createStore(
    reducer,
    {
      locales: locale === 'en' ? localesInitialState : initLocale(localesInitialState, locale),
      scratchGui: adjusted(props),
      scratchPaint: {}
    },
    guiMiddleware as never
  ) as Store<AppState>;
  setPageStore(store);
  // A function and not the messages themselves, so texts follow a later change of language.
  setPageMessages(() => store.getState().locales.messages);
  window.ReduxStore = store;
  return store;
}

function adjusted({isFullScreen, isPlayerOnly, isEmbedded, showTelemetryModal}: EditorProps): GuiState {
  // Each step works on the result of the one before, with embedding last. For example,
  // isFullScreen, showTelemetryModal and isEmbedded together give
  // initEmbedded(initFullScreen(guiInitialState)): the telemetry modal is left out in full screen
  // and in the player.
  let state = guiInitialState;
  if (isFullScreen) state = initFullScreen(state);
  if (isPlayerOnly) state = initPlayer(state);
  if (showTelemetryModal && !isFullScreen && !isPlayerOnly) state = initTelemetryModal(state);
  return isEmbedded ? initEmbedded(state) : state;
}
