type Texts = Readonly<Record<string, string>>;

/**
 * By language. Names beginning with "@" translate the manifest: "@name", "@description", "@settings-name-ID",
 * "@settings-select-ID-OPTION", "@preset-name-ID", "@preset-description-ID", "@info-ID". The others are what the addon
 * shows itself.
 */
export type AddonTexts = Readonly<Record<string, Texts>>;

const found = import.meta.glob<AddonTexts>('../../features/addons/entries/*/texts.ts', {
  eager: true,
  import: 'default'
});

/** A text of an addon. English stands in for what a language lacks. */
export function addonText(locale: string, addonId: string, key: string): string | undefined {
  const texts = found[`../../features/addons/entries/${addonId}/texts.ts`];
  return texts?.[locale]?.[key] ?? texts?.en?.[key];
}
