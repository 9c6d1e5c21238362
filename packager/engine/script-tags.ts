/** Letters of either case, as browsers read them. */
const places = (page: Uint8Array, tag: string): number[] => {
  const found: number[] = [];
  const codes = Array.from(tag, letter => letter.charCodeAt(0));
  for (let at = page.indexOf(0x3c); at >= 0; at = page.indexOf(0x3c, at + 1)) {
    if (codes.every((code, i) => i === 0 || (page[at + i] | 0x20) === code)) found.push(at);
  }
  return found;
};

/** Whatever follows a script that does not end would belong to it, and the page would stay empty. */
export function assertBalancedScriptTags(page: Uint8Array): void {
  const opening = places(page, '<script');
  const closing = places(page, '</script');
  let paired = 0;
  let next = 0;
  let open = -1;
  for (const at of opening) {
    while (next < closing.length && closing[next] < at) next++;
    if (next === closing.length) {
      open = at;
      break;
    }
    paired++;
    next++;
  }
  if (open < 0 && opening.length === closing.length) return;
  const detail = open < 0 ? `${paired} opening tags have a closing one` : `nothing closes the one at byte ${open}`;
  throw new Error(
    `The script tags do not balance: ${opening.length} opening, ${closing.length} closing; ${detail}. ` +
      'The page would not open.'
  );
}
