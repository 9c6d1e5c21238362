import type {ScratchBlocks} from '../../../platform/block-editor';
import type {Stop} from '../../../common/event-emitter';
import {xmlToScripts} from '../../../project/block-xml';
import type {TravellingComment} from '../../../project/comment';
import type {BlockRecord} from '../../../project/records';
import {appearanceToggles} from '../../../ui/preferences/appearance-toggles';
import type {VM} from '../../../vm/virtual-machine';
import {exportBlockImage} from '../../base/workspace/block-image';
import {mainWorkspace} from '../../base/workspace/main-workspace';

/** Longer texts of blocks are cut when they become names. */
const LONGEST_TEXT = 48;

/** A script or a frame of scripts, with what the workspace alone knows of it. */
export interface ScriptDrop {
  blocks: BlockRecord[] | {blocks: BlockRecord[]; frames?: unknown[]; comments?: TravellingComment[]};
  /** The address of a picture. */
  picture: Promise<string>;
  text: string;
}

interface Listeners {
  isOverBackpack: (event: PointerEvent) => boolean;
  /** While something is dragged: whether it is over the backpack. */
  onOver: (isOver: boolean) => void;
  onDrop: (drop: ScriptDrop) => void;
}

/** Tells of scripts that are dragged out of the code area onto the backpack. */
export function followBlockDrags({points}: ScratchBlocks, vm: VM, {isOverBackpack, onOver, onDrop}: Listeners): Stop {
  let drop: Omit<ScriptDrop, 'blocks'> | null = null;
  const move = (event: PointerEvent): void => onOver(isOverBackpack(event));
  const end = (): void => {
    document.removeEventListener('pointermove', move);
    onOver(false);
  };
  const report = (blocks: ScriptDrop['blocks']): void => {
    if (drop) onDrop({...drop, blocks});
    drop = null;
  };
  const stops = [
    points.dragStart.before(() => {
      drop = null;
      document.addEventListener('pointermove', move);
    }),
    // What comes out of the palette is gone after the drag.
    points.dragEnd.before(({block, frame}, event) => {
      end();
      const item = block ?? frame;
      if (!item || !event || !isOverBackpack(event) || item.workspace !== (mainWorkspace() as unknown)) return;
      const first = block ?? frame!.getMembers()[0];
      drop = {picture: exportBlockImage(item.id), text: first?.toString(LONGEST_TEXT) ?? ''};
      drop.picture.catch(() => {});
    }),
    vm.listen('BLOCK_DRAG_END', report),
    end
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Every menu of a block in the code area gets an entry behind its first. */
export const addMenuEntry = (
  {points, Xml}: ScratchBlocks,
  label: () => string,
  save: (script: ScriptDrop) => void
): Stop =>
  points.blockMenu.instead((list, block, event) => {
    const entries = list(block, event);
    const pressed = event.target instanceof Element && event.target.closest('[data-id]')?.getAttribute('data-id');
    const isShadow = pressed && block.workspace.getBlockById(pressed)?.isShadow();
    const isOurs = block.workspace === (mainWorkspace() as unknown) && !isShadow;
    if (!isOurs || appearanceToggles['hide-backpack'].get()) return entries;
    const callback = (): void =>
      save({
        blocks: xmlToScripts(Xml.blockToDomWithXY(block)),
        picture: exportBlockImage(block.id),
        text: block.toString(LONGEST_TEXT)
      });
    return entries.toSpliced(1, 0, {enabled: true, text: label(), callback});
  });
