/** Code editors take text by an edit context, which leaves their element an ordinary one. */
export const takesText = (element: HTMLElement & {editContext?: unknown}): boolean =>
  element.isContentEditable || ['INPUT', 'TEXTAREA'].includes(element.tagName) || Boolean(element.editContext);
