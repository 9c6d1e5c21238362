/** Without accents and capitals, for comparing what the user looks for. */
export const normalizeSearchText = (text: unknown): string =>
  String(text ?? '')
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .trim();
