import {AddonHooks} from '../../base/addon-hooks';

/** As the addons' pictures have it. */
const ACCENT = /#ff4c4c|#4c97ff|#75c1c4|currentColor/gi;

/** An image that shows drawings in the accent colour of the theme. */
export function createRecolorable(): HTMLImageElement {
  const image = new Image();
  /** The drawing as it was given, and its last coloured copy. */
  let [original, shown] = ['', ''];
  const recolor = async (): Promise<void> => {
    const address = original;
    const drawing = await fetch(address).then(
      response => response.text(),
      () => ''
    );
    if (!drawing.includes('<svg') || address !== original) return;
    const accent = getComputedStyle(document.documentElement).getPropertyValue('--accent-text');
    shown = `data:image/svg+xml,${encodeURIComponent(drawing.replace(ACCENT, accent))}`;
    image.src = shown;
  };
  image.addEventListener('load', () => {
    if (image.src === shown) return;
    original = image.src;
    void recolor();
  });
  AddonHooks.recolorCallbacks.push(() => {
    if (original) void recolor();
  });
  return image;
}
