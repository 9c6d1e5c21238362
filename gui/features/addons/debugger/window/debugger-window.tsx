/*
 * Shows the debugger's window: a row of tabs, a toolbar and the content of the active tab. The
 * tabs belong to the controller and are built outside React, so they outlive the window; the
 * component only puts the active one's element into the page and calls its show and hide. The
 * toolbar follows the engine's paused state and adds the buttons of the active tab.
 */
import {Play, StepForward} from 'lucide-react';
import {useEffect, useRef, useState, useSyncExternalStore, type KeyboardEvent} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {classes} from '../../../../../ui/styles/classes';
import {AddonWindow} from '../../../../../ui/windows/addon-window';
import type {VM} from '../../../../../vm/virtual-machine';
import {useAppDispatch, useVm} from '../../../../base/reducers/app-state';
import {closeModal} from '../../../../base/reducers/modals';
import {getDebuggerController, type DebuggerController} from '../controller';
import {createLogsTab} from './logs-tab';
import {createMemoryTab} from './memory-tab';
import {createPerformanceTab} from './performance-tab';
import type {DebuggerTab} from './tab';
import {createThreadsTab} from './threads-tab';
import './debugger-window.css';

/** It opens at the bottom left: the stage and the first scripts stay in sight. */
const HEIGHT = 460;
/**
 * Also the least distance from the top. A page 900 pixels high puts the window at 900 - 460 - 16 =
 * 424; one of 400 would give -76, so 16 is taken.
 */
const MARGIN = 16;

/**
 * The tabs appear in this order, and the first is active whenever the window's content is mounted.
 */
const constructors = [createLogsTab, createThreadsTab, createPerformanceTab, createMemoryTab];

/** Made once, and again when the page's language has changed. Filters and charts live as long as they do. */
function getTabs(controller: DebuggerController, locale: string): readonly DebuggerTab[] {
  // Also true when there are no tabs yet, since undefined differs from any locale.
  if (controller.tabs?.locale !== locale) {
    // The old tabs must be destroyed here, as the next line drops the controller's reference to
    // them.
    controller.tabs?.list.forEach(tab => tab.destroy());
    controller.tabs = {locale, list: constructors.map(create => create(controller))};
  }
  return controller.tabs.list;
}

/** What the running project does and holds. */
export default function DebuggerModal() {
  const controller = getDebuggerController(useVm());
  const dispatch = useAppDispatch();
  const {locale, formatMessage} = useIntl();
  return (
    <AddonWindow
      id="debugger"
      title={formatMessage({id: 'debugger/window-title', defaultMessage: 'Debugger'})}
      className="kq-debugger-window"
      x={MARGIN}
      y={Math.max(MARGIN, innerHeight - HEIGHT - MARGIN)}
      width={640}
      height={HEIGHT}
      minWidth={400}
      minHeight={300}
      destroyOnMinimize
      onClose={() => dispatch(closeModal('debuggerModal'))}
    >
      <DebuggerWindow key={locale} controller={controller} />
    </AddonWindow>
  );
}

/**
 * Its key is the locale, so a new language mounts it afresh. Without that, the state below would
 * hold on to the tabs of the old language.
 */
function DebuggerWindow({controller}: {controller: DebuggerController}) {
  const {locale, formatMessage} = useIntl();
  // The function form runs on mounting only. Later renders keep the same list, which the
  // comparisons by identity with the active tab need.
  const [tabs] = useState(() => getTabs(controller, locale));
  const [active, setActive] = useState(tabs[0]);
  const body = useRef<HTMLDivElement>(null);

  // Stands before the effect that shows the tab, so on mounting the controller is told first that
  // the window is visible.
  useEffect(() => {
    controller.setVisible(true);
    return () => controller.setVisible(false);
  }, [controller]);
  useEffect(() => {
    // React renders no children into this element, which leaves its content to the tabs. On a
    // change of tab the old one's hide runs first, while its content is still in place.
    body.current!.replaceChildren(active.content);
    active.show();
    // Handed over as a bare function, so a tab's hide must work without this.
    return active.hide;
  }, [active]);

  // Arrow keys move through the tabs and wrap around at both ends. Other keys pass through
  // untouched.
  const move = (event: KeyboardEvent<HTMLDivElement>): void => {
    const step = {ArrowRight: 1, ArrowLeft: -1}[event.key];
    if (!step) return;
    // Adding the length keeps the remainder from going negative: with four tabs, left from the
    // first gives (0 - 1 + 4) % 4 = 3, and right from the last gives (3 + 1 + 4) % 4 = 0.
    const at = (tabs.indexOf(active) + step + tabs.length) % tabs.length;
    setActive(tabs[at]);
    // Relies on the tab list holding one button for each tab and nothing else, in the same order.
    // The button may still have a tabIndex of -1, which does not hinder focus from code.
    (event.currentTarget.children[at] as HTMLElement).focus();
  };
  return (
    <>
      <div className="kq-debugger-head">
        <div
          className="vn-debugger-tabs"
          role="tablist"
          aria-label={formatMessage({id: 'debugger/tabs-aria-label', defaultMessage: 'Debugger tabs'})}
          onKeyDown={move}
        >
          {tabs.map(tab => (
            <button
              key={tab.id}
              type="button"
              role="tab"
              data-tab-id={tab.id}
              aria-selected={tab === active}
              tabIndex={tab === active ? 0 : -1}
              className={classes('vn-debugger-tab', tab === active && 'vn-debugger-tab-active')}
              onClick={() => setActive(tab)}
            >
              <tab.icon size={16} className="vn-debugger-tab-icon" />
              {tab.label}
            </button>
          ))}
        </div>
        <Toolbar controller={controller} tab={active} />
      </div>
      <div ref={body} className="vn-debugger-body" role="tabpanel" aria-label={active.label} />
      {active.Filters && <active.Filters />}
    </>
  );
}

function Toolbar({controller: {engine, vm}, tab}: {controller: DebuggerController; tab: DebuggerTab}) {
  // A pause made elsewhere, such as by the stage's button, shows here too, as both listen to the
  // same engine.
  const isPaused = useSyncExternalStore(engine.onPauseChanged, engine.isPaused);
  return (
    <div className="vn-debugger-toolbar">
      {isPaused && (
        <>
          <span className="vn-debugger-paused" role="status">
            <i className="vn-debugger-paused-dot" />
            <FormattedMessage id="debugger/paused" defaultMessage="Paused" />
          </span>
          <button
            type="button"
            className="vn-debugger-toolbar-btn vn-debugger-resume"
            onClick={() => engine.setPaused(false)}
          >
            <Play size={16} className="vn-debugger-toolbar-icon" />
            <FormattedMessage id="debugger/unpause" defaultMessage="Resume" />
          </button>
          <button type="button" className="vn-debugger-toolbar-btn" onClick={() => engine.singleStep()}>
            <StepForward size={16} className="vn-debugger-toolbar-icon" />
            <FormattedMessage id="debugger/step" defaultMessage="Step" />
          </button>
          {runsOnlyCompiled(vm) && (
            <span className="vn-debugger-toolbar-note">
              <FormattedMessage id="debugger/step-compiled" defaultMessage="Disable the compiler to step" />
            </span>
          )}
        </>
      )}
      <span className="vn-debugger-toolbar-spacer" />
      {tab.buttons.map(({label, icon: Icon, onClick}, i) => (
        <button
          key={label}
          type="button"
          className="vn-debugger-toolbar-btn"
          title={label}
          data-index={i}
          onClick={onClick}
        >
          {Icon && <Icon size={16} className="vn-debugger-toolbar-icon" />}
          {label}
        </button>
      ))}
    </div>
  );
}

/** Then a single step runs no block, only time passes. */
function runsOnlyCompiled({runtime}: VM): boolean {
  // Monitor threads are left out, or one of them could decide the answer. The length is checked
  // because every is true for an empty list, and the note would then show with no script running.
  const threads = runtime.threads.filter(thread => !thread.updateMonitor);
  return threads.length > 0 && threads.every(thread => thread.isCompiled);
}
