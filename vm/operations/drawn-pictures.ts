import {base64ToUint8Array} from '../../common/base64';
import {encodePng} from '../../costume-image/encode-png';
import type {CostumeRecord} from '../../project/records';

interface Drawn {
  canvas: HTMLCanvasElement;
  take(png: Uint8Array): void;
  done: Promise<void>;
}

/** Bitmaps that the costume shows already, while its file is still being made. */
const waiting = new Map<CostumeRecord, Drawn>();

/** Encodes the picture beside the page. Another one for the same costume takes its place. */
export function encodeLater(costume: CostumeRecord, canvas: HTMLCanvasElement, take: Drawn['take']): void {
  const drawn: Drawn = {canvas, take, done: Promise.resolve()};
  waiting.set(costume, drawn);
  drawn.done = encodePng(canvas).then(
    png => {
      if (waiting.get(costume) !== drawn) return;
      waiting.delete(costume);
      take(png);
    },
    () => encodeNow(costume)
  );
}

/** For costumes that got another picture meanwhile. */
export const dropDrawn = (costume: CostumeRecord): void => void waiting.delete(costume);

/** Before the file of a costume, or of any, is read by somebody who cannot wait. */
export function encodeNow(costume?: CostumeRecord): void {
  for (const [owner, {canvas, take}] of costume ? [...waiting].filter(([owner]) => owner === costume) : [...waiting]) {
    waiting.delete(owner);
    take(base64ToUint8Array(canvas.toDataURL('image/png').split(',')[1]));
  }
}

/** Resolves when every costume has the file of what was drawn on it. */
export async function whenEncoded(): Promise<void> {
  while (waiting.size) await Promise.all([...waiting.values()].map(({done}) => done));
}
