import {useState, type FocusEvent} from 'react';

/**
 * What the user types into a field whose value goes on changing. From the first focus on the field belongs to the user;
 * what was not changed is not stored.
 */
export function useDraft(value: string, store: (text: string) => void) {
  const [draft, setDraft] = useState<{start: string; text: string} | null>(null);
  const save = (): void => {
    if (draft && draft.text !== draft.start) store(draft.text);
  };
  return {
    commit(): void {
      save();
      setDraft(before => before && {start: before.text, text: before.text});
    },
    field: {
      value: draft?.text ?? value,
      onFocus: (event: FocusEvent<HTMLInputElement | HTMLTextAreaElement>): void => {
        const {value: text} = event.target;
        setDraft({start: text, text});
      },
      onChange: ({target}: {target: {value: string}}): void =>
        setDraft(before => ({start: before?.start ?? value, text: target.value})),
      onBlur: (): void => {
        save();
        setDraft(null);
      }
    },
    /** Back to the value, without storing what was typed. */
    cancel: (): void => setDraft({start: value, text: value})
  };
}
