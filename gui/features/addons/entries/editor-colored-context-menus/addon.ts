import type {CodeBlock} from '../../../../../platform/block-editor';
import type {Userscript} from '../../api';
import style from './userscript.css?inline';

const run: Userscript = async ({addon}) => {
  const {points, WidgetDiv, Colours} = await addon.tab.traps.getBlockly();
  const color = (block: CodeBlock): void => {
    const menu = WidgetDiv.getDiv()?.querySelector<HTMLElement>('.blocklyContextMenu');
    menu?.classList.add('kq-contextmenu-colored');
    const path = block.svgPath_;
    const colors = {bg: path.getAttribute('fill'), border: path.getAttribute('stroke') ?? '#0003', text: Colours.text};
    for (const [name, value] of Object.entries(colors)) menu?.style.setProperty(`--kq-contextmenu-${name}`, value);
  };
  // The menu opens as soon as its entries are known.
  addon.self.whileOn(() => points.blockMenu.after((_, block) => queueMicrotask(() => color(block))));
};

export const resources = {'userscript.js': run, 'userscript.css': style};
