import type {Frame} from './frames';

/** For whoever arranges scripts: those in frames stay there, and no other comes into one. */
export function roomBesideFrames(frames: Iterable<Frame>) {
  const all = [...frames];
  const framed = new Set<unknown>(all.flatMap(frame => frame.getMembers()));
  const taken = all.map(frame => frame.getBoundingRectangle(true));
  return {
    isFramed: (script: unknown): boolean => framed.has(script),
    /** The highest place from `top` down where no frame is in the way of something of this size. */
    findTop(left: number, top: number, width: number, height: number, gap: number): number {
      const inTheWay = taken.find(
        frame => frame.left <= left + width && frame.right >= left && frame.top <= top + height && frame.bottom >= top
      );
      return inTheWay ? this.findTop(left, inTheWay.bottom + gap, width, height, gap) : top;
    }
  };
}
