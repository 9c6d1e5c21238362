/*
 * The menu previews fonts on the real drawing, and so has to be able to take them back. Opening it
 * records the font and the family of each targeted text; focusing an entry dispatches that font;
 * then either the choice is kept or the record is written back. The record in the ref doubles as
 * the sign that a preview is running: whichever of the two endings comes first clears it, and the
 * other then finds nothing to do. The trigger watches for the menu closing and asks for the old
 * font each time, which is harmless after a choice.
 */
import {ChevronDown, Plus} from 'lucide-react';
import {useEffect, useRef, type PointerEvent} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import styles from './font-menu.module.css';
import {Fonts, getFontName} from './fonts';
import {isPointTextItem} from '../drawing/items';
import {getStyleTargets} from '../drawing/style';
import * as actions from '../state/actions';
import {useEditor, usePaint, usePaintProps} from '../view/context';
import {Dropdown} from '../../ui/controls/dropdown';
import {useChange} from '../../ui/hooks/use-change';

/** The font and the texts as they were when the menu was opened. */
interface Before {
  font: string;
  texts: {text: paper.PointText; family: string}[];
}

/** The font pointed at, or reached by key, is shown in the drawing at once. Without a choice the old one comes back. */
export function FontMenu() {
  const editor = useEditor();
  const {onManageFonts} = usePaintProps();
  const font = usePaint(state => state.font);
  const customFonts = usePaint(state => state.customFonts);
  const before = useRef<Before>(null);

  // Must run before the first preview, as it reads the families from the live texts. The text
  // being edited is handed over too, so that it can be among the targets.
  const remember = (): void => {
    const texts = getStyleTargets(editor.state.textEditTarget).filter(isPointTextItem);
    before.current = {font, texts: texts.map(text => ({text, family: String(text.fontFamily)}))};
  };
  const preview = (value: string): void => {
    // Without a record there is no way back, so a focus event that arrives after the menu is done
    // changes nothing.
    if (before.current) editor.dispatch(actions.changeFont(value));
  };
  const keep = (): void => {
    // Picking the font that the texts already had makes no undo step or saved image. Guide texts
    // are put back by a revert but do not count as a change here.
    const changed = before.current?.texts.some(({text, family}) => !text.guide && text.fontFamily !== family);
    // Cleared before the menu closes, or the revert on closing would undo the choice.
    before.current = null;
    if (changed) editor.onUpdateImage();
  };
  const revert = (): void => {
    if (!before.current) return;
    const {font: old, texts} = before.current;
    before.current = null;
    editor.dispatch(actions.changeFont(old));
    // The texts may have had different families, which one dispatched font cannot restore, so each
    // gets its own back after the dispatch.
    for (const {text, family} of texts) text.fontFamily = family;
    if (texts.length) editor.setSelectedItems();
  };
  // A custom family may repeat another value, which is why the keys of the entries include the
  // index.
  const all = [...Object.values(Fonts), ...customFonts.map(({family}) => family)];
  return (
    <Dropdown
      align="left"
      width={200}
      className={styles.fonts}
      renderTrigger={({open, toggle, close}) => (
        <Trigger
          font={font}
          name={getFontName(font, customFonts)}
          open={open}
          close={close}
          onClosed={revert}
          onClick={() => {
            // Only a click that opens takes the record. One that closes would otherwise record the
            // previewed font as the old one.
            if (!open) remember();
            toggle();
          }}
        />
      )}
    >
      {({close}) => (
        <>
          {all.map((value, i) => (
            <button
              key={`${i} ${value}`}
              type="button"
              role="menuitemradio"
              aria-checked={value === font}
              className={styles.entry}
              style={{fontFamily: value}}
              onPointerEnter={focusEntry}
              onFocus={() => preview(value)}
              onClick={() => {
                // Some browsers do not focus a button on click, so the font is applied here again.
                // It has to precede the comparison with the recorded families.
                preview(value);
                keep();
                close();
              }}
            >
              {getFontName(value, customFonts)}
            </button>
          ))}
          {onManageFonts && (
            <button
              type="button"
              role="menuitem"
              className={styles.manage}
              onPointerEnter={focusEntry}
              onClick={() => {
                // The old font is back before the host is called, so it does not meet a mere
                // preview. The revert on closing then finds no record.
                revert();
                close();
                onManageFonts();
              }}
            >
              <Plus size={20} aria-hidden />
              <FormattedMessage id="zp.paint.fonts.more" defaultMessage="Add more fonts..." />
            </button>
          )}
        </>
      )}
    </Dropdown>
  );
}

/**
 * Pointing moves the focus, so pointer and keyboard share one way to preview. Without
 * preventScroll the list could move under the pointer and focus yet another entry.
 */
const focusEntry = (event: PointerEvent<HTMLElement>): void => event.currentTarget.focus({preventScroll: true});

interface TriggerProps {
  font: string;
  name: string;
  open: boolean;
  close: () => void;
  onClick: () => void;
  onClosed: () => void;
}

function Trigger({font, name, open, close, onClick, onClosed}: TriggerProps) {
  const button = useRef<HTMLButtonElement>(null);
  const label = useIntl().formatMessage({id: 'paint.modeTools.font', defaultMessage: 'Font'});
  // Watching the state instead of single handlers covers every way of closing, be it a choice, a
  // second click or a press outside.
  useChange(open, isOpen => {
    if (!isOpen) onClosed();
  });
  useEffect(() => {
    if (!open) return undefined;
    // The press that leaves the menu does nothing else: it would write into the drawing.
    const leave = (event: Event): void => {
      // Presses within the trigger's parent element keep their usual effect, so that a click on
      // the trigger can still toggle.
      if (button.current!.parentElement!.contains(event.target as Node)) return;
      event.preventDefault();
      event.stopPropagation();
      close();
    };
    // The capture phase on the window comes before the handlers of the elements below, so stopping
    // the event there keeps it from the canvas.
    window.addEventListener('mousedown', leave, true);
    // Browsers may treat touch listeners on the window as passive, and then preventDefault has no
    // effect; hence the explicit false.
    window.addEventListener('touchstart', leave, {capture: true, passive: false});
    return () => {
      window.removeEventListener('mousedown', leave, true);
      // Listeners are matched by type, function and capture flag, so passive need not be repeated.
      window.removeEventListener('touchstart', leave, true);
    };
  }, [open, close]);
  return (
    <button
      ref={button}
      type="button"
      className={`field ${styles.trigger}`}
      aria-haspopup="menu"
      aria-expanded={open}
      aria-label={`${label}: ${name}`}
      title={label}
      onClick={onClick}
    >
      <span style={{fontFamily: font, fontSize: font === Fonts.BITSANDBYTES ? '.5em' : undefined}}>{name}</span>
      <ChevronDown size={12} aria-hidden />
    </button>
  );
}
