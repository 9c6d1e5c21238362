/**
 * This page stands in a frame of the editor, which shows the questions: the browser refuses them to frames, and the
 * editor's look better.
 */
const host = (): Window => (window.frameElement ? window.parent : window);

export const tell = (message: string): void => host().alert(message);
/** Only a yes of the user counts. */
export const confirmed = (message: string): boolean => host().confirm(message) === true;
/** The editor's question answers later. */
export const ask = async (message: string): Promise<string | null> => host().prompt(message);
