/*
 * Shows the name field and the buttons for history, grouping and stacking order. The buttons are
 * described by tables of commands, each with a function to run and a test of whether it is
 * enabled, both given the editor; the grouping and order buttons appear for vector costumes only.
 * The name takes a path of its own: it is buffered while typed and handed to onUpdateName on
 * submission, or when the field goes away because another costume is shown.
 */
import {BringToFront, Group, LayersArrowDown, LayersArrowUp, Redo2, SendToBack, Undo2, Ungroup} from 'lucide-react';
import {useEffect, useRef, type InputHTMLAttributes} from 'react';
import {defineMessages, FormattedMessage} from 'react-intl';
import {CommandButtons, FoldingCommandButtons, type CommandGroup} from './command-buttons';
import styles from './costume-bar.module.css';
import {canGroupSelection, canUngroupSelection, groupSelectedItems, ungroupSelectedItems} from '../commands/group';
import {sendBackward, sendForward, sendToBack, sendToFront} from '../commands/order';
import type {Editor} from '../editor';
import {isBitmap} from '../state/formats';
import {useCostumeId, usePaint, usePaintProps} from '../view/context';
import {BufferedInputHOC} from '../../ui/controls/buffered-input';
import {useLatest} from '../../ui/hooks/use-latest';

const labels = defineMessages({
  undo: {id: 'paint.paintEditor.undo', defaultMessage: 'Undo'},
  redo: {id: 'paint.paintEditor.redo', defaultMessage: 'Redo'},
  group: {id: 'paint.paintEditor.group', defaultMessage: 'Group'},
  ungroup: {id: 'paint.paintEditor.ungroup', defaultMessage: 'Ungroup'},
  forward: {id: 'paint.paintEditor.forward', defaultMessage: 'Forward'},
  backward: {id: 'paint.paintEditor.backward', defaultMessage: 'Backward'},
  front: {id: 'paint.paintEditor.front', defaultMessage: 'To front'},
  back: {id: 'paint.paintEditor.back', defaultMessage: 'To back'}
});

const history: readonly CommandGroup[] = [
  {
    commands: [
      {label: labels.undo, icon: Undo2, run: editor => editor.undo(), isEnabled: editor => editor.canUndo()},
      {label: labels.redo, icon: Redo2, run: editor => editor.redo(), isEnabled: editor => editor.canRedo()}
    ]
  }
];

/**
 * Enough for the four order commands; grouping and ungrouping ask more of the selection and bring
 * their own tests.
 */
const hasSelection = (editor: Editor): boolean => editor.state.selectedItems.length > 0;

const layers: readonly CommandGroup[] = [
  {
    commands: [
      {label: labels.group, icon: Group, run: groupSelectedItems, isEnabled: canGroupSelection},
      {label: labels.ungroup, icon: Ungroup, run: ungroupSelectedItems, isEnabled: canUngroupSelection}
    ]
  },
  {
    commands: [
      {label: labels.forward, icon: LayersArrowUp, run: sendForward, isEnabled: hasSelection},
      {label: labels.backward, icon: LayersArrowDown, run: sendBackward, isEnabled: hasSelection},
      {label: labels.front, icon: BringToFront, run: sendToFront, isEnabled: hasSelection},
      {label: labels.back, icon: SendToBack, run: sendToBack, isEnabled: hasSelection}
    ]
  }
];

/**
 * Created once, outside the components. Made during rendering, it would be a new component type
 * each time, and React would replace the input, losing focus and text.
 */
const NameInput = BufferedInputHOC((props: InputHTMLAttributes<HTMLInputElement>) => <input {...props} />);

/** What concerns the costume as a whole, whichever tool is chosen. */
export function CostumeBar() {
  const {name = '', isBackdrop = false, onUpdateName} = usePaintProps();
  // Used as key below: another costume gets a new name field, while a new image of the same
  // costume keeps the field and what is being typed.
  const costumeId = useCostumeId();
  const isVector = usePaint(state => !isBitmap(state.format));
  return (
    <>
      <CostumeName key={costumeId} name={name} isBackdrop={isBackdrop} onUpdateName={onUpdateName} />
      <CommandButtons entries={history} />
      {isVector && (
        <>
          <hr />
          <FoldingCommandButtons entries={layers} />
        </>
      )}
    </>
  );
}

interface CostumeNameProps {
  name: string;
  isBackdrop: boolean;
  onUpdateName: (name: string) => void;
}

/** What is typed when another costume is shown is still the name of this one. */
function CostumeName({name, isBackdrop, onUpdateName}: CostumeNameProps) {
  // Text not handed over yet, or null if there is none. An empty string is text too, hence the
  // comparison with null below.
  const typed = useRef<string>(null);
  const latest = useLatest(onUpdateName);
  const submit = (text: string): void => {
    // Cleared first, so that the cleanup does not report the same name a second time.
    typed.current = null;
    onUpdateName(text);
  };
  useEffect(
    () => () => {
      // Runs when the field is removed. After 'cat' and Enter, then 'dog' without Enter, it still
      // reports 'dog'. It goes through latest because the effect is not set up again when
      // onUpdateName changes.
      if (typed.current !== null) latest.current(typed.current);
    },
    [latest]
  );
  return (
    <label className={`labelled ${styles.name}`}>
      {isBackdrop ? (
        <FormattedMessage id="paint.paintEditor.backdrop" defaultMessage="Backdrop" />
      ) : (
        <FormattedMessage id="paint.paintEditor.costume" defaultMessage="Costume" />
      )}
      <NameInput
        className="field"
        value={name}
        onSubmit={submit}
        onInput={({currentTarget}) => {
          typed.current = currentTarget.value;
        }}
      />
    </label>
  );
}
