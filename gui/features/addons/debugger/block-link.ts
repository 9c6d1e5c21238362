/*
 * Makes what a log entry shows of its block: a link that bears the sprite's name and leads to the
 * block, and a one-line preview. A target is first reduced to a TargetInfo, which the link keeps,
 * so the name can still be shown once the target is gone. The preview is drawn from the block as
 * getBlock finds it and, for ordinary blocks, from the definition in the block editor, so there is
 * none before that editor is loaded.
 */
import type {BlockRecord} from '../../../../project/records';
import {pageText} from '../../../../ui/locales/page-text';
import {ScratchBlocksLoader} from '../../../base/workspace/scratch-blocks-loader';
import {procedureText} from '../../../base/workspace/block-labels';
import type {VM} from '../../../../vm/virtual-machine';
import {WorkspaceNavigator} from '../../../base/workspace/workspace-navigator';
import {activateTab} from '../../../base/reducers/editor/editor-tab';
import {AddonHooks} from '../../../base/addon-hooks';
import type {DebuggerController} from './controller';
import type {TargetInfo} from './log';
import './block-link.css';

export function getTargetInfoById(vm: VM, targetId: string): TargetInfo {
  const target = vm.runtime.getTargetById(targetId);
  if (!target)
    return {exists: false, name: pageText({id: 'debugger/unknown-sprite', defaultMessage: 'Unknown sprite'})};
  const name = target.getName();
  if (target.isOriginal) return {exists: true, name, originalId: target.id};
  // A clone is traced to the first of its sprite's clones, which the link opens in its place. If
  // there is none, originalId is undefined and the link becomes a dead one.
  return {
    exists: true,
    name: pageText({id: 'debugger/clone-of', defaultMessage: 'Clone of {sprite}'}, {sprite: name}),
    originalId: target.sprite.clones[0]?.id
  };
}

export function createBlockLink(vm: VM, {exists, name, originalId}: TargetInfo, blockId: string): HTMLElement {
  const link = document.createElement('a');
  link.className = 'kq-debugger-log-link';
  link.textContent = name;
  link.title = name;
  if (!exists || !originalId) {
    link.classList.add('kq-debugger-log-link-unknown');
    return link;
  }
  link.tabIndex = 0;
  link.role = 'link';
  link.addEventListener('mousedown', event => {
    // Button 0 is the main one; others do not jump.
    if (event.button === 0) goToBlock(vm, originalId, blockId);
  });
  link.addEventListener('keydown', event => {
    if (event.key === 'Enter') goToBlock(vm, originalId, blockId);
  });
  return link;
}

function goToBlock(vm: VM, targetId: string, blockId: string): void {
  // The target may have been deleted since the link was made. Then the editor stays at the sprite
  // it shows.
  if (vm.runtime.getTargetById(targetId) && vm.editingTarget?.id !== targetId) vm.setEditingTarget(targetId);
  const store = AddonHooks.appStateStore;
  // Without a store this is true as well, as undefined is not 0; nothing is dispatched then, and
  // show just waits a frame.
  const isHidden = store?.getState().scratchGui.editorTab.activeTabIndex !== 0;
  if (isHidden) store?.dispatch(activateTab(0));
  const show = (): void => {
    if (ScratchBlocksLoader.isLoaded())
      new WorkspaceNavigator(vm, ScratchBlocksLoader.get()).scrollBlockIntoView(blockId);
  };
  // The code area has no size before it is shown.
  if (isHidden) requestAnimationFrame(show);
  else show();
}

interface Preview {
  text: string;
  category?: string;
  colour?: string;
  shape?: 'round' | 'stacked';
}

/**
 * These blocks are nothing but a name, so their text is the value of their first field.
 */
const named: Record<string, string> = {
  data_variable: 'data',
  data_listcontents: 'list',
  argument_reporter_string_number: 'more',
  argument_reporter_boolean: 'more'
};
const categories = new Set([
  'motion',
  'looks',
  'sounds',
  'events',
  'control',
  'sensing',
  'operators',
  'strings',
  'data',
  'data-lists',
  'list',
  'more',
  'pen',
  'addon-custom-block'
]);
/**
 * Extensions that give a block its shape, so its definition need not mention previousStatement or
 * nextStatement itself.
 */
const stacked = new Set(['shape_statement', 'shape_hat', 'shape_end']);
const pictures: Array<[file: string, sign: string]> = [
  ['rotate-left.svg', '↺'],
  ['rotate-right.svg', '↻'],
  ['green-flag.svg', '⚑']
];

/** One line that imitates the block. */
export function createBlockPreview(
  {vm, getBlock}: DebuggerController,
  targetId: string,
  blockId: string
): HTMLElement | null {
  const target = vm.runtime.getTargetById(targetId);
  const block = target && getBlock(target, blockId);
  // This has to come before describe, which asks the loader for the block editor.
  if (!ScratchBlocksLoader.isLoaded() || !block || block.opcode === 'text') return null;
  const preview = describe(vm, block, id => getBlock(target, id));
  if (!preview?.text) return null;
  const {text, category, colour, shape} = preview;
  const element = document.createElement('span');
  element.className = 'kq-debugger-block-preview kq-block-color';
  element.textContent = text;
  if (shape) element.dataset.shape = shape;
  if (category && categories.has(category)) element.classList.add(`kq-block-color-${category}`);
  else if (colour) element.style.setProperty('--kq-block-colored-background', colour);
  return element;
}

function describe(vm: VM, block: BlockRecord, find: (id: string) => BlockRecord | null): Preview | null {
  const {opcode, fields, inputs, mutation} = block;
  if (Object.hasOwn(named, opcode))
    return {text: String(Object.values(fields)[0]?.value ?? ''), category: named[opcode], shape: 'round'};
  if (opcode === 'procedures_call') {
    const code = String(mutation?.proccode ?? '');
    return {text: displayText(vm, code), category: vm.getAddonBlock(code) ? 'addon-custom-block' : 'more'};
  }
  if (opcode === 'procedures_definition') {
    // The definition only holds its prototype, and the name is in the prototype's mutation.
    const code = String(find(inputs.custom_block?.block ?? '')?.mutation?.proccode ?? '');
    const frame = ScratchBlocksLoader.get().Msg.PROCEDURES_DEFINITION ?? 'define %1';
    // Replaces by a function, because in a plain string a name with '$&' in it would be read as a
    // pattern.
    return {text: frame.replace('%1', () => displayText(vm, code)), category: 'more'};
  }
  return describeByDefinition(opcode);
}

function displayText(vm: VM, code: string): string {
  return procedureText(vm.getAddonBlock(code)?.displayName ?? code);
}

function describeByDefinition(opcode: string): Preview | null {
  const json = readDefinition(opcode);
  if (!json) return null;
  const lines: string[] = [];
  // Takes message0, message1 and so on up to the first that is missing. 'turn %1 %2 degrees'
  // splits into 'turn ', ' ' and ' degrees'; with the rotate-right picture and an input as
  // arguments it becomes 'turn ↻ () degrees'.
  for (let i = 0; json[`message${i}`] !== undefined; i++) {
    const parts: any[] = json[`args${i}`] ?? [];
    lines.push(
      String(json[`message${i}`])
        .split(/%\d+/)
        .map((piece, n) => piece + (parts[n] ? signOf(parts[n]) : ''))
        .join('')
    );
  }
  const {extensions = [], category, colour} = json;
  // Tests for the key and not its value, since null is a usual value there and means that any
  // block may connect.
  const isStacked =
    extensions.some((name: string) => stacked.has(name)) || 'previousStatement' in json || 'nextStatement' in json;
  return {
    text: lines.join(' ').trim(),
    category: extensions.includes('default_extension_colors') ? 'pen' : category,
    colour,
    shape: isStacked ? 'stacked' : 'round'
  };
}

/**
 * Inputs and menus alike become '()', and a picture without a sign leaves nothing.
 */
function signOf({type, src}: {type: string; src?: string}): string {
  if (type === 'field_vertical_separator') return '';
  return type === 'field_image' ? (pictures.find(([file]) => src?.endsWith(file))?.[1] ?? '') : '()';
}

/** The block editor only has functions that set blocks up. This one is none, and remembers what it is told. */
function readDefinition(opcode: string): Record<string, any> | null {
  let json: Record<string, any> | null = null;
  const block = {
    type: opcode,
    jsonInit: (definition: object) => {
      json = definition;
    }
  };
  try {
    ScratchBlocksLoader.get().Blocks[opcode]?.init.call(block);
  } catch {
    // Whatever else it wants to set up, the text is known by now.
  }
  return json;
}
