/** Of the page's prompt; the desktop application gives them in the editor's language. */
export const promptLabels = {ok: 'OK', cancel: 'Cancel'};
