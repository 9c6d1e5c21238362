import {ArgumentType, BlockType} from '../constants';

/** What the descriptions and the blocks of the built-in extensions share. */

export const message = (id: string, text: string) => ({id, default: text});

const GREEN = '#0fbd8c';

/** A picture of 40 by 40, drawn in white unless the elements say otherwise. */
export function icon(elements: string, fill = '#fff'): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40" viewBox="0 0 40 40" fill="${fill}" stroke="none">${elements}</svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

/** An extension's picture: white on its green blocks, and green in the list of categories. */
export const icons = (elements: string) => ({
  blockIconURI: icon(elements),
  menuIconURI: icon(elements.replaceAll(GREEN, '#fff'), GREEN)
});

/** Blocks of one extension, whose texts are translated under the extension's id and the opcode. */
export function blocksOf(extension: string) {
  const make =
    (blockType: string) =>
    (opcode: string, text: string, args: object = {}, more: object = {}) => ({
      opcode,
      blockType,
      text: message(`${extension}.${opcode}`, text),
      arguments: args,
      ...more
    });
  return {
    command: make(BlockType.COMMAND),
    reporter: make(BlockType.REPORTER),
    boolean: make(BlockType.BOOLEAN),
    hat: make(BlockType.HAT)
  };
}

export const number = (defaultValue: number) => ({type: ArgumentType.NUMBER, defaultValue});
export const choice = (menu: string, defaultValue: string | number) => ({
  type: ArgumentType.STRING,
  menu,
  defaultValue
});
export const words = (id: string, text: string) => ({type: ArgumentType.STRING, defaultValue: message(id, text)});

/** A menu whose texts are translated; their values stay. */
export const menu = (prefix: string, values: Record<string, string>) => ({
  acceptReporters: true,
  items: Object.entries(values).map(([value, text]) => ({text: message(`${prefix}.${value}`, text), value}))
});
export const plainMenu = (items: readonly unknown[]) => ({acceptReporters: true, items});

/** From this angle on a device counts as tilted. */
const TILTED = 15;

/** Given the angles by direction; "any" stands for all of them. */
export function isTilted(angles: Record<string, number>, direction: string): boolean {
  return direction === 'any' ? Object.values(angles).some(angle => angle >= TILTED) : angles[direction] >= TILTED;
}

/** Of a flat device that leans to the right by x and forwards, or down, by y. */
export function tiltAngles<Up extends string, Down extends string>(
  x: number,
  y: number,
  up: Up,
  down: Down
): Record<string, number> {
  return {[up]: -y + 0, [down]: y, left: -x + 0, right: x};
}
