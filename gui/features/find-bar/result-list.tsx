/*
 * Draws the matches as a list that stays fast when it is long: only rows near the view exist, and
 * empty spacers stand for the rest. Each row shows its item either as a picture of a block or as
 * text with the found part in bold. The list keeps no choice of its own: presses go up through
 * `onChoose` and `onStep`, and the new `chosen` comes back down, marks its row and scrolls it into
 * view. The focus stays in the search field throughout, which is why presses of the mouse are kept
 * from taking it.
 */
import {useVirtualizer} from '@tanstack/react-virtual';
import {useEffect, useMemo, type ReactNode, type RefObject} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {classes} from '../../../ui/styles/classes';
import type {VM} from '../../../vm/virtual-machine';
import {singleBlock} from '../../base/workspace/block-picture';
import {useBlockPicture} from '../../base/workspace/use-block-picture';
import {BlockPictureView} from '../../base/workspace/block-picture-view';
import type {FindItem, FindKind} from './catalogue';
import type {Match} from './search';
import {isCounted, type Chosen} from './use-find';

/**
 * Only a first guess at the height in pixels. Rows are measured once drawn, as pictures of blocks
 * differ in height.
 */
const ROW = 40;
const PADDING = 4;

interface ResultListProps {
  vm: VM;
  listRef: RefObject<HTMLUListElement | null>;
  matches: readonly Match[];
  chosen: Chosen | null;
  onChoose: (item: FindItem) => void;
  onStep: (delta: number) => void;
}

/** Rows that are in view are drawn, blocks as pictures. */
export function ResultList({vm, listRef, matches, chosen, onChoose, onStep}: ResultListProps) {
  const rows = useVirtualizer({
    count: matches.length,
    getScrollElement: () => listRef.current,
    estimateSize: () => ROW,
    // Tied to the item and not to its position, so measured heights stay with their items when the
    // matches change.
    getItemKey: i => keyOf(matches[i].item),
    paddingStart: PADDING,
    paddingEnd: PADDING,
    overscan: 4
  });
  // Is -1 when nothing is chosen or the chosen item is not among the matches.
  const at = matches.findIndex(({item}) => item === chosen?.item);
  const {scrollToIndex} = rows;
  // A drawn row is moved just as far as needed. One outside the drawn range has no element, so the
  // virtualizer has to scroll there by index. As this runs when the position changes, scrolling by
  // hand is not undone.
  useEffect(() => {
    const row = document.getElementById(`kq-find-row-${at}`);
    if (row) row.scrollIntoView({block: 'nearest'});
    else if (at >= 0) scrollToIndex(at);
  }, [at, scrollToIndex]);
  // The spacers keep the scroll height right. With 100 rows of 40 pixels the total is 4008: if
  // rows 10 to 19 are drawn, they span 404 to 804, so 404 stand before them and 3204 after.
  const drawn = rows.getVirtualItems();
  return (
    <ul
      ref={listRef}
      id="kq-find-list"
      className="kq-find-dropdown"
      role="listbox"
      // The field keeps the focus.
      onMouseDown={event => event.preventDefault()}
    >
      {!matches.length && (
        <li className="kq-find-none">
          <FormattedMessage id="find-bar/nothing" defaultMessage="Nothing found" />
        </li>
      )}
      {space(drawn[0]?.start ?? 0)}
      {drawn.map(({key, index}) => (
        <Row
          key={key}
          rowRef={rows.measureElement}
          vm={vm}
          index={index}
          match={matches[index]}
          chosen={index === at ? chosen : null}
          onChoose={onChoose}
          onStep={onStep}
        />
      ))}
      {space(rows.getTotalSize() - (drawn.at(-1)?.end ?? 0))}
    </ul>
  );
}

/** Costumes may share both picture and name. */
const keyOf = ({kind, id, label, index}: FindItem): string => [kind, id, label, index].join(' ');

/** In place of rows that are not drawn. */
const space = (height: number) => <li className="kq-find-space" role="presentation" style={{height}} />;

/**
 * Here `chosen` is set for the chosen row alone and null for the others.
 */
interface RowProps extends Pick<ResultListProps, 'vm' | 'chosen' | 'onChoose' | 'onStep'> {
  rowRef: (element: HTMLElement | null) => void;
  index: number;
  match: Match;
}

function Row({vm, rowRef, index, match, chosen, onChoose, onStep}: RowProps) {
  const {item} = match;
  // Kept between renders, so a key or a scroll doesn't build the block again for the same item.
  const block = useMemo(() => blockOf(vm, item), [vm, item]);
  // Without a picture the row falls back to coloured text.
  const picture = useBlockPicture(block);
  const category = categoryOf(item);
  return (
    <li
      ref={rowRef}
      id={`kq-find-row-${index}`}
      data-index={index}
      role="option"
      aria-selected={chosen !== null}
      aria-label={item.label}
      title={picture ? item.label : undefined}
      className={classes(chosen && 'sel', picture ? 'kq-find-block-row' : `kq-block-color kq-block-color-${category}`)}
      style={picture ? undefined : {color: item.color ?? `var(--editorTheme3-${category.replace('-', '_')}-primary)`}}
      onMouseDown={event => event.button === 0 && onChoose(item)}
    >
      {picture ? (
        <BlockPictureView picture={picture} className="kq-find-block-preview" />
      ) : (
        <span>{marked(match)}</span>
      )}
      {chosen && isCounted(chosen) && <Carousel {...chosen} onStep={onStep} />}
    </li>
  );
}

function Carousel({uses, at, onStep}: Chosen & {onStep: (delta: number) => void}) {
  const intl = useIntl();
  const control = (sign: string, delta: number, label: string) => (
    <span
      className="kq-find-carousel-control"
      role="button"
      aria-label={label}
      title={label}
      onMouseDown={event => {
        // Otherwise the row would get the press too and choose its item again, which counts as a
        // step forward and would undo a step back.
        event.stopPropagation();
        // The press no longer reaches the list, which otherwise prevents the loss of focus, so it
        // has to be done here as well.
        event.preventDefault();
        onStep(delta);
      }}
    >
      {sign}
    </span>
  );
  return (
    <span className="kq-find-carousel">
      {control('◀', -1, intl.formatMessage({id: 'find-bar/previous-use', defaultMessage: 'Previous use'}))}
      <span aria-live="polite">{uses.length ? `${at + 1} / ${uses.length}` : '0'}</span>
      {control('▶', 1, intl.formatMessage({id: 'find-bar/next-use', defaultMessage: 'Next use'}))}
    </span>
  );
}

/** So much of a long text stands before what was found in it. */
const BEFORE = 16;

/**
 * Up to a start of 32 the whole text before the match is shown. With a match at 40 the row shows
 * an ellipsis, then characters 24 to 39, then the match in bold, so that it isn't pushed out of
 * sight.
 */
function marked({item, part, start, length}: Match): ReactNode {
  // Items listed without a search have no found part.
  if (!part) return item.label;
  const text = item[part]!;
  const parts = (
    <>
      {start > 2 * BEFORE ? `…${text.slice(start - BEFORE, start)}` : text.slice(0, start)}
      <b>{text.slice(start, start + length)}</b>
      {text.slice(start + length)}
    </>
  );
  // A match in the opcode is shown in brackets after the label, since the label alone would not
  // explain why the item is listed.
  return part === 'label' ? (
    parts
  ) : (
    <>
      {item.label} (<span className="kq-find-opcode">{parts}</span>)
    </>
  );
}

const fields: Partial<Record<FindKind, readonly [opcode: string, field: string, type: string]>> = {
  var: ['data_variable', 'VARIABLE', ''],
  VAR: ['data_variable', 'VARIABLE', ''],
  list: ['data_listcontents', 'LIST', 'list'],
  LIST: ['data_listcontents', 'LIST', 'list']
};

/** The block that stands for an item; null where its text says more. */
function blockOf(vm: VM, {kind, id, name}: FindItem): Element | null {
  if (kind === 'text' || kind === 'costume' || kind === 'sound') return null;
  // Variables and lists have no single block in the project, so a reporter is built for them
  // below. Other kinds use the edited sprite's block with the item's id.
  const reporter = fields[kind];
  if (!reporter) return singleBlock(vm.editingTarget?.blocks._blocks ?? {}, id);
  const [opcode, fieldName, variabletype] = reporter;
  // Block XML is made of elements in this namespace, written here without attaching anything to
  // the page.
  const block = document.createElementNS('http://www.w3.org/1999/xhtml', 'block');
  const field = document.createElementNS('http://www.w3.org/1999/xhtml', 'field');
  block.setAttribute('type', opcode);
  // The id names the variable, and the type tells a list from a plain variable, whose type is
  // empty.
  for (const [key, value] of Object.entries({name: fieldName, id, variabletype})) field.setAttribute(key, value);
  field.textContent = name!;
  block.append(field);
  return block;
}

/**
 * Kinds that are missing here take their category from the opcode.
 */
const categories: Partial<Record<FindKind, string>> = {
  flag: 'event',
  receive: 'event',
  event: 'event',
  define: 'more',
  var: 'data',
  VAR: 'data',
  list: 'data-lists',
  LIST: 'data-lists',
  costume: 'looks',
  sound: 'sounds'
};
/**
 * Opcodes that begin with a singular, where the category's name is a plural.
 */
const byOpcode: Record<string, string> = {operator: 'operators', sound: 'sounds'};
/**
 * Guards the class name and the colour variable, so that no row asks for a colour outside this
 * set.
 */
const known = /^(motion|control|looks|event|sensing|data|pen|operators|sounds)$/;

/**
 * The kind decides first, then the opcode up to its first underscore: `operator_add` gives
 * `operators`, `motion_movesteps` gives `motion`. Whatever is unknown, such as `procedures_call`
 * or an item without an opcode, becomes `more`.
 */
function categoryOf({kind, opcode = ''}: FindItem): string {
  const start = opcode.split('_')[0];
  const category = categories[kind] ?? byOpcode[start] ?? start;
  // `data-lists` is let through apart from the pattern, as it comes only from the table of kinds
  // and not from an opcode.
  return known.test(category) || category === 'data-lists' ? category : 'more';
}
