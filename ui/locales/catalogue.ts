export type Messages = Record<string, string>;

/** Every file below zh-cn holds the Chinese texts of one part of the editor. */
const chinese = import.meta.glob<{default: Messages}>('./zh-cn/*.ts', {eager: true});

const catalogues: Record<string, Messages> = {
  'zh-cn': Object.assign({}, ...Object.values(chinese).map(module => module.default))
};

/** Texts by message id. A missing one shows its English default. */
export const messagesOf = (locale: string): Messages =>
  Object.hasOwn(catalogues, locale) ? catalogues[locale] : {};
