import {createContext, useContext, useSyncExternalStore} from 'react';
import {useSelector} from 'react-redux';
import type {Editor, EditorStatus} from '../editor';
import type {PaintEditorProps} from '../props';
import type {PaintState} from '../state/types';

export const EditorContext = createContext<Editor | null>(null);

export const PropsContext = createContext<PaintEditorProps | null>(null);

/** What the page gave the editor: the costume's name, the size of the stage, whom to tell. */
export const usePaintProps = (): PaintEditorProps => useContext(PropsContext)!;

/** Names the costume that is shown. Stays the same when somebody else changes its picture. */
export const useCostumeId = (): string => {
  const {costumeId, imageId} = usePaintProps();
  return costumeId ?? imageId;
};

/** The editor that a control stands in. */
export const useEditor = (): Editor => useContext(EditorContext)!;

/** A part of the paint editor's state. */
export const usePaint = <T>(select: (state: PaintState) => T): T =>
  useSelector((state: {scratchPaint: PaintState}) => select(state.scratchPaint));

/** The one chosen for the drawing, or else that of the page. */
export const useDrawingTheme = (hostTheme: 'light' | 'dark' = 'light'): 'light' | 'dark' => {
  const ownTheme = usePaint(state => state.theme);
  return ownTheme === 'default' ? hostTheme : ownTheme;
};

/** Whether the drawing can be edited right now. */
export const useEditorStatus = (): EditorStatus => {
  const editor = useEditor();
  return useSyncExternalStore(editor.subscribe, () => editor.status);
};
