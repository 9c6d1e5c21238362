type Editable = HTMLElement & {editContext?: unknown};

/** Code editors take text by an edit context, which leaves their element an ordinary one. */
export const isCodeEditor = (element: Editable): boolean => Boolean(element.editContext);

const withoutText = ['range', 'checkbox', 'radio', 'color'].map(type => `[type="${type}"]`).join();
const field = `textarea, input:not(${withoutText})`;

export const takesText = (element: Editable): boolean =>
  element.isContentEditable || element.matches(field) || isCodeEditor(element);
