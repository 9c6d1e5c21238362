/*
 * Numbers the scripts that the green flag starts and shows each number as a badge on its hat
 * block. The order is counted over all sprites, but only the hats in the open workspace get
 * badges. Drawing and project events ask for an update in the next frame, while a changed setting
 * updates at once.
 */
import type {CodeBlock} from '../../../../../platform/block-editor';
import type {VM} from '../../../../../vm/virtual-machine';
import type {Userscript} from '../../api';
import style from './style.css?inline';

const HAT = 'event_whenflagclicked';

/** The places of all scripts that the green flag starts, by their first block. Sprites of the top layer come first. */
function startOrder({runtime}: VM): Map<string, number> {
  const starts = runtime.executableTargets
    .toReversed()
    .flatMap(({id, blocks}) =>
      blocks.getScripts().flatMap(script => (blocks.getBlock(script)?.opcode === HAT ? `${id}-${script}` : []))
    );
  // Places count from 1: two scripts in the front sprite get 1 and 2, the next sprite goes on with
  // 3.
  return new Map(starts.map((start, i) => [start, i + 1]));
}

const svg = (tag: string, attributes: Record<string, string | number>): SVGElement => {
  // SVG elements need their namespace; `createElement` would make HTML elements that are not
  // drawn.
  const element = document.createElementNS('http://www.w3.org/2000/svg', tag);
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
  return element;
};

const shapes = {
  circle: () => svg('circle', {r: 12}),
  // Starts at -10 so that its middle is at the origin, like the circle's.
  square: () => svg('rect', {x: -10, y: -10, width: 20, height: 20, rx: 3})
};

function showBadge(block: CodeBlock, shape: keyof typeof shapes, place: number | undefined): void {
  const root = block.getSvgRoot();
  // Only a direct child counts, since blocks attached below are nested in the same root.
  const known = root.querySelector<SVGElement>(':scope > .kq-green-flag-order-badge');
  const look = `${shape} ${place}`;
  // The look, such as `circle 2`, is kept on the badge, so an unchanged one is left alone.
  if (known?.dataset.look === look) return;
  known?.remove();
  // Without a place the old badge is just removed, which the cleanup uses.
  if (place === undefined) return;
  const badge = svg('g', {class: 'kq-green-flag-order-badge', transform: 'translate(15,-15)', 'data-look': look});
  const text = svg('text', {});
  text.textContent = String(place);
  badge.append(shapes[shape](), text);
  root.append(badge);
}

const run: Userscript = ({addon}) => {
  const {vm} = addon.tab.traps;
  return addon.tab.whileCodeArea((workspace, {points}) => {
    const hats = (): CodeBlock[] => workspace.getBlocksByType(HAT, false) as CodeBlock[];
    const update = (): void => {
      const order = startOrder(vm);
      const shape = addon.settings.get('badge_style');
      // The key must be built as in `startOrder`: target id, hyphen, block id.
      for (const hat of hats()) showBadge(hat, shape, order.get(`${vm.editingTarget?.id}-${hat.id}`));
    };
    let frame = 0;
    const updateSoon = (): void => {
      // However many events arrive, one frame is pending at a time.
      frame ||= requestAnimationFrame(() => {
        // Cleared first, so that events during the update can ask for another.
        frame = 0;
        update();
      });
    };
    update();
    const {runtime} = vm;
    const ends = [
      // Also a script far from the view has its badge when it comes near.
      points.scriptsDrawn.after((_, scripts) => {
        if (scripts.some(({type, isInFlyout}) => type === HAT && !isInFlyout)) updateSoon();
      }),
      runtime.listen('PROJECT_CHANGED', updateSoon),
      runtime.listen('PROJECT_LOADED', updateSoon),
      addon.settings.onChange(update)
    ];
    return () => {
      // A pending update would otherwise put the badges back after they are removed.
      cancelAnimationFrame(frame);
      for (const end of ends) end();
      for (const hat of hats()) showBadge(hat, 'circle', undefined);
    };
  });
};

export const resources = {'userscript.js': run, 'style.css': style};
