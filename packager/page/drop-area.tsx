import {useState, type DragEvent, type ReactNode} from 'react';
import {whileOver} from '../../ui/hooks/drag-over';
import {classes} from '../../ui/styles/classes';
import styles from './drop-area.module.css';

const holdsFiles = ({dataTransfer}: DragEvent): boolean => dataTransfer.types.includes('Files');

/** Takes files that are dropped on what it holds. Other drags are left to the browser. */
export function DropArea({onDrop, children}: {onDrop: (files: FileList) => void; children: ReactNode}) {
  const [isDropping, setIsDropping] = useState(false);
  const take = (event: DragEvent): void => {
    if (!holdsFiles(event)) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'copy';
    setIsDropping(true);
  };
  return (
    <div
      className={classes(isDropping && styles.dropping)}
      {...whileOver(take)}
      onDragLeave={event => {
        if (!event.currentTarget.contains(event.relatedTarget as Node)) setIsDropping(false);
      }}
      onDrop={event => {
        setIsDropping(false);
        const {files} = event.dataTransfer;
        // An area inside this one may have taken them.
        if (event.defaultPrevented || !holdsFiles(event) || !files.length) return;
        event.preventDefault();
        onDrop(files);
      }}
    >
      {children}
    </div>
  );
}
