import {block} from './small-project';

/** Scripts of "move" blocks, side by side in rows of ten. Each block has a number of its own inside. */
export const moveScripts = (count: number, length: number): Record<string, object> =>
  Object.fromEntries(
    Array.from({length: count * length}, (_, number) => {
      const [script, i] = [Math.floor(number / length), number % length];
      const parent = i ? `${script}/${i - 1}` : null;
      const next = i < length - 1 ? `${script}/${i + 1}` : null;
      return [
        `${script}/${i}`,
        {
          ...block('motion_movesteps', parent, next, {STEPS: [1, [4, String(i)]]}),
          x: (script % 10) * 250,
          y: Math.floor(script / 10) * 500
        }
      ];
    })
  );
