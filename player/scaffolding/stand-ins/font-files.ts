const files: Record<string, string> = {};

/** The packager adds the fonts that a project uses. */
export const addFonts = (added: Record<string, string>): void => void Object.assign(files, added);

export const fontFile = (name: string): string | undefined => files[name];
