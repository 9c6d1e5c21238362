/*
 * Lets the user pick a font file, try it, name it and add it to the project. The browser's
 * FontFace loads the chosen file first, which both checks it and supplies the preview; the name,
 * playground and fallback fields appear after that. Adding wraps the kept bytes in a storage asset
 * and hands it to the font manager with the name and the fallback. A failure in either step ends
 * in the same message, and the screen stays open.
 */
import {CircleAlert, FolderOpen} from 'lucide-react';
import {useEffect, useRef, useState} from 'react';
import {FormattedMessage} from 'react-intl';
import {Field} from '../../../ui/controls/field';
import {useVm} from '../../base/reducers/app-state';
import {DEFAULT_FALLBACK, FallbackFontPicker, FontPlayground} from './font-fields';
import {ScreenButtons} from './screen-buttons';
import styles from './fonts.module.css';

/**
 * Serves as the filter of the file chooser and as the list of endings that are taken over as the
 * asset's format.
 */
export const FONT_FORMATS = ['ttf', 'otf', 'woff', 'woff2'];

interface ChosenFont {
  bytes: Uint8Array<ArrayBuffer>;
  format: string;
  /** Shows the preview, and exists as long as it does. */
  face: FontFace;
}

/**
 * Gives each file that is read a family name of its own, GUITempFont1, then GUITempFont2, so a
 * preview cannot be drawn with the face of an earlier file.
 */
let previews = 0;

/** Fails for a file that is no font. */
async function readFont(file: File): Promise<ChosenFont> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  // 'Marker.TTF' gives 'ttf'. A name without a dot gives the whole name, which is no known format
  // and is recorded as 'ttf' below.
  const ending = file.name.split('.').at(-1)!.toLowerCase();
  // The face gets a copy, which keeps the bytes for the asset independent of it.
  const face = new FontFace(`GUITempFont${++previews}`, bytes.slice());
  // Rejects when the browser cannot parse the data, so a damaged file never becomes the chosen
  // font.
  await face.load();
  return {bytes, face, format: FONT_FORMATS.includes(ending) ? ending : 'ttf'};
}

export function AddFontFromFile({onClose}: {onClose: () => void}) {
  const {fontManager, storage} = useVm().runtime;
  const chooser = useRef<HTMLInputElement>(null);
  const [font, setFont] = useState<ChosenFont | null>(null);
  const [fileName, setFileName] = useState('');
  const [name, setName] = useState('');
  const [problem, setProblem] = useState<string | null>(null);
  const [fallback, setFallback] = useState(DEFAULT_FALLBACK);

  // The preview's face is on the page just as long as its font is chosen. Choosing again or
  // leaving the screen runs the cleanup.
  useEffect(() => {
    if (!font) return undefined;
    document.fonts.add(font.face);
    return () => void document.fonts.delete(font.face);
  }, [font]);

  const choose = async (file: File | undefined): Promise<void> => {
    // Cleared before reading, so the old preview is gone and Add is disabled until the new file
    // has proved readable.
    setFont(null);
    setProblem(null);
    setFileName(file?.name ?? '');
    if (!file) return;
    try {
      setFont(await readFont(file));
      // The suggestion ends at the first dot: 'Marker.bold.ttf' suggests 'Marker'.
      setName(file.name.split('.')[0]);
    } catch (error) {
      setProblem((error as Error).message);
    }
  };
  /** What the project can call the font. */
  const usableName = (): string =>
    fontManager.getUnusedCustomFont(name).trim() || fontManager.getUnusedCustomFont('Font');
  // Runs only with a font chosen, as Add is disabled otherwise. The name is worked out again here
  // and not taken from the field, which is corrected only on blur.
  const add = (): void => {
    try {
      const asset = storage!.createAsset(storage!.AssetType.Font, font!.format, font!.bytes, null, true);
      fontManager.addCustomFont(usableName(), fallback, asset);
      onClose();
    } catch (error) {
      setProblem((error as Error).message);
    }
  };
  return (
    <>
      <p className={styles.heading}>
        <FormattedMessage id="zp.fonts.custom.file" defaultMessage="Select a font file from your computer:" />
      </p>
      <p className={styles.file}>
        <button type="button" className="button" onClick={() => chooser.current!.click()}>
          <FolderOpen size={16} />
          <FormattedMessage id="vn.customThemes.import.choose" defaultMessage="Choose file" />
        </button>
        <span>{fileName}</span>
      </p>
      <input
        ref={chooser}
        hidden
        type="file"
        accept={FONT_FORMATS.map(format => `.${format}`).join()}
        onChange={event => void choose(event.target.files?.[0])}
      />
      {problem !== null && (
        <p className="field-message" role="alert">
          <CircleAlert size={16} />
          <FormattedMessage
            id="zp.fonts.readError"
            defaultMessage="Failed to read font file: {error}"
            values={{error: problem}}
          />
        </p>
      )}
      {font && (
        <>
          <Field
            stacked
            autoFocus
            label={<FormattedMessage id="zp.fonts.custom.name" defaultMessage="Give the font a name:" />}
            value={name}
            onChange={event => setName(event.target.value)}
            onBlur={() => name.trim() && setName(usableName())}
            onKeyDown={event => event.key === 'Enter' && event.currentTarget.blur()}
          />
          <FontPlayground family={`${font.face.family}, "${fallback}"`} />
          <FallbackFontPicker fallback={fallback} onChange={setFallback} />
        </>
      )}
      <ScreenButtons onClose={onClose} onAdd={add} disabled={!font || !name.trim()} />
    </>
  );
}
