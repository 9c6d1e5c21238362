/*
 * Shows the dialog for a custom block around a real declaration block, which lives in a small
 * workspace of its own. SignatureEditor creates that block and hands it up once; the buttons and
 * options then call its methods directly. Changes in the workspace come back as a mutation kept in
 * state, and from that the name check, the warning and the OK button follow. The block itself
 * stays the source of the result: confirming reads a mutation from it again.
 */
import {Hash, Hexagon, Type, type LucideIcon} from 'lucide-react';
import {useEffect, useRef, useState, type ReactNode} from 'react';
import {defineMessages, FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import type {CodeWorkspace, DeclarationBlock} from '../../../../platform/block-editor';
import {ScratchBlocksLoader} from '../../../base/workspace/scratch-blocks-loader';
import {useChange} from '../../../../ui/hooks/use-change';
import {useLatest} from '../../../../ui/hooks/use-latest';
import type {VM} from '../../../../vm/virtual-machine';
import {useAppSelector} from '../../../base/reducers/app-state';
import {WindowedModal} from '../../../../ui/windows/windowed-modal';
import {Checkbox} from '../../../../ui/controls/checkbox';
import {BlockColorPicker, DEFAULT_BLOCK_COLOR} from './block-color-picker';
import {isNameTaken} from './procedure-names';
import styles from './custom-procedures.module.css';

const messages = defineMessages({
  title: {id: 'gui.customProcedures.myblockModalTitle', defaultMessage: 'Make a Block'},
  addNumberOrText: {id: 'gui.customProcedures.addAnInputNumberText', defaultMessage: 'Add an input'},
  numberOrText: {id: 'gui.customProcedures.numberTextType', defaultMessage: 'number or text'},
  addBoolean: {id: 'gui.customProcedures.addAnInputBoolean', defaultMessage: 'Add an input'},
  boolean: {id: 'gui.customProcedures.booleanType', defaultMessage: 'boolean'},
  addLabel: {id: 'gui.customProcedures.addALabel', defaultMessage: 'Add a label'},
  text: {id: 'gui.customProcedures.labelType', defaultMessage: 'plain text'}
});

/**
 * These are names of methods on the declaration block, which the buttons call by key.
 */
type Addition = 'addStringNumberExternal' | 'addBooleanExternal' | 'addLabelExternal';
const additions: Array<{add: Addition; Icon: LucideIcon; label: MessageDescriptor; type: MessageDescriptor}> = [
  {add: 'addStringNumberExternal', Icon: Hash, label: messages.addNumberOrText, type: messages.numberOrText},
  {add: 'addBooleanExternal', Icon: Hexagon, label: messages.addBoolean, type: messages.boolean},
  {add: 'addLabelExternal', Icon: Type, label: messages.addLabel, type: messages.text}
];

/** Makes a custom block or edits its signature. The result is a mutation, or nothing when the user cancels. */
export function CustomProcedures({vm, onRequestClose}: {vm: VM; onRequestClose: (mutation?: Element) => void}) {
  const intl = useIntl();
  const mutator: Element = useAppSelector(state => state.scratchGui.customProcedures.mutator);
  const oldCode = useAppSelector(state => state.scratchGui.customProcedures.oldCode);
  // Null until the workspace has been set up; the buttons and options do nothing to a block before
  // that.
  const [block, setBlock] = useState<DeclarationBlock | null>(null);
  const [signature, setSignature] = useState<Element>(mutator);
  const [warp, setWarp] = useState(false);
  const [isGlobal, setGlobal] = useState(false);
  const [color, setColor] = useState(DEFAULT_BLOCK_COLOR);
  const code = signature.getAttribute('proccode') ?? '';
  const isTaken = isNameTaken(vm, code, oldCode, isGlobal);
  // A name made of spaces alone counts as empty.
  const isValid = code.trim() !== '' && !isTaken;

  // Copies the block's settings into state, from which the controls are drawn. From here on the
  // two must move together, so each handler below sets both the state and the block.
  const open = (declaration: DeclarationBlock): void => {
    setBlock(declaration);
    setWarp(declaration.getWarp());
    setGlobal(declaration.getGlobal());
    setColor(declaration.getCustomColor() ?? DEFAULT_BLOCK_COLOR);
  };
  // The Enter key gets here without passing the disabled OK button, so validity is checked again.
  // If the name turns out to be taken at the last moment, setting the signature renders the dialog
  // again, which brings up the warning, and the dialog stays open.
  const submit = (): void => {
    if (!block || !isValid) return;
    const mutation = block.mutationToDom!() as Element;
    // Others in a room may have taken the name since the last letter.
    if (isNameTaken(vm, code, oldCode, isGlobal)) return setSignature(mutation);
    // Leaves the default colour out of the result. The comparison uses capitals because the colour
    // input reports small letters: '#ff6680' is removed as well.
    if (color.toUpperCase() === DEFAULT_BLOCK_COLOR) mutation.removeAttribute('customcolor');
    onRequestClose(mutation);
  };
  useEnterKey(submit);

  return (
    <WindowedModal
      id="customProceduresModal"
      contentLabel={intl.formatMessage(messages.title)}
      width={Math.min(720, innerWidth - 40)}
      height={Math.min(600, innerHeight - 40)}
      minWidth={540}
      minHeight={440}
      maximizable={false}
      centered
      onRequestClose={() => onRequestClose()}
    >
      <div className={styles.dialog}>
        <SignatureEditor mutator={mutator} onOpen={open} onChange={setSignature} />
        <div className={styles.additions}>
          {additions.map(({add, Icon, label, type}) => (
            <button key={add} type="button" onClick={() => block?.[add]()}>
              <Icon size={28} strokeWidth={1.75} aria-hidden />
              <b>
                <FormattedMessage {...label} />
              </b>
              <span>
                <FormattedMessage {...type} />
              </span>
            </button>
          ))}
        </div>
        <BlockColorPicker
          color={color}
          onChange={chosen => {
            setColor(chosen);
            block?.setCustomColor(chosen);
          }}
        />
        <div className={styles.footer}>
          <Option
            checked={isGlobal}
            onChange={checked => {
              setGlobal(checked);
              block?.setGlobal(checked);
            }}
          >
            <FormattedMessage id="gui.customProcedures.global" defaultMessage="[Beta]Make this block global" />
          </Option>
          <Option
            checked={warp}
            onChange={checked => {
              setWarp(checked);
              block?.setWarp(checked);
            }}
          >
            <FormattedMessage
              id="gui.customProcedures.runWithoutScreenRefresh"
              defaultMessage="Run without screen refresh"
            />
          </Option>
          <button type="button" className="button" onClick={() => onRequestClose()}>
            <FormattedMessage id="gui.customProcedures.cancel" defaultMessage="Cancel" />
          </button>
          <button type="button" className="button button-primary" disabled={!isValid} onClick={submit}>
            <FormattedMessage id="gui.customProcedures.ok" defaultMessage="OK" />
          </button>
        </div>
        {isTaken && (
          <p className={styles.taken} role="alert">
            <FormattedMessage
              id="gui.customProcedures.duplicateName"
              defaultMessage="A block with this name already exists"
            />
          </p>
        )}
      </div>
    </WindowedModal>
  );
}

function Option({
  checked,
  onChange,
  children
}: {
  checked: boolean;
  onChange: (checked: boolean) => void;
  children: ReactNode;
}) {
  return (
    <label className={styles.option}>
      <Checkbox checked={checked} onChange={event => onChange(event.target.checked)} />
      {children}
    </label>
  );
}

/** Enter confirms, except where it means something else. */
function useEnterKey(submit: () => void): void {
  // `submit` is a new function at each render. Reading it through a ref keeps one listener
  // registered and still calls the version that knows the current name.
  const latest = useLatest(submit);
  useEffect(() => {
    const press = (event: KeyboardEvent): void => {
      // On a focused button, Enter already clicks it; without this test, Enter on Cancel would
      // also confirm. The optional call covers targets without `closest`, such as the document
      // itself.
      const isElsewhere = (event.target as Element).closest?.('input, textarea, button');
      if (event.key === 'Enter' && !isElsewhere) latest.current();
    };
    document.addEventListener('keydown', press);
    return () => document.removeEventListener('keydown', press);
  }, [latest]);
}

interface EditorProps {
  mutator: Element;
  onOpen: (block: DeclarationBlock) => void;
  onChange: (mutation: Element) => void;
}

/** A workspace that holds nothing but the block that is being made; its labels are text fields. */
function SignatureEditor({mutator, onOpen, onChange}: EditorProps) {
  const container = useRef<HTMLDivElement>(null);
  const block = useRef<DeclarationBlock | null>(null);
  const areFontsLoaded = useAppSelector(state => state.scratchGui.fontsLoaded);
  const latest = useLatest({onOpen, onChange, areFontsLoaded});

  // Runs again only for another `mutator`. The callbacks come through `latest`, since the parent
  // creates `onOpen` at each render; as a dependency it would throw away the block, and with it
  // what the user has typed.
  useEffect(() => {
    const library = ScratchBlocksLoader.get();
    const workspace = library.inject(container.current!, {
      toolbox: null,
      comments: false,
      collapse: false,
      zoom: {controls: false, wheel: false, startScale: 1},
      grid: {spacing: 40, length: 2, colour: 'rgba(140, 140, 140, 0.25)', snap: false}
    });
    // Nobody needs to hear of a block without a signature.
    library.Events.disable();
    const declaration = workspace.newBlock('procedures_declaration') as DeclarationBlock;
    declaration.setMovable(false);
    declaration.setDeletable(false);
    declaration.contextMenu = false;
    // The signature goes in before the block is drawn, so that the first rendering already has its
    // inputs and labels.
    declaration.domToMutation!(mutator);
    declaration.initSvg();
    declaration.render();
    // Has to match the `disable` above: the switch belongs to the whole library, not to this
    // workspace, and the listener below depends on events.
    library.Events.enable();
    center(workspace, declaration);
    const area = workspace.getInjectionDiv() as HTMLElement;
    area.ariaLabel = declaration.toString();
    workspace.addChangeListener(event => {
      // Interface events such as selecting or clicking leave the signature as it is, and a block
      // that is being disposed has none to report.
      if (event.isUiEvent || declaration.isDeadOrDying()) return;
      latest.current.onChange(declaration.mutationToDom!() as Element);
      area.ariaLabel = declaration.toString();
      center(workspace, declaration);
    });
    // Tab comes here, and leads into the texts from either side.
    area.tabIndex = 0;
    area.addEventListener('focus', ({relatedTarget: before}) => {
      // `relatedTarget` is null when focus comes from outside the page. A mouse click normally
      // does not match `:focus-visible`, so clicking the area does not jump into a text.
      if (!(before instanceof Node) || !area.matches(':focus-visible')) return;
      // If the element that had focus comes later in the document, the user went backwards and
      // enters at the last part: with three inputs that is index 2. Otherwise it is index 0.
      const isFromBelow = area.compareDocumentPosition(before) & Node.DOCUMENT_POSITION_FOLLOWING;
      declaration.editPart_(isFromBelow ? declaration.inputList.length - 1 : 0);
    });
    // The size has to be updated first, because centring reads the view's measurements. The
    // observer also reports once right after it starts.
    const observer = new ResizeObserver(() => {
      library.svgResize(workspace);
      center(workspace, declaration);
    });
    observer.observe(container.current!);
    block.current = declaration;
    latest.current.onOpen(declaration);
    // Once the window stands still.
    const opening = container.current!.closest('.addon-window')?.getAnimations() ?? [];
    // Cancelling an animation rejects its `finished` promise, so this waits for all to settle
    // rather than succeed. With no animation it goes on almost at once.
    void Promise.allSettled(opening.map(animation => animation.finished)).then(() => {
      // The dialog may have closed in the meantime. If the fonts are still missing, the change
      // handler below sets the focus when they arrive.
      if (latest.current.areFontsLoaded && !declaration.isDeadOrDying()) declaration.focusLastEditor_();
    });
    // The text editor sits in the library's widget element outside this workspace, so it is closed
    // while its block still exists.
    return () => {
      observer.disconnect();
      library.WidgetDiv.hide();
      workspace.dispose();
    };
  }, [mutator, latest]);

  // Text has other widths once the real fonts are there, so the block is drawn and centred again
  // before an editor is placed over its label.
  useChange(areFontsLoaded, areLoaded => {
    if (!areLoaded || !block.current) return;
    block.current.render();
    center(block.current.workspace as unknown as CodeWorkspace, block.current);
    block.current.focusLastEditor_();
  });

  return <div ref={container} className={styles.workspace} />;
}

/** A block that is wider than the view shows its end, where the user adds to it. */
function center(workspace: CodeWorkspace, block: DeclarationBlock): void {
  // `true` asks for workspace coordinates, the same units as the block's size and position.
  const view = workspace.getMetricsManager().getViewMetrics(true);
  const {width, height} = block.getHeightWidth();
  const {x, y} = block.getRelativeToSurfaceXY();
  // In a view 400 wide that starts at 0, a block of 300 gets its left edge at 50. One of 500 gets
  // it at -100, so its right edge meets that of the view at 400.
  const left = view.left + (width > view.width ? view.width - width : (view.width - width) / 2);
  const dx = left - x;
  const dy = view.top + (view.height - height) / 2 - y;
  // Moving the block fires a change event, and the listener calls this function again. The second
  // call finds nothing left to move and stops here; without this check the two could keep calling
  // each other.
  if (Math.abs(dx) < 1 && Math.abs(dy) < 1) return;
  block.moveBy(dx, dy);
  // A label that is being edited goes with its block.
  ScratchBlocksLoader.get().WidgetDiv.repositionForWindowResize();
}
