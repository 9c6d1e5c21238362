/*
 * Lets the user set, replace or clear a single file, through the browser's dialog or by dropping
 * one on the box. The box keeps no state of its own: the owner passes `file` in and has to store
 * what `onChange` reports.
 */
import {X, type LucideIcon} from 'lucide-react';
import type {ReactNode} from 'react';
import {IconButton} from '../../ui/controls/icon-button';
import {chooseFile} from '../../ui/desktop/choose-file';
import {classes} from '../../ui/styles/classes';
import {useTranslation} from '../locales/translate';
import {DropArea} from './drop-area';
import styles from './file-box.module.css';

interface FileBoxProps {
  file: File | null;
  /** Null: the user wants none. */
  onChange: (file: File | null) => void;
  accept: string;
  icon: LucideIcon;
  /**
   * Stands in place of the icon.
   */
  previews?: ReactNode;
}

/** The browser's own dialog looks at names and kinds alike; a dropped file can be anything. */
const isAccepted = ({name, type}: File, accept: string): boolean =>
  accept
    .split(',')
    .some(kind => (kind.startsWith('.') ? name.toLowerCase().endsWith(kind) : type.startsWith(kind.replace('*', ''))));

/** One button: choose a file, or drop it there. */
export function FileBox({file, onChange, accept, icon: Icon, previews}: FileBoxProps) {
  const translate = useTranslation();
  const choose = async (): Promise<void> => {
    const chosen = await chooseFile(accept);
    // Without a choice the present file stays; only the button with the cross reports null.
    if (chosen) onChange(chosen);
  };
  return (
    <DropArea onDrop={([dropped]) => isAccepted(dropped, accept) && onChange(dropped)}>
      <div className={classes(styles.box, file && styles.set)}>
        <button type="button" title={file?.name} onClick={() => void choose()}>
          {previews ?? <Icon size={16} />}
          <span>{file ? translate('fileInput.selected', {file: file.name}) : translate('fileInput.select')}</span>
        </button>
        {file && <IconButton icon={X} title={translate('fileInput.clear')} onClick={() => onChange(null)} />}
      </div>
    </DropArea>
  );
}
