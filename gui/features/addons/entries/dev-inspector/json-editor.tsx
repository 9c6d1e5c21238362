/*
 * Shows JSON in a Monaco editor with buttons to undo and apply. Each edit goes into `typed`, which
 * `badLine` checks at every render; a syntax error takes the message line and disables the apply
 * button, so `onApply` gets parsed values. What `onApply` answers is shown until the next edit.
 */
import {CircleAlert} from 'lucide-react';
import {useEffect, useRef, useState} from 'react';
import {CODE_FONT, loadMonaco, type Monaco} from '../../../source-editor/monaco';
import {badLine} from './json-text';
import styles from './inspector.module.css';

interface JsonEditorProps {
  text: string;
  isDark: boolean;
  msg: (key: string, values?: Record<string, unknown>) => string;
  /** Answers what is wrong with it, if anything is. */
  onApply: (value: any) => string | void;
}

/** Works with the text only once it can be read. Another text needs an editor of its own. */
export function JsonEditor({text, isDark, msg, onApply}: JsonEditorProps) {
  const place = useRef<HTMLDivElement>(null);
  // Null until Monaco has loaded, hence the optional calls on it.
  const editor = useRef<ReturnType<typeof Monaco.editor.create> | null>(null);
  const [typed, setTyped] = useState(text);
  const [problem, setProblem] = useState('');
  const line = badLine(typed);

  useEffect(() => {
    let isOver = false;
    void loadMonaco().then(monaco => {
      // Monaco loads asynchronously, so the component may be gone or its text replaced by now; an
      // editor created then would never be disposed.
      if (isOver || !place.current) return;
      editor.current = monaco.editor.create(place.current, {
        value: text,
        language: 'json',
        automaticLayout: true,
        fontFamily: CODE_FONT,
        fontSize: 13,
        minimap: {enabled: false},
        scrollbar: {verticalScrollbarSize: 10, horizontalScrollbarSize: 10},
        scrollBeyondLastLine: false,
        tabSize: 2,
        theme: isDark ? 'vs-dark' : 'vs'
      });
      // The undo button's `setValue` lands here too, so `typed` equals `text` again and both
      // buttons are disabled.
      editor.current.onDidChangeModelContent(() => {
        setTyped(editor.current!.getValue());
        setProblem('');
      });
    });
    return () => {
      isOver = true;
      // The model is fetched before the editor is disposed, because a disposed editor no longer
      // gives it.
      editor.current?.getModel()?.dispose();
      editor.current?.dispose();
      editor.current = null;
    };
  }, [text, isDark]);

  const shown = line === null ? problem : msg('unreadable', {line});
  return (
    <div className={styles.json}>
      <div ref={place} className={styles.editor} />
      <footer>
        <p role="status">
          {shown && <CircleAlert size={16} />}
          {shown}
        </p>
        <button
          type="button"
          className="button"
          disabled={typed === text}
          onClick={() => editor.current?.setValue(text)}
        >
          {msg('undo')}
        </button>
        <button
          type="button"
          className="button button-primary"
          disabled={line !== null || typed === text}
          onClick={() => setProblem(onApply(JSON.parse(typed)) ?? '')}
        >
          {msg('apply')}
        </button>
      </footer>
    </div>
  );
}
