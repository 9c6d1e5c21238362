type Editable = HTMLElement & {editContext?: unknown};

/** Code editors take text by an edit context, which leaves their element an ordinary one. */
export const isCodeEditor = (element: Editable): boolean => Boolean(element.editContext);

export const takesText = (element: Editable): boolean =>
  element.isContentEditable || ['INPUT', 'TEXTAREA'].includes(element.tagName) || isCodeEditor(element);
