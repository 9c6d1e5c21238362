/*
 * Connects the editor with the desktop application through the bridge that its window offers.
 * Functions are registered on the bridge for the application to call, and changes of title, file,
 * full screen and unsaved work are reported to it from the store. Messages from the application's
 * own pages come back through one window listener. Without a bridge the calls to it fall away, yet
 * the wrapper still opens the first project, keeps the username and shows the addon settings.
 * Cloud variables have a hook of their own, apart from the wrapper.
 */
import {useEffect, useMemo} from 'react';
import {useStore} from 'react-redux';
import type {EditorPreload, OpenViewMessage} from '../../../common/desktop-bridge';
import {requestSettingsPage} from '../../features/settings-window/first-page';
import {toWebUrl} from '../../../platform/desktop-runtime/addresses';
import {addresses} from '../../../ui/desktop/brand';
import {DesktopCloudProvider} from '../../opening-and-saving/cloud-variables/between-windows';
import {closeWindowOf, isFromOwnPage, openInAppWindow} from '../../base/desktop/in-app-window';
import {promptLabels} from '../../base/desktop/prompt-labels';
import {openText} from '../../base/open-text';
import {keepUnsavedWork, whenShowing} from '../../opening-and-saving/load-project';
import {openInitialProject} from '../../opening-and-saving/open-initial-project';
import {pageText} from '../../../ui/locales/page-text';
import {setting} from '../../../ui/preferences/setting';
import {useChange} from '../../../ui/hooks/use-change';
import {useLatest} from '../../../ui/hooks/use-latest';
import {WindowManager} from '../../../ui/windows/window-manager';
import {useAppDispatch, useAppSelector, useVm, type AppState} from '../../base/reducers/app-state';
import {openRestorePointModal, openSettingsModal} from '../../base/reducers/modals';
import {setUsername} from '../../base/reducers/zp';
import type {AboutEntry, EditorWrapper, SecurityOverrides} from '../../base/editor-props';

/**
 * Opening the window and renaming it after a change of language both find it by this id, so they
 * must use the same one.
 */
const ADDONS_WINDOW = 'addonSettings';
const storedUsername = setting({key: 'zp:username', default: 'player', read: name => name});

/**
 * Clipboard reading and notifications are granted without a question, and location is refused
 * without one.
 */
const desktopSecurityManager: SecurityOverrides = {
  canReadClipboard: async () => true,
  canNotify: async () => true,
  canGeolocate: async () => false
};

/** The page loads the file that it was started with once, however often the wrapper mounts. */
let isInitialFileTaken = false;

/** Ties the editor to the window that the desktop application gave it. In a plain browser there is no bridge. */
export const DesktopHOC: EditorWrapper = Inner =>
  function DesktopWrapper(props) {
    const bridge = window.EditorPreload;
    const dispatch = useAppDispatch();
    const vm = useVm();
    const store = useStore<AppState>();
    const locale = useAppSelector(state => state.locales.locale);
    const username = useAppSelector(state => state.scratchGui.zp.username);
    const title = useAppSelector(state => state.scratchGui.projectTitle);
    const latestTitle = useLatest(title);
    // More than a lookup: readStrings also tells the bridge the language and sets the labels of
    // prompts, so it has to run again when the locale changes.
    const strings = useMemo(() => readStrings(bridge, locale), [bridge, locale]);
    const open = useMemo(() => bridge && appWindows(bridge, strings), [bridge, strings]);

    useEffect(() => {
      // Brings the stored name into the store on mount; the useChange on username further down
      // writes later changes back.
      dispatch(setUsername(storedUsername.get()));
    }, [dispatch]);

    useEffect(() => {
      // Text still being edited is applied first, so that the saved data contains it. The refused
      // list holds the addresses answered with no: answers of a: true and b: false give [b]. The
      // title comes from a ref, so a new title needs no new registration.
      bridge?.setExportForPackager(async () => {
        await openText()?.apply();
        return {
          name: latestTitle.current,
          data: await vm.saveProjectSb3('arraybuffer'),
          refused: [...vm.extensionManager.answers].flatMap(([address, isAllowed]) => (isAllowed ? [] : [address]))
        };
      });
    }, [bridge, vm, latestTitle]);

    useEffect(() => {
      bridge?.setKeepWork(() => keepUnsavedWork(store));
    }, [bridge, store]);

    useEffect(() => {
      if (!bridge) return;
      bridge.setMayLoadInSandbox(url => vm.extensionManager.mayLoadInSandbox(url));
      vm.extensionManager.answerTo = mark => bridge.answerTo(mark);
    }, [bridge, vm]);

    useEffect(() => {
      if (isInitialFileTaken) return;
      isInitialFileTaken = true;
      // The listener is added only after the first project has been dealt with, so that loading it
      // does not report the file as closed. A failure is swallowed on the way, and the listener is
      // added then as well. Loads caused by version control keep the file.
      void openInitialProject(bridge, store)
        .then(() => whenShowing(store))
        .catch(() => {})
        .then(() => {
          // A reload opens the window's first file again, but not once another project has taken its place.
          vm.on('PROJECT_LOADED', () => {
            if (vm.lastLoad.cause !== 'version control') void bridge?.closedFile();
          });
        });
    }, [bridge, store, vm]);

    // A view that is not handled by name is looked up among the application windows, and does
    // nothing if it is not there or there is no bridge.
    useWindowMessages(bridge, ({vnOpenWindow: view, page}) => {
      if (view === 'restorePoints') dispatch(openRestorePointModal());
      else if (view === 'addons') openAddonSettings(titleOfAddons(strings));
      else if (view !== 'settings') open?.[view]?.();
      else {
        // The page is requested before the modal is opened, so the request is in place when the
        // modal appears.
        if (typeof page === 'string') requestSettingsPage(page);
        dispatch(openSettingsModal());
        WindowManager.bringToFront('settingsModal');
      }
    });

    useChange(
      useAppSelector(state => state.scratchGui.projectChanged),
      changed => bridge?.setChanged(changed)
    );
    useChange(
      useAppSelector(state => state.scratchGui.mode.isFullScreen),
      isFull => bridge?.setIsFullScreen(isFull)
    );
    // A handle without an id is reported like no handle at all, since the bridge knows files by
    // their id.
    useChange(
      useAppSelector(state => state.scratchGui.zp.fileHandle),
      handle => (handle?.id ? bridge?.openedFile(handle.id) : bridge?.closedFile())
    );
    useChange(username, name => storedUsername.set(name));
    // Its page follows the language, too.
    useChange(strings, now => WindowManager.getWindow(ADDONS_WINDOW)?.setTitle(titleOfAddons(now)));
    useChange(title, newTitle => {
      document.title = newTitle;
    });

    // Stays undefined without a bridge; the entry for the source code appears only if an address
    // for it is set.
    const about: AboutEntry[] | undefined = open && [
      {title: strings['in-app-about.privacy'], onClick: open.privacy, icon: 'shield'},
      {title: strings['in-app-about.about'], onClick: open.about, icon: 'info'},
      ...(addresses.sourceCode
        ? [{title: strings['in-app-about.source-code'], onClick: openSource, icon: 'code'} as const]
        : [])
    ];
    // The wrapper's values come after the spread and so replace props of the same name. New window
    // and packager are undefined without a bridge, while addon settings work in both cases.
    return (
      <Inner
        {...props}
        vm={vm}
        onClickNewWindow={bridge && (() => bridge.openNewWindow())}
        onClickPackager={bridge && (() => bridge.openPackager())}
        onClickAbout={about}
        onClickAddonSettings={addonId => openAddonSettings(titleOfAddons(strings), addonId)}
        securityManager={desktopSecurityManager}
      />
    );
  };

const openSource = (): unknown => window.open(addresses.sourceCode, '_blank', 'noopener');

function readStrings(bridge: EditorPreload | undefined, locale: string): Record<string, string> {
  // Without a bridge there are no strings, and callers use their own fallback texts. A missing
  // prompt label keeps the one that was set before.
  const strings = bridge?.setLocale(locale).strings ?? {};
  promptLabels.ok = strings['prompt.ok'] ?? promptLabels.ok;
  promptLabels.cancel = strings['prompt.cancel'] ?? promptLabels.cancel;
  return strings;
}

const titleOfAddons = (strings: Record<string, string>): string =>
  strings['addon-settings'] ?? pageText({id: 'addonsPage.title', defaultMessage: 'Addon Settings'});

/** The page lies beside the editor's own, in the application and in a browser. */
function openAddonSettings(title: string, addonId = ''): void {
  // Resolved against the current address; an addonId of 'abc' makes it end in '#abc'.
  const {href} = new URL(`../addons/addons.html${addonId && `#${addonId}`}`, location.href);
  openInAppWindow(ADDONS_WINDOW, title, href, 700, 650);
}

function appWindows(bridge: EditorPreload, strings: Record<string, string>) {
  return {
    privacy: (): void =>
      openInAppWindow(
        'privacyPolicy',
        strings['privacy-policy'] ?? 'Privacy Policy',
        toWebUrl(`zp-privacy://./privacy.html?updateChecker=${bridge.getDesktopSettings().updateCheckerAllowed}`),
        700,
        650
      ),
    about: (): void => {
      // The fields of the info become the query of the page, so an appName of 'X' is sent as
      // appName=X.
      const info = bridge.getAboutInfo();
      openInAppWindow(
        'aboutWindow',
        (strings.about ?? 'About').replace('{APP_NAME}', info.appName),
        toWebUrl(`zp-about://./about.html?${new URLSearchParams({...info})}`),
        750,
        650
      );
    }
  };
}

/** Only the application's own pages, in their frames or through the bridge, may ask for something here. */
function useWindowMessages(bridge: EditorPreload | undefined, openView: (message: OpenViewMessage) => void): void {
  // The callback is new on each render; kept in a ref, it can change without the listener being
  // removed and added again.
  const latest = useLatest(openView);
  useEffect(() => {
    const receive = (event: MessageEvent): void => {
      const {data} = event;
      // The origin is tested before any field is acted on, so messages from other pages end here.
      // Of the three requests below, only the first that matches is carried out.
      if (typeof data !== 'object' || data === null || !isFromOwnPage(event)) return;
      if (typeof data.vnExportAddonSettings === 'string') bridge?.exportAddonSettings(data.vnExportAddonSettings);
      else if (typeof data.vnOpenWindow === 'string') latest.current(data);
      else if (data.vnCloseWindow === true) closeWindowOf(event.source);
    };
    window.addEventListener('message', receive);
    return () => window.removeEventListener('message', receive);
  }, [bridge, latest]);
}

/** Shares cloud variables among the application's windows, while the project has some and the user allows them. */
export function useDesktopCloud(): void {
  const vm = useVm();
  const isOn = useAppSelector(({scratchGui: {zp}}) => zp.hasCloudVariables && zp.cloud);
  useEffect(() => {
    if (!isOn) return undefined;
    const provider = new DesktopCloudProvider(vm);
    vm.setCloudProvider(provider);
    return () => {
      // The vm lets go of the provider before its connection is closed, so that it does not use a
      // closed one.
      vm.setCloudProvider(null);
      provider.requestCloseConnection();
    };
  }, [isOn, vm]);
}
