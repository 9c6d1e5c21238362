/**
 * Fills the page with facts from its own query; what is missing there shows as empty text.
 */
const facts = new URLSearchParams(location.search);
const fact = (name: string): string => facts.get(name) ?? '';

document.querySelector('.version')!.textContent = fact('version');
document.querySelector('.more-version')!.textContent =
  `(Debug info: ${fact('runtime')}, Platform ${fact('platform')} ${fact('arch')}, Distribution ${fact('dist')})`;
export {};
