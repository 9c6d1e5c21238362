export type Messages = Record<string, string>;

/** Each language has a folder, and in it a file for each part of the editor. */
type Files = Record<string, {default: Messages}>;
const merge = (files: Files): Messages => Object.assign({}, ...Object.values(files).map(module => module.default));

const catalogues: Record<string, Messages> = {
  'zh-cn': merge(import.meta.glob('./zh-cn/*.ts', {eager: true})),
  lzh: merge(import.meta.glob('./lzh/*.ts', {eager: true}))
};

/** Texts by message id. A missing one shows its English default. */
export const messagesOf = (locale: string): Messages => (Object.hasOwn(catalogues, locale) ? catalogues[locale] : {});

/** All texts of a language by id, for tools that are no components. English ones otherwise stand where they are shown. */
export const localeLoaders: Readonly<Record<string, () => Promise<Messages>>> = {
  en: async () => (await import('english-messages')).default,
  'zh-cn': async () => messagesOf('zh-cn')
};
