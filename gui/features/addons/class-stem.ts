const found = new Map<string, string>();

/** The editor's class name that begins like this, as its style sheets have it: "stage_stage" has a suffix there. */
export function classStem(stem: string): string[] {
  const known = found.get(stem);
  if (known) return [known];
  const pattern = new RegExp(`\\.(${stem}_[\\w-]{5})(?![\\w-])`);
  for (const sheet of document.styleSheets) {
    const name = pattern.exec(textOf(sheet))?.[1];
    if (!name) continue;
    found.set(stem, name);
    return [name];
  }
  return [];
}

function textOf(sheet: CSSStyleSheet): string {
  try {
    return Array.from(sheet.cssRules, rule => rule.cssText).join('\n');
  } catch {
    // Of another site.
    return '';
  }
}
