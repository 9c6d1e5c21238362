import * as Blockly from 'blockly/core';
import {NamedPoint} from '../../common/named-point';
import {published} from './published';
import {isCopyable, pasteClipboard} from './clipboard';
import {deleteBlock} from './procedures';
import {inGroup} from './variables';

/** The block at which somebody without a mouse is. What is selected has the focus, and theirs is elsewhere. */
export const reached: {block: Blockly.BlockSvg | null} = {block: null};

/**
 * The block or comment that keys act on. One of the palette can be copied but not deleted, nor can an input that a
 * definition names.
 */
function selected(): unknown {
  const item = reached.block ?? (Blockly.common.getSelected() as any);
  return item?.isDeletable?.() || isCopyable(item) ? item : null;
}

/** Blocks below close up, unless they go with the block. */
function erase(withNext = false): void {
  const item = selected() as any;
  if (!item?.isDeletable() || item.isInFlyout) return;
  if (item instanceof Blockly.BlockSvg) deleteBlock(item, withNext);
  else inGroup(() => item.dispose());
}

const commands: Record<string, (workspace: Blockly.WorkspaceSvg, event: KeyboardEvent) => void> = {
  C: () => published.copy_(selected()),
  X: () => {
    published.copy_(selected());
    erase(true);
  },
  V: pasteClipboard,
  Z: (workspace, event) => workspace.undo(event.shiftKey),
  Y: workspace => workspace.undo(true)
};

export const keyPress = new NamedPoint((event: KeyboardEvent): void => {
  const workspace: Blockly.WorkspaceSvg | null = published.mainWorkspace;
  if (!workspace?.isVisible() || workspace.isReadOnly() || Blockly.browserEvents.isTargetInput(event)) return;
  if (event.key === 'Escape') return workspace.hideChaff(true);
  if (workspace.isDragging()) return;
  // The letter that a keyboard with another script has there, too.
  const letter = String.fromCharCode(event.keyCode);
  const command = (event.ctrlKey || event.metaKey) && !event.altKey ? commands[letter] : null;
  // Without a block, these keys are for text that is selected elsewhere on the page.
  const isForText = /^[CX]$/.test(letter) && !selected();
  if (command && !isForText) {
    event.preventDefault();
    workspace.hideChaff(true);
    command(workspace, event);
  } else if (/^(Delete|Backspace)$/.test(event.key) && selected()) {
    event.preventDefault();
    erase();
  }
});

/** The library's own shortcuts would act beside these, and single letters would do something unexpected. */
export function listenToKeys(): void {
  const {registry} = Blockly.ShortcutRegistry;
  for (const name of Object.keys(registry.getRegistry())) registry.unregister(name);
  document.addEventListener('keydown', event => published.onKeyDown_(event));
  // The menus and panels of fields let no key out.
  document.addEventListener(
    'keydown',
    ({key, target}) => {
      const isInPanel = (target as Element).closest?.('.blocklyDropDownDiv');
      if (key === 'Escape' && isInPanel) Blockly.DropDownDiv.hideWithoutAnimation();
    },
    true
  );
}
