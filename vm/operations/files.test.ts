/*
 * Takes 600,000 bytes from a plain array, a Buffer and a function through readPieces, and adds up
 * the pieces.
 */
import {expect, it} from 'vitest';
import {readPieces} from './files';

it('whoever takes the pieces of a file takes nothing away from its owner', async () => {
  const owned = [new Uint8Array(600_000).fill(1), Buffer.alloc(600_000, 1)];
  for (const content of [...owned, async () => owned[1]]) {
    let length = 0;
    // Transferring detaches the piece's memory, so the length comes from the clone.
    for await (const piece of readPieces(content)) length += structuredClone(piece, {transfer: [piece.buffer]}).length;
    expect(length).toBe(600_000);
  }
  expect(owned.map(({length}) => length)).toEqual([600_000, 600_000]);
  expect(owned.every(bytes => bytes.every(byte => byte === 1))).toBe(true);
});
