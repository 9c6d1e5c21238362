/*
 * Commands are declared as data, each with a label, an icon, what to run and, where needed, tests
 * for being enabled or checked. They are collected in plain groups and in menus of groups, and
 * three components arrange these for different tools. The commands themselves live elsewhere; here
 * it is decided only where they appear and under what conditions. Since the groups are shared, a
 * change to one reaches each bar that lists it.
 */
import {
  ClipboardPaste,
  Copy,
  Crosshair,
  FlipHorizontal,
  FlipVertical,
  Scissors,
  SquaresExclude,
  SquaresIntersect,
  SquaresSubtract,
  SquaresUnite,
  Trash2,
  type LucideIcon
} from 'lucide-react';
import {defineMessages, type MessageDescriptor} from 'react-intl';
import {
  CommandButtons,
  FoldingCommandButtons,
  type CommandButton,
  type CommandGroup,
  type CommandMenu
} from './command-buttons';
import {BevelledCorner, CurvedPoint, RoundCorner, RoundEnds, SpikedCorner, SquareEnds, StraightPoint} from './icons';
import {centerSelection, flipHorizontally, flipVertically} from '../commands/arrange';
import {copySelection, cutSelection, pasteItems} from '../commands/clipboard';
import {canCombine, combineShapes} from '../commands/combine';
import {
  canStyleEnds,
  haveJoin,
  haveRoundEnds,
  haveSquareEnds,
  roundEnds,
  setJoin,
  squareEnds,
  type Join
} from '../commands/outlines';
import {curvePoints, hasSelectedUncurvedPoints, hasSelectedUnpointedPoints, sharpenPoints} from '../commands/points';
import {deleteSelection} from '../commands/remove';

/**
 * The ids are what translations are found by, so changing a default text is harmless while
 * changing an id loses its translations.
 */
const labels = defineMessages({
  curved: {id: 'paint.modeTools.curved', defaultMessage: 'Curved'},
  pointed: {id: 'paint.modeTools.pointed', defaultMessage: 'Pointed'},
  copy: {id: 'paint.modeTools.copy', defaultMessage: 'Copy'},
  cut: {id: 'paint.modeTools.cut', defaultMessage: 'Cut'},
  paste: {id: 'paint.modeTools.paste', defaultMessage: 'Paste'},
  delete: {id: 'paint.modeTools.delete', defaultMessage: 'Delete'},
  flipHorizontal: {id: 'paint.modeTools.flipHorizontal', defaultMessage: 'Flip horizontally'},
  flipVertical: {id: 'paint.modeTools.flipVertical', defaultMessage: 'Flip vertically'},
  center: {id: 'paint.modeTools.movementCenter', defaultMessage: 'Move to center'},
  combine: {id: 'paint.modeTools.combine', defaultMessage: 'Combine shapes'},
  combineHint: {
    id: 'paint.modeTools.combineHint',
    defaultMessage: 'Hold Shift to remove the shapes that are combined.'
  },
  merge: {id: 'cv.paint.modeTools.merge', defaultMessage: 'Merge'},
  mask: {id: 'cv.paint.modeTools.mask', defaultMessage: 'Mask'},
  subtract: {id: 'cv.paint.modeTools.subtract', defaultMessage: 'Subtract'},
  exclude: {id: 'cv.paint.modeTools.filter', defaultMessage: 'Exclude'},
  outlines: {id: 'paint.modeTools.outlines', defaultMessage: 'Ends and corners'},
  roundEnds: {id: 'cv.paint.modeTools.endRounded', defaultMessage: 'Rounded ends'},
  squareEnds: {id: 'cv.paint.modeTools.endSquared', defaultMessage: 'Squared ends'},
  spiked: {id: 'cv.paint.modeTools.joinSpiked', defaultMessage: 'Spiked corners'},
  rounded: {id: 'cv.paint.modeTools.joinRounded', defaultMessage: 'Rounded corners'},
  bevelled: {id: 'cv.paint.modeTools.joinBeveled', defaultMessage: 'Bevelled corners'}
});

/**
 * Each command has its own test, so with a mixed selection of points both can be enabled at once.
 */
const points: CommandGroup = {
  commands: [
    {label: labels.curved, icon: CurvedPoint, run: curvePoints, isEnabled: hasSelectedUncurvedPoints},
    {label: labels.pointed, icon: StraightPoint, run: sharpenPoints, isEnabled: hasSelectedUnpointedPoints}
  ]
};

/**
 * Only pasting carries a test here; copying, cutting and deleting have no enabling condition in
 * this table.
 */
const clipboard: CommandGroup = {
  commands: [
    {label: labels.copy, icon: Copy, run: copySelection},
    {label: labels.cut, icon: Scissors, run: cutSelection},
    {
      label: labels.paste,
      icon: ClipboardPaste,
      run: pasteItems,
      // Asks the editor's own clipboard in the state, not that of the system.
      isEnabled: editor => editor.state.clipboard.items.length > 0
    },
    {label: labels.delete, icon: Trash2, run: deleteSelection}
  ]
};

/**
 * None of these has a test or a checked state, as they are single actions and not settings.
 */
const arrange: CommandGroup = {
  commands: [
    {label: labels.flipHorizontal, icon: FlipHorizontal, run: flipHorizontally},
    {label: labels.flipVertical, icon: FlipVertical, run: flipVertically},
    {label: labels.center, icon: Crosshair, run: centerSelection}
  ]
};

/**
 * The four entries differ in the operation alone. combineShapes is called once while the module
 * loads and returns the function that a click runs; nothing is combined at that point. All share
 * one test, so they are enabled and disabled together.
 */
const combine: CommandMenu = {
  label: labels.combine,
  icon: SquaresUnite,
  groups: [
    {
      hint: labels.combineHint,
      commands: [
        {label: labels.merge, icon: SquaresUnite, run: combineShapes('unite'), isEnabled: canCombine},
        {label: labels.mask, icon: SquaresIntersect, run: combineShapes('intersect'), isEnabled: canCombine},
        {label: labels.subtract, icon: SquaresSubtract, run: combineShapes('subtract'), isEnabled: canCombine},
        {label: labels.exclude, icon: SquaresExclude, run: combineShapes('exclude'), isEnabled: canCombine}
      ]
    }
  ]
};

/**
 * Ends and corners are two groups because they are independent settings: one of each can be
 * checked at the same time. Every command shares the test for being enabled, while the checked
 * state comes from the selection's outlines.
 */
const outlines: CommandMenu = {
  label: labels.outlines,
  icon: RoundCorner,
  groups: [
    {
      commands: [
        {label: labels.roundEnds, icon: RoundEnds, run: roundEnds, isEnabled: canStyleEnds, isChecked: haveRoundEnds},
        {
          label: labels.squareEnds,
          icon: SquareEnds,
          run: squareEnds,
          isEnabled: canStyleEnds,
          isChecked: haveSquareEnds
        }
      ]
    },
    {
      commands: [
        joinCommand(labels.spiked, SpikedCorner, 'miter'),
        joinCommand(labels.rounded, RoundCorner, 'round'),
        joinCommand(labels.bevelled, BevelledCorner, 'bevel')
      ]
    }
  ]
};

/**
 * Binds one kind of join to both the action and the check, so the two cannot drift apart: 'round'
 * yields a command that sets round joins and is checked when the outlines have them. As a function
 * declaration it is hoisted, so the table above can already call it while the module loads.
 */
function joinCommand(label: MessageDescriptor, icon: LucideIcon, join: Join): CommandButton {
  return {label, icon, run: setJoin(join), isEnabled: canStyleEnds, isChecked: haveJoin(join)};
}

/**
 * The clipboard stands in the plain row; the rest goes to the folding one.
 */
export const SelectOptions = () => (
  <>
    <CommandButtons entries={[clipboard]} />
    <hr />
    <FoldingCommandButtons entries={[arrange, combine, outlines]} />
  </>
);

/**
 * Here the point commands take the plain row, so the clipboard moves to the front of the folding
 * one, which is also marked as early.
 */
export const ReshapeOptions = () => (
  <>
    <CommandButtons entries={[points]} />
    <hr />
    <FoldingCommandButtons early entries={[clipboard, arrange, combine, outlines]} />
  </>
);

/**
 * Bitmap selections have no shapes to combine and no outlines to style, so only the arranging
 * commands follow the clipboard.
 */
export const BitSelectOptions = () => (
  <>
    <CommandButtons entries={[clipboard]} />
    <hr />
    <FoldingCommandButtons entries={[arrange]} />
  </>
);
