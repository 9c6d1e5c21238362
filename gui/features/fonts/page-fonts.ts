import type {Stop} from '../../../common/event-emitter';
import type {ProjectFont} from '../../../project/font-manager';
import type {Editor} from '../../base/commands/command';

/** Makes the font files of the project known to the page, whose paint editor and lists draw with them. */
export function showProjectFonts({vm}: Editor): Stop {
  const {fontManager} = vm.runtime;
  const shown = new Map<ProjectFont, FontFace>();
  const show = (fonts: readonly ProjectFont[]): void => {
    for (const [font, face] of shown) {
      if (fonts.includes(font)) continue;
      document.fonts.delete(face);
      shown.delete(font);
    }
    for (const font of fonts) {
      if (!font.asset || shown.has(font)) continue;
      const face = new FontFace(font.family, font.asset.data as Uint8Array<ArrayBuffer>);
      // A damaged file: texts take the fallback.
      face.loaded.catch(() => {});
      document.fonts.add(face);
      shown.set(font, face);
    }
  };
  const follow = (): void => show(fontManager.fonts);
  follow();
  const stop = fontManager.listen('change', follow);
  return () => {
    stop();
    show([]);
  };
}
