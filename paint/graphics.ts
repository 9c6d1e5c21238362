import paper from 'paper/dist/paper-core';

declare global {
  interface Window {
    /** The drawing of the paint editor, its items and its active tool, for addons. */
    paintGraphics?: typeof paper;
  }
}

if (typeof window !== 'undefined') window.paintGraphics = paper;

/** The vector graphics library. Its types are the global `paper.Item`, `paper.Path` and so on. */
export {paper};
