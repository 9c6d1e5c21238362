/*
 * Draws one row of the result list: a header, an item or a block. The row keeps no state;
 * selection, caret and room come from outside, and pointer events go back through onSelect and
 * onTake. A block is turned into XML, then into a picture, which is shifted sideways when it is
 * wider than the room.
 */
import {useMemo, type ReactNode} from 'react';
import {classes} from '../../../ui/styles/classes';
import {useBlockPicture} from '../../base/workspace/use-block-picture';
import {costumeDataUriCache} from '../../panes/asset-list/costume-data-uri-cache';
import {BlockPictureView} from '../../base/workspace/block-picture-view';
import {instanceXml} from './block-instance';
import type {Item} from './items';
import type {Reading} from './querier';
import type {Row} from './rows';

const LONGEST = 400;

interface RowViewProps {
  row: Row;
  isSelected: boolean;
  /** The part of a wide block that is in view: where the caret stands in the text, from 0 to 1. */
  caret: number;
  room: number;
  onSelect: () => void;
  onTake: (isShift: boolean) => void;
}

export function RowView({row, isSelected, caret, room, onSelect, onTake}: RowViewProps) {
  // Headers get no handlers and no option role, so they can be neither pointed at nor taken.
  if (row.kind === 'header')
    return (
      <div className="kq-mcp-section-header" role="presentation">
        {row.text}
      </div>
    );
  return (
    <div
      className={classes('kq-mcp-preview-block-bg', isSelected && 'kq-mcp-preview-block-bg-selection')}
      ref={element => {
        // This function is new at each render, so React calls it again each time, first the old
        // one with null. "nearest" does not scroll when the row is already in view.
        if (isSelected) element?.scrollIntoView({block: 'nearest'});
      }}
      id={isSelected ? 'kq-mcp-selected' : undefined}
      role="option"
      aria-selected={isSelected}
      aria-label={row.kind === 'block' ? row.reading.text : undefined}
      onPointerMove={onSelect}
      onMouseDown={event => {
        // Without this, pressing the mouse would take the focus from the text field.
        event.preventDefault();
        event.stopPropagation();
        if (event.button === 0) onTake(event.shiftKey);
      }}
    >
      <div className={classes('kq-mcp-preview-block', isSelected && 'kq-mcp-preview-block-selection')}>
        {row.kind === 'item' ? (
          <ItemView item={row.item} />
        ) : (
          <BlockView reading={row.reading} caret={caret} room={room} />
        )}
      </div>
    </div>
  );
}

function ItemView({item: {name, detail, type, image}}: {item: Item}): ReactNode {
  return (
    <div className="kq-mcp-asset-item">
      {image && <img className="kq-mcp-asset-image" src={costumeDataUriCache(image)} alt="" draggable={false} />}
      <div className="kq-mcp-asset-copy">
        <span className="kq-mcp-asset-name">{name}</span>
        {detail && <span className="kq-mcp-asset-detail">{detail}</span>}
      </div>
      <span className="kq-mcp-asset-type">{type}</span>
    </div>
  );
}

function BlockView({reading, caret, room}: {reading: Reading; caret: number; room: number}): ReactNode {
  // Kept while the reading is the same, so a moving caret does not build the XML again.
  const block = useMemo(() => {
    const whole = instanceXml(reading.block);
    for (const field of whole.querySelectorAll('[type="text"] > field')) field.textContent = shorten(field.textContent);
    return whole;
  }, [reading]);
  const picture = useBlockPicture(block);
  // As long as there is no picture, the text stands in for it.
  if (!picture) return <span className="kq-mcp-asset-name">{shorten(reading.text)}</span>;
  return (
    <div
      ref={element => {
        if (element) slide(element, room, caret);
      }}
    >
      <BlockPictureView picture={picture} />
    </div>
  );
}

/** Start and end of a text. The whole of one that was pasted takes long to lay out, in every row. */
function shorten(text: string): string {
  // Up to 400 characters stay as they are; 1000 become 200, the ellipsis and 200.
  return text.length > LONGEST ? `${text.slice(0, LONGEST / 2)}…${text.slice(-LONGEST / 2)}` : text;
}

/** A block wider than the list follows the caret. */
function slide(element: HTMLElement, room: number, caret: number): void {
  // The picture is measured, but its parent is moved. With a width of 500, a room of 300 and a
  // caret at 0.5, 200 are hidden and the shift is -100px; at 1 the right end is in view.
  const hidden = Math.max(0, element.firstElementChild!.getBoundingClientRect().width - room);
  element.style.transform = hidden ? `translateX(${-hidden * caret}px)` : '';
}
