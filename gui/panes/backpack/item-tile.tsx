/*
 * Draws one backpack item as a tile that can be clicked, dragged, renamed and deleted, by mouse,
 * touch or keyboard. The tile changes nothing itself: it calls the operations it is given, and the
 * busy and renaming states come back to it as props. The hard part is telling gestures apart,
 * since a click on the name may be the first half of a double click and a drag also ends in a
 * click. While renaming, NameField takes the place of the name and the tile's own gestures and
 * keys are off.
 */
import {AudioWaveform, Code, Ghost, Paintbrush, Pencil, Plus, Trash2, Volume2, type LucideIcon} from 'lucide-react';
import {memo, useEffect, useRef, type UIEvent} from 'react';
import {defineMessages, FormattedMessage, useIntl, type IntlShape, type MessageDescriptor} from 'react-intl';
import {Spinner} from '../../../ui/controls/spinner';
import {ContextMenuItem, useContextMenu} from '../../../ui/menus/context-menu';
import {DeleteButton} from '../../../ui/tiles/delete-button';
import {useTileDrag} from '../../../ui/tiles/tile';
import {useNextTile} from '../../../ui/tiles/use-next-tile';
import type {BackpackItem, BackpackItemType} from './storage/backpack-item';
import type {DragType} from '../../base/drag-type';
import {useAppDispatch} from '../../base/reducers/app-state';
import {updateAssetDrag} from '../../base/reducers/editor/asset-drag';
import styles from './backpack.module.css';

const messages: Record<string, MessageDescriptor> = defineMessages({
  unnamedScript: {id: 'vn.backpack.unnamedScript', defaultMessage: 'Script'},
  itemLabel: {
    id: 'vn.backpack.itemLabel',
    defaultMessage: '{name}, {type}. Press Enter to add it to the current sprite.'
  },
  deleteItem: {id: 'vn.backpack.deleteItem', defaultMessage: 'Delete {name}'},
  renameField: {id: 'vn.backpack.renameField', defaultMessage: 'New name for {name}'}
});

/**
 * The Record type makes the compiler ask for an entry here when a new item type is added.
 */
const kinds: Record<BackpackItemType, {icon: LucideIcon; dragType: DragType; label: MessageDescriptor}> = {
  costume: {
    icon: Paintbrush,
    dragType: 'BACKPACK_COSTUME',
    label: {id: 'gui.backpack.costumeLabel', defaultMessage: 'costume'}
  },
  sound: {icon: Volume2, dragType: 'BACKPACK_SOUND', label: {id: 'gui.backpack.soundLabel', defaultMessage: 'sound'}},
  script: {icon: Code, dragType: 'BACKPACK_CODE', label: {id: 'gui.backpack.scriptLabel', defaultMessage: 'script'}},
  sprite: {icon: Ghost, dragType: 'BACKPACK_SPRITE', label: {id: 'gui.backpack.spriteLabel', defaultMessage: 'sprite'}}
};

/** Scripts were once all saved under the name "code". */
function getBackpackItemName({type, name}: BackpackItem, intl: IntlShape): string {
  // The name is trimmed for this test, so " code " counts as unnamed too. A sprite called "code"
  // keeps its name.
  if (type === 'script' && ['', 'code'].includes(name.trim())) return intl.formatMessage(messages.unnamedScript);
  return name || intl.formatMessage(kinds[type].label);
}

/** So long a click on a name waits for a second one. */
const DOUBLE_CLICK = 250;

/**
 * What a tile may ask for. The tile is memoized, so whoever passes this object should keep it the
 * same between renders.
 */
export interface ItemOperations {
  /** Answers what adds the item to the sprite that is shown now. */
  prepareInsert: (item: BackpackItem) => () => void;
  onDelete: (item: BackpackItem) => void;
  /** Null ends the renaming. */
  onRenameStart: (id: string | null) => void;
  /**
   * The name is as typed, untrimmed, and empty if the field was emptied.
   */
  onRename: (item: BackpackItem, name: string) => void;
}

interface ItemTileProps {
  item: BackpackItem;
  busy: boolean;
  renaming: boolean;
  canRename: boolean;
  operations: ItemOperations;
}

/** One item of the backpack, which a click adds to the project. */
export const BackpackItemTile = memo(({item, busy, renaming, canRename, operations}: ItemTileProps) => {
  const intl = useIntl();
  const dispatch = useAppDispatch();
  const {icon: Icon, dragType, label} = kinds[item.type] ?? kinds.script;
  const type = intl.formatMessage(label);
  const name = getBackpackItemName(item, intl);
  const {recognizer, wasDragged} = useTileDrag({
    dragType,
    dragPayload: item,
    picture: item.thumbnailUrl,
    onDrag: drag => dispatch(updateAssetDrag(drag))
  });
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // A tile that goes away within the waiting time takes its pending insert with it.
  useEffect(() => () => clearTimeout(timer.current), []);

  const {prepareInsert, onDelete, onRenameStart} = operations;
  // Prepares and adds in one go, for the ways in that need not wait for a second click.
  const insert = (): void => prepareInsert(item)();
  const startRenaming = (): void => onRenameStart(item.id);
  const tile = useRef<HTMLDivElement>(null);
  const noteDeletion = useNextTile(tile);
  const remove = (event: UIEvent): void => {
    // Told before the deletion, while the tile is still in the page.
    noteDeletion(event);
    onDelete(item);
  };
  // F2 is false where items cannot be renamed, and the key handler then treats it like a key
  // without a meaning.
  const keys: Record<string, ((event: UIEvent) => void) | false> = {
    Enter: insert,
    ' ': insert,
    F2: canRename && startRenaming,
    Delete: remove
  };
  // Renaming from this menu starts in a later task, once the click is dealt with. The name field
  // ends the renaming when it loses focus, so a change of focus by the closing menu would
  // otherwise end it at once.
  const {trigger, menu} = useContextMenu(() => (
    <>
      <ContextMenuItem icon={<Plus />} onClick={insert}>
        <FormattedMessage id="vn.backpack.contextInsert" defaultMessage="Add to current sprite" />
      </ContextMenuItem>
      {canRename && (
        <ContextMenuItem icon={<Pencil />} onClick={() => setTimeout(startRenaming)}>
          <FormattedMessage id="vn.backpack.contextRename" defaultMessage="Rename" />
        </ContextMenuItem>
      )}
      <ContextMenuItem dangerous icon={<Trash2 />} onClick={remove}>
        <FormattedMessage id="vn.backpack.contextDelete" defaultMessage="Delete" />
      </ContextMenuItem>
    </>
  ));
  return (
    <>
      <div
        ref={tile}
        className={styles.item}
        role="button"
        tabIndex={0}
        aria-busy={busy}
        aria-label={intl.formatMessage(messages.itemLabel, {name, type})}
        onMouseDown={event => {
          // No drag starts while renaming, so the mouse can select text in the field.
          if (!renaming) recognizer.start(event.nativeEvent);
        }}
        onTouchStart={event => {
          if (!renaming) recognizer.start(event.nativeEvent);
        }}
        onContextMenu={event => {
          // A context menu in the middle of a gesture, such as a long press by touch, is
          // suppressed.
          if (recognizer.gestureInProgress()) event.preventDefault();
          else trigger.onContextMenu(event);
        }}
        onClick={event => {
          // Three clicks that must not add the item: one in a tile being renamed, one that ends a
          // drag, and the second of a double click, whose `detail` is 2.
          if (renaming || wasDragged() || event.detail > 1) return;
          const isOnName = event.target instanceof Element && event.target.closest('[data-name]');
          // prepareInsert runs now and just its result waits. A first click at 0 ms would add the
          // item at 250 ms; a double click at 150 ms clears the timer and renames instead. Where
          // renaming is impossible there is nothing to wait for.
          if (isOnName && canRename) timer.current = setTimeout(prepareInsert(item), DOUBLE_CLICK);
          else insert();
        }}
        onKeyDown={event => {
          // Keys pressed on something inside the tile, such as the delete button, have another
          // target and are left alone.
          const press = event.target === event.currentTarget && !renaming && keys[event.key];
          if (!press) return;
          event.preventDefault();
          // Keeps handlers further up from acting on the same key, and preventDefault keeps the
          // space bar from scrolling.
          event.stopPropagation();
          press(event);
        }}
      >
        <span className={styles.picture}>
          {item.type === 'sound' ? (
            <AudioWaveform aria-hidden />
          ) : (
            item.thumbnailUrl && <img src={item.thumbnailUrl} alt="" loading="lazy" draggable={false} />
          )}
          {busy && <Spinner small />}
        </span>
        {renaming ? (
          <NameField item={item} name={name} operations={operations} />
        ) : (
          <span
            className={styles.name}
            data-name=""
            title={name}
            onDoubleClick={() => {
              // Takes back the insert that the first click has scheduled.
              clearTimeout(timer.current);
              if (canRename) startRenaming();
            }}
          >
            {name}
          </span>
        )}
        <span className={styles.kind}>
          <Icon size={12} aria-hidden />
          {type}
        </span>
        <DeleteButton
          className={styles.delete}
          label={intl.formatMessage(messages.deleteItem, {name})}
          onClick={remove}
        />
      </div>
      {menu}
    </>
  );
});
// The component is an anonymous function inside memo, so developer tools would have no name to
// show.
BackpackItemTile.displayName = 'BackpackItemTile';

/**
 * Enter and leaving the field keep the text, Escape drops it. All three go through finish.
 */
function NameField({
  item,
  name,
  operations: {onRename, onRenameStart}
}: {
  item: BackpackItem;
  name: string;
  operations: ItemOperations;
}) {
  const intl = useIntl();
  // Lets finish work once. Moving the focus back to the tile blurs the field, which calls finish
  // again with the typed text; without this flag Escape would save after all.
  const isDone = useRef(false);
  const finish = (text: string | null): void => {
    if (isDone.current) return;
    isDone.current = true;
    // Renaming ends first and whatever the text, also when nothing was changed.
    onRenameStart(null);
    // An unnamed item that keeps the words that stand for a name stays unnamed.
    if (text !== null && text !== name) onRename(item, text);
  };
  return (
    <input
      ref={field => field?.select()}
      className={`field ${styles.field}`}
      aria-label={intl.formatMessage(messages.renameField, {name})}
      defaultValue={name}
      maxLength={100}
      autoFocus
      onClick={event => event.stopPropagation()}
      onContextMenu={event => event.stopPropagation()}
      onBlur={event => finish(event.currentTarget.value)}
      onKeyDown={event => {
        // Before anything else, so that typing, Delete for example, reaches neither the tile nor
        // shortcuts further up.
        event.stopPropagation();
        // An Enter that confirms a word in an input method belongs to the composition and must not
        // close the field.
        if (event.nativeEvent.isComposing) return;
        if (event.key !== 'Enter' && event.key !== 'Escape') return;
        finish(event.key === 'Enter' ? event.currentTarget.value : null);
        // The field is about to vanish; with the focus on its tile, keyboard users stay where they
        // were.
        event.currentTarget.closest<HTMLElement>('[role="button"]')!.focus();
      }}
    />
  );
}
