import type {ComponentType} from 'react';
import type {VM} from '../../../vm/virtual-machine';
import type {Stop} from '../../../common/event-emitter';
import type {CodeWorkspace, ScratchBlocks} from '../../../platform/block-editor';
import {classStem} from './class-stem';
import {addBlockMenuEntries, type BlockMenuOptions, type MenuContribution} from './block-menus';
import {addMonitorMenuEntry, type MonitorMenuEntry} from '../../panes/monitors/monitor-menu';
import {editorMessage} from './editor-messages';
import {reportFailure} from './failure';
import {codeAreaClosing, codeAreaOpening} from '../../base/workspace/main-workspace';
import {AddonHooks, getBlockly} from '../../base/addon-hooks';
import {createRecolorable} from './recolorable';
import {redux} from './redux-events';
import type {RunningAddon} from './running-addon';
import {appendToSharedSpace} from './shared-space';
import {addView, type ViewOptions} from './views';
import {waitForElement, type WaitOptions} from './wait-for-element';

type Texts = (key: string, values?: Record<string, unknown>) => string;
type Logger = Record<'log' | 'warn' | 'error', (...parts: unknown[]) => void>;

/** A script of an addon. It is called once, and begins through `addon.self.whileOn` what ends when the addon does. */
export type Userscript = (given: {
  addon: AddonApi;
  console: Logger;
  msg: Texts;
  safeMsg: Texts;
  global: object;
}) => unknown;
export type AddonApi = ReturnType<typeof createApi>;

/** All that an addon's script is given to reach the editor. */
export function createApi(running: RunningAddon) {
  const {id, store, self, settings, resources, ownElements, editor} = running;
  const seen = new WeakSet<Element>();
  const onSettings = (listener: () => void): Stop => {
    settings.addEventListener('change', listener);
    return () => settings.removeEventListener('change', listener);
  };
  /** The menu opens also when the addon fails, or forgets to answer. */
  const guarded =
    (contribute: MenuContribution): MenuContribution =>
    (items, block) => {
      try {
        return contribute(items, block) ?? items;
      } catch (error) {
        running.log.error(error);
        return items;
      }
    };
  return {
    tab: {
      traps: {
        vm: editor.vm as VM,
        getBlockly,
        getWorkspace: () => AddonHooks.blocklyWorkspace,
        getPaper,
        /** Under this name React keeps its own node on an element. */
        getInternalKey: (element: Element) => Object.keys(element).find(key => key.startsWith('__reactFiber$'))
      },
      redux,
      waitForElement: (selector: string, options?: WaitOptions) => waitForElement(selector, seen, options),
      scratchClass(...names: Array<string | {others?: string | string[]}>): string {
        return names.flatMap(name => (typeof name === 'string' ? classStem(name) : (name.others ?? []))).join(' ');
      },
      scratchMessage: (message: string): string => editorMessage(editor.store.getState().locales.messages, message),
      displayNoneWhileDisabled(element: HTMLElement, {display = ''} = {}): void {
        ownElements.set(element, display);
        if (running.disabled) element.style.display = 'none';
      },
      appendToSharedSpace,
      /** Renders a component within the editor, while the addon is on. */
      show: (Content: ComponentType, options: ViewOptions = {}): void =>
        running.whileOn(() => addView(Content, options, error => reportFailure(id, error))),
      /**
       * Begins for the code area that is there, and for each one that follows it, while the addon is on. What `begin`
       * answers ends it.
       */
      whileCodeArea: (begin: (workspace: CodeWorkspace, library: ScratchBlocks) => Stop | void): Promise<void> =>
        getBlockly().then(library =>
          running.whileOn(() => {
            const area = AddonHooks.blocklyWorkspace;
            let end = area && begin(area, library);
            const finish = (): void => {
              end?.();
              end = null;
            };
            const ends = [
              codeAreaOpening.after((_, workspace) => {
                end = begin(workspace, library);
              }),
              codeAreaClosing.before(finish)
            ];
            return () => {
              ends.forEach(stop => stop());
              finish();
            };
          })
        ),
      /** Asks everybody anew what the palette holds. */
      renewPalette(): void {
        const xml = editor.store.getState().scratchGui.toolbox.toolboxXML;
        if (xml) AddonHooks.blocklyWorkspace?.updateToolbox(xml);
      },
      createBlockContextMenu: (contribute: MenuContribution, where: BlockMenuOptions) =>
        void getBlockly().then(library =>
          running.whileOn(() => addBlockMenuEntries(library, guarded(contribute), where))
        ),
      createEditorContextMenu: (run: MonitorMenuEntry['run'], options: Omit<MonitorMenuEntry, 'run'>) =>
        running.whileOn(() => addMonitorMenuEntry({...options, run})),
      recolorable: createRecolorable,
      get editorMode(): string {
        const {isPlayerOnly, isFullScreen} = editor.store.getState().scratchGui.mode;
        return isPlayerOnly ? 'player' : isFullScreen ? 'fullscreen' : 'editor';
      }
    },
    self: {
      id,
      get disabled() {
        return running.disabled;
      },
      get enabled() {
        return !running.disabled;
      },
      enabledLate: running.enabledLate,
      whileOn: running.whileOn,
      getResource: (path: string) => resources[path.replace(/^\//, '')],
      ...listening(self)
    },
    settings: {
      get: (settingId: string) => store.getAddonSetting(id, settingId),
      /** Applies them now and at every change, while the addon is on. */
      follow: (apply: () => void): void =>
        running.whileOn(() => {
          apply();
          return onSettings(apply);
        }),
      /** Tells of every change until the answer is called. */
      onChange: onSettings,
      ...listening(settings)
    }
  };
}

const listening = (events: EventTarget) => ({
  addEventListener: events.addEventListener.bind(events) as (type: string, listener: (event: Event) => void) => void,
  removeEventListener: events.removeEventListener.bind(events) as (
    type: string,
    listener: (event: Event) => void
  ) => void
});

/** The drawing of the paint editor, once there is one. */
async function getPaper() {
  await waitForElement('canvas', new WeakSet(), {condition: () => Boolean(window.paintGraphics?.project)});
  return window.paintGraphics;
}
