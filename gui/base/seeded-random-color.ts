let z = 987654321;
let w = 601;

/** From 0.5 up to 1.5. */
function draw(): number {
  z = (36969 * (z & 65535) + (z >> 16)) | 0;
  w = (18000 * (w & 65535) + (w >> 16)) | 0;
  return (((z << 16) + w) | 0) / 2 ** 32 + 1;
}

const channel = (): number => Math.max(1, Math.floor(100 * draw()) % 256);

/** The same sequence of colours on every page. */
export const seededRandomColor = (): string => `rgb(${channel()},${channel()},${channel()})`;
