/*
 * Moves the string blocks into the operators category by editing the palette's XML after it is
 * built.
 */
import type {Userscript} from '../../api';

const run: Userscript = ({addon}) =>
  addon.tab.whileCodeArea((_, {points}) => {
    const end = points.paletteXml.instead((goOn, given) => {
      const xml = goOn(given);
      const [operators, strings] = ['operators', 'vnStrings'].map(id => xml.querySelector(`category[id="${id}"]`));
      if (!operators || !strings) return xml;
      // Spreading copies the live list first; append then moves the blocks in order, leaving
      // 'strings' empty.
      operators.append(...strings.children);
      strings.remove();
      return xml;
    });
    addon.tab.renewPalette();
    return () => {
      // The hook must go before the palette is renewed, or the categories would be merged again.
      end();
      addon.tab.renewPalette();
    };
  });

export const resources = {'userscript.js': run};
