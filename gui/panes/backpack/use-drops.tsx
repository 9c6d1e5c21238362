/*
 * Takes what the user drops on the backpack or picks in a block's menu. Tiles come through the
 * drag state of the app's store, scripts through the block library once that has loaded. Both ways
 * end in `save`, which gets a function that makes the payload, and both report through `onOver`
 * whether something hovers over the zone.
 */
import {useEffect, useLayoutEffect, type RefObject} from 'react';
import {defineMessages, useIntl} from 'react-intl';
import {isPointInElement, pointerPosition} from '../../../ui/hooks/pointer-position';
import {useLatest} from '../../../ui/hooks/use-latest';
import {useDropArea} from '../../../ui/tiles/use-drop-area';
import type {BackpackPayload} from './storage/backpack-item';
import type {DragType} from '../../base/drag-type';
import {ScratchBlocksLoader} from '../../base/workspace/scratch-blocks-loader';
import type {VM} from '../../../vm/virtual-machine';
import {useAppSelector, useVm} from '../../base/reducers/app-state';
import {addMenuEntry, followBlockDrags, type ScriptDrop} from './block-drops';
import {codePayload, makeCostumeBackpackPayload, makeSoundBackpackPayload, makeSpriteBackpackPayload} from './payloads';
import {getScriptName} from './script-name';

const messages = defineMessages({
  add: {
    id: 'vn.backpack.addToBackpack',
    defaultMessage: 'Add to backpack',
    description: 'Entry in the menu of a block'
  }
});

type Zone = RefObject<HTMLElement | null>;
type Payload = BackpackPayload | Promise<BackpackPayload | null>;
/**
 * Gets a function because making a payload can throw at once, reject later or give null; `save`
 * can then deal with all three in one place.
 */
type Save = (make: () => Payload) => unknown;

/**
 * The keys also form `DROP_KINDS`, so a kind of tile added here is accepted by the drop area too,
 * and a drop of an accepted kind finds its maker.
 */
const makers: Partial<Record<DragType, (dropped: any, vm: VM) => Payload>> = {
  COSTUME: makeCostumeBackpackPayload,
  SOUND: makeSoundBackpackPayload,
  SPRITE: makeSpriteBackpackPayload
};
const DROP_KINDS = Object.keys(makers) as DragType[];

interface DropProps {
  zone: Zone;
  save: Save;
  /** Something is over the zone that it would take, or no longer. */
  onOver: (isOver: boolean) => void;
}

/** Takes tiles. It shows nothing, so that moves of a drag draw no list again. */
export function TileDrops({zone, save, onOver}: DropProps) {
  const vm = useVm();
  const drag = useAppSelector(state => state.scratchGui.assetDrag);
  const {containerRef, dragOver} = useDropArea(drag, DROP_KINDS, ({dragType, payload}) =>
    save(() => makers[dragType!]!(payload, vm))
  );
  // Has no dependency list and so runs after each render, since a ref that gets another element
  // does not cause an effect to run.
  useLayoutEffect(() => containerRef(zone.current));
  useEffect(() => onOver(dragOver), [onOver, dragOver]);
  return null;
}

/** Takes scripts that are dragged out of the code area, or chosen in their menu. */
export function useScriptDrops({zone, save, onOver}: DropProps): void {
  const vm = useVm();
  const intl = useIntl();
  // Read through `latest.current` at the time of a drop, so that a new `save` or language does not
  // make the effect below register everything again.
  const latest = useLatest(({blocks, picture, text}: ScriptDrop) => {
    // The blocks come as a plain array or as an object that holds them under `blocks`.
    const name = getScriptName(intl, Array.isArray(blocks) ? blocks : blocks.blocks, text);
    // Name and blocks are taken at the drop; the picture may still be in the making and is awaited
    // when the payload is made.
    const kept = vm.exportStandaloneBlocks(blocks as any);
    return save(async () => codePayload(kept, name, await picture));
  });
  const label = useLatest(intl.formatMessage(messages.add));
  useEffect(() => {
    // Null after the cleanup. If that comes before the library has loaded, `stops?.push` skips its
    // arguments too, so neither the drag handlers nor the menu entry are registered.
    let stops: Array<() => void> | null = [];
    ScratchBlocksLoader.load().then(
      () => {
        const library = ScratchBlocksLoader.get();
        stops?.push(
          followBlockDrags(library, vm, {
            // The zone is read at each event, not when the handlers are registered, so an element
            // that mounts later is found.
            isOverBackpack: event => isPointInElement(zone.current, pointerPosition(event)),
            onOver,
            onDrop: drop => latest.current(drop)
          }),
          addMenuEntry(
            library,
            () => label.current,
            drop => latest.current(drop)
          )
        );
      },
      () => {}
    );
    // Undoes both registrations, which would otherwise pile up whenever a dependency changes.
    return () => {
      for (const stop of stops ?? []) stop();
      stops = null;
    };
  }, [vm, zone, onOver, latest, label]);
}
