/** Every mode, in the order of its buttons, with the mode that takes over when the costume changes its format. */
const counterparts = {
  SELECT: 'BIT_SELECT',
  RESHAPE: 'BIT_SELECT',
  BRUSH: 'BIT_BRUSH',
  ERASER: 'BIT_ERASER',
  FILL: 'BIT_FILL',
  TEXT: 'BIT_TEXT',
  LINE: 'BIT_LINE',
  PEN: null,
  OVAL: 'BIT_OVAL',
  RECT: 'BIT_RECT',
  ROUNDED_RECT: 'BIT_RECT',
  TRIANGLE: null,
  ARROW: 'BIT_LINE',
  SUSSY: 'BIT_RECT',
  BIT_SELECT: 'SELECT',
  BIT_BRUSH: 'BRUSH',
  BIT_ERASER: 'ERASER',
  BIT_FILL: 'FILL',
  BIT_TEXT: 'TEXT',
  BIT_LINE: 'LINE',
  BIT_OVAL: 'OVAL',
  BIT_RECT: 'RECT'
} as const;

export type Mode = keyof typeof counterparts;
export const modes = Object.keys(counterparts) as Mode[];

export const isBitmapMode = (mode: Mode): boolean => mode.startsWith('BIT_');
export const isMode = (value: unknown): value is Mode =>
  typeof value === 'string' && Object.hasOwn(counterparts, value);

/** null where the other format has nothing like it. */
export const counterpart = (mode: Mode): Mode | null => counterparts[mode];
