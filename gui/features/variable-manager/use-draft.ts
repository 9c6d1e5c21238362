import {useState, type FocusEvent} from 'react';

/**
 * What the user types into a field whose value goes on changing. From the first focus on the field belongs to the user;
 * what was not changed is not stored. `store` says whether it took the text; if not, the field keeps it.
 */
export function useDraft(value: string, store: (text: string) => boolean, onCancel = (): void => {}) {
  const [draft, setDraft] = useState<{start: string; text: string} | null>(null);
  const isChanged = draft !== null && draft.text !== draft.start;
  const save = (): boolean => !isChanged || store(draft.text);
  return {
    commit(): void {
      if (save()) setDraft(draft && {start: draft.text, text: draft.text});
    },
    /** Back to the value, without storing what was typed. False when nothing was. */
    cancel(): boolean {
      if (!isChanged) return false;
      setDraft({start: value, text: value});
      onCancel();
      return true;
    },
    field: {
      value: draft?.text ?? value,
      onFocus: ({target: {value: text}}: FocusEvent<HTMLInputElement | HTMLTextAreaElement>): void =>
        setDraft(before => before ?? {start: text, text}),
      onChange: ({target: {value: text}}: {target: {value: string}}): void =>
        setDraft(before => ({start: before?.start ?? value, text})),
      onBlur: (): void => {
        if (save()) setDraft(null);
      }
    }
  };
}
