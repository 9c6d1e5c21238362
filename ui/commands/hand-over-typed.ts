import {takesText} from './takes-text';

/** A field hands over what was typed when it is left. It has the focus again afterwards. */
export function handOverTyped(): void {
  const field = document.activeElement as HTMLElement | null;
  if (!field || !takesText(field)) return;
  field.blur();
  field.focus();
}
