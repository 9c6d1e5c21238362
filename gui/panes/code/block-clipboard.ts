import type {CodeVariable, CodeWorkspace, ScratchBlocks} from '../../../platform/block-editor';
import {isCodeEditor} from '../../../ui/commands/takes-text';
import {guiLog} from '../../../ui/desktop/gui-log';
import type {VM} from '../../../vm/virtual-machine';
import {isKeyForOthers} from '../../base/commands/undo';
import {inOneStep} from '../../base/workspace/replace-block';
import {neededExtensions, readBlocks, writeBlocks} from '../../base/workspace/clipboard-text';

const KEY_V = 86;
/** On copied blocks of another project. Whoever pastes a changed copy of them keeps it. */
const FOREIGN = 'data-foreign';
const prepared = new WeakSet<ScratchBlocks>();

/**
 * Puts copied blocks on the system's clipboard too, and pastes what another window of the editor put there. Keys do
 * nothing to scripts that are covered.
 */
export function systemBlocksClipboard(library: ScratchBlocks, vm: VM, isCovered: () => boolean): void {
  if (prepared.has(library)) return;
  prepared.add(library);
  const {points, Xml} = library;

  let mayWrite = true;
  /** Whoever pastes what this project has already is asked nothing. */
  let own = {text: '', project: -1, isWritten: true};
  points.copying.instead((copy, ...given) => {
    const before = library.clipboardXml_;
    copy(...given);
    const element = library.clipboardXml_;
    if (!element || element === before || !mayWrite) return;
    const {extensionManager} = vm;
    const extensions = neededExtensions(element, extensionManager.getExtensionURLs(), id =>
      extensionManager.isExtensionLoaded(id)
    );
    const copied = {text: writeBlocks({element, extensions}, Xml), project: vm.lastLoad.number, isWritten: false};
    own = copied;
    Promise.resolve(navigator.clipboard?.writeText(own.text))
      .finally(() => (copied.isWritten = true))
      .catch(async () => {
        // Once refused, the system would ask the user again and again. A window without the focus may write later.
        const {state} = await navigator.permissions.query({name: 'clipboard-write' as PermissionName});
        mayWrite = state === 'granted';
      });
  });

  // The context menu pastes these without a question, into another project too.
  vm.on('PROJECT_LOADED', () => {
    const copied = library.clipboardXml_;
    const ids = (copied && neededExtensions(copied)?.ids) ?? [];
    const isAskedAbout = (id: string): boolean => id === 'patching' || !vm.extensionManager.isBuiltinExtension(id);
    if (ids.some(isAskedAbout)) library.clipboardXml_ = null;
    else copied?.setAttribute(FOREIGN, '');
  });

  // The browser's own paste brings the text along, for which a page would otherwise have to ask.
  points.keyPress.instead((act, event) => {
    const isPaste = (event.ctrlKey || event.metaKey) && !event.altKey && event.keyCode === KEY_V;
    if (!isPaste && !isCovered() && !isKeyForOthers(event)) act(event);
  });
  document.addEventListener('paste', event => {
    const workspace = library.mainWorkspace;
    if (
      isCovered() ||
      isKeyForOthers({ctrlKey: true}) ||
      !workspace?.isVisible() ||
      workspace.isReadOnly() ||
      workspace.isDragging() ||
      library.browserEvents.isTargetInput(event) ||
      isCodeEditor(event.target as HTMLElement)
    )
      return;
    event.preventDefault();
    // Who presses the keys quickly is ahead of the system.
    const text = own.isWritten ? (event.clipboardData?.getData('text/plain') ?? '') : own.text;
    const copied = readBlocks(text, Xml.textToDom);
    const {urls = {}, ids = []} = copied?.extensions ?? {};
    // What the text says that its blocks need may be less than they do.
    const needed = new Set([...ids, ...((copied && neededExtensions(copied.element)?.ids) || [])]);
    const isOwn = text === own.text && vm.lastLoad.number === own.project;
    const target = vm.editingTarget;
    const content = isOwn ? 'own blocks' : 'addition';
    void vm.points.loadExtensions
      .run({extensionIDs: needed, extensionURLs: new Map(Object.entries(urls))}, content)
      .then(() => {
        if (copied) {
          copied.element.toggleAttribute(FOREIGN, !isOwn);
          library.clipboardXml_ = copied.element;
        }
        // Blocks must not land in a sprite that was chosen meanwhile.
        if (library.clipboardXml_ && vm.editingTarget === target && library.mainWorkspace === workspace) {
          inOneStep(library, () => workspace.paste(library.clipboardXml_!));
        }
      })
      .catch(error => guiLog.error('The blocks were not pasted:', error));
  });
}

/**
 * Pasted blocks may name a variable that belongs to another sprite alone. This one then gets its own of that name, as
 * it does when a script is dropped on it. Those of another project mean the variable of the same name, if need be a new
 * one: most projects have the same id for their first variable.
 */
export function adoptVariables(
  {Xml}: ScratchBlocks,
  workspace: CodeWorkspace,
  {runtime, editingTarget}: VM,
  element: Element
): Element {
  const copy = Xml.copyXml(element);
  const isForeign = copy.hasAttribute(FOREIGN);
  copy.removeAttribute(FOREIGN);
  const adopted = new Map<string, string>();
  for (const field of copy.querySelectorAll('field[variabletype]')) {
    const type = field.getAttribute('variabletype')!;
    const name = field.textContent ?? '';
    if (!adopted.has(field.id)) {
      const known = workspace.getVariableMap().getVariablesOfType(type) as unknown as CodeVariable[];
      const named = known.filter(variable => variable.getName() === name);
      const same = known.find(variable => variable.getId() === field.id);
      const isElsewhere = !named.length && runtime.getAllVarNamesOfType(type).includes(name);
      let variable = isForeign && !named.includes(same!) ? (named.find(({isLocal}) => isLocal) ?? named[0]) : same;
      if (!variable && (isForeign || isElsewhere)) {
        const isLocal = isElsewhere && !editingTarget!.isStage;
        variable = workspace.createVariable(isElsewhere && !isLocal ? `Stage: ${name}` : name, type, null, isLocal);
      }
      adopted.set(field.id, variable?.getId() ?? field.id);
    }
    field.id = adopted.get(field.id)!;
  }
  return copy;
}
