/*
 * Adds a palette category whose contents are worked out from a list of keys. One hook puts the
 * category into the palette's XML, another fills it with clones of blocks that the palette offers
 * at that moment. The context menu of palette blocks computes new lists and hands them to change,
 * which stores them and refreshes the palette. A key whose block is not offered just now stays in
 * the list, so the pin comes back with its block.
 */
import type {CodeBlock, MenuEntry} from '../../../../../platform/block-editor';
import type {Userscript} from '../../api';
import {keyOfBlock, listPalette, type PaletteEntry} from './palette-entries';
import picture from './pin.svg?inline';
import {readPins, savePins} from './stored-pins';

/**
 * The palette hook looks for this id as a literal in its selector, so the two must change
 * together.
 */
const CATEGORY = 'pinned';

/** A category of its own at the top of the palette, with the blocks that the user pins there. */
const run: Userscript = async ({addon, msg}) => {
  const {vm, getBlockly, getWorkspace} = addon.tab.traps;
  const {points} = await getBlockly();
  const loadsExtensions: boolean = addon.settings.get('autoLoadExts');
  let pins = readPins(vm);

  points.paletteXml.instead((goOn, given) => {
    const xml = goOn(given);
    // The palette of the first moment holds nothing.
    if (xml.querySelector('category[id="pinned"]') || xml.children.length < 2) return xml;
    const category = xml.ownerDocument.createElementNS(xml.namespaceURI, 'category');
    const attributes = {
      name: msg('pinned'),
      id: CATEGORY,
      colour: '#ffffff',
      secondaryColour: '#ffffff',
      iconURI: picture
    };
    for (const [name, value] of Object.entries(attributes)) category.setAttribute(name, value);
    xml.prepend(category);
    return xml;
  });
  points.categoryContents.instead((goOn, category, contents) =>
    goOn(category, category.id === CATEGORY ? pinned() : contents)
  );

  /** By key. Of blocks that are there twice, the first counts. */
  const listOffered = (): Map<string, PaletteEntry> =>
    new Map(
      listPalette(getWorkspace())
        .toReversed()
        .map(entry => [entry.key, entry])
    );
  const label = (key: string): object => ({kind: 'label', text: msg(key)});
  // Keeps the order of the pins. With three pins of which two are offered, it gives two blocks and
  // the label some_pins_could_not_load; with none offered, the label no_pinned_blocks alone.
  const pinned = (): object[] => {
    if (!pins.length) return [label('no_pinned_blocks')];
    const offered = listOffered();
    const blocks = pins.flatMap(key => {
      const xml = offered.get(key)?.xml.cloneNode(true) as Element | undefined;
      if (!xml) return [];
      // The block's usual place keeps its id, by which its monitor is found.
      xml.removeAttribute('id');
      // The gap belongs to the spacing of the usual category and would leave uneven distances
      // here.
      xml.removeAttribute('gap');
      return {kind: 'block', blockxml: xml};
    });
    const note =
      blocks.length === pins.length ? [] : [label(blocks.length ? 'some_pins_could_not_load' : 'no_pinned_blocks')];
    return [...blocks, ...note];
  };

  // Replaces the list as a whole and never alters it in place, so the arrays that an open menu
  // holds stay as they were.
  const change = (now: string[]): void => {
    pins = now;
    savePins(vm, pins, loadsExtensions);
    getWorkspace().refreshToolboxSelection();
  };
  // Goes by the place of the category in the toolbox. The sort is stable, so pins of one category
  // keep their order. With ten toolbox items the ranks of listed categories run from 0 to 9, and a
  // missing block gets 10.
  const sorted = (): string[] => {
    const offered = listOffered();
    const order: string[] = (getWorkspace().getToolbox().getToolboxItems() as any[]).map(({json}) => json?.id);
    // Those that are not in the palette just now come last.
    const rank = (key: string): number => (offered.has(key) ? order.indexOf(offered.get(key)!.category) : order.length);
    return pins.toSorted((a, b) => rank(a) - rank(b));
  };
  const entriesFor = (key: string): MenuEntry[] => {
    const isPinned = pins.includes(key);
    const others = pins.filter(pin => pin !== key);
    const moves = isPinned
      ? [
          {text: msg('move_to_top'), callback: () => change([key, ...others])},
          {text: msg('move_to_bottom'), callback: () => change([...others, key])},
          {text: msg('organize_by_category'), callback: () => change(sorted())}
        ]
      : [];
    // The default for enabled is spread first, so that an entry's own value wins.
    return [
      ...moves,
      {text: msg('pin'), enabled: !isPinned, separator: isPinned, callback: () => change([...pins, key])},
      {text: msg('unpin'), enabled: isPinned, callback: () => change(others)},
      {text: msg('unpin_all'), enabled: pins.length > 0, callback: () => change([])}
    ].map(entry => ({enabled: true, ...entry}));
  };
  addon.tab.createBlockContextMenu(
    (items, block) => {
      if (!isPinnable(block!)) return items;
      const own = entriesFor(keyOfBlock(block!));
      // The first usual entry is copied to get its separator, which leaves the given one
      // unchanged.
      return items.length ? [...own, {...items[0], separator: true}, ...items.slice(1)] : own;
    },
    {flyout: true}
  );

  // Types of extension blocks start with the extension's id and an underscore: removing pen drops
  // pen_penDown. Nothing is stored when no pin was affected.
  vm.runtime.on('EXTENSION_REMOVED', ({id}) => {
    const left = pins.filter(key => !key.startsWith(`${id}_`));
    if (left.length < pins.length) change(left);
  });

  // The palette may be there already.
  addon.tab.renewPalette();
};

const isPinnable = (block: CodeBlock): boolean => !block.isShadow() && block.isOwnDeletable() && block.isOwnMovable();

export const resources = {'userscript.js': run};
