/** Chosen devices stay behind: their ids differ between origins. */
const editorKeys = ['zp:theme', 'zp:addons', 'zp:language', 'zp:username'];
const packagerKeys = ['P4.locale', 'P4.theme'];

/** Also what the galleries' local-storage extension keeps, under the gallery's host name. */
export const isForEditor = (key: string): boolean => editorKeys.includes(key) || /^[\w.-]+\/local-storage:/.test(key);

export const isForPackager = (key: string): boolean =>
  packagerKeys.includes(key) || key.startsWith('SelectProject') || key.startsWith('PackagerOptions');
