/*
 * Gives a render function the means to save the project: a class name, a download function and
 * file operations, all made for the current store.
 */
import {useMemo, type ReactNode} from 'react';
import {useStore} from 'react-redux';
import {useAppSelector, type AppState} from '../reducers/app-state';
import {createSaveOperations, type FileOperations, type SaveOptions} from './save-bindings';

interface Props extends SaveOptions {
  className?: string;
  children: (className: string, download: () => Promise<void>, file: FileOperations) => ReactNode;
}

/** Hands what saves the project to the function inside it. */
export function SB3Downloader({className = '', children, showSaveFilePicker, onSaveFinished}: Props) {
  const store = useStore<AppState>();
  const {download, file} = useMemo(() => createSaveOperations(store, {showSaveFilePicker, onSaveFinished}),
    [store, showSaveFilePicker, onSaveFinished]);
  const name = useAppSelector(state => state.scratchGui.zp.fileHandle?.name ?? null);
  // Where file operations are available, the name of the open file is added, or null when there is
  // no file handle.
  return children(className, download, file.available ? {...file, name} : file);
}
