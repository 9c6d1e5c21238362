import type {Userscript} from '../../api';

/** How far an eye moves from its place, in units of the block. */
const REACH = 2;

const run: Userscript = async ({addon}) => {
  const {getBlockly, getWorkspace} = addon.tab.traps;
  const library = await getBlockly();
  addon.self.whileOn(() => {
    library.changeShape(getWorkspace(), {hasCats: true});
    return () => library.changeShape(getWorkspace(), {hasCats: false});
  });
  if (addon.settings.get('watch')) addon.self.whileOn(watchPointer);
};

function watchPointer(): () => void {
  let frame = 0;
  const look = ({clientX, clientY}: PointerEvent): void => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => {
      const eyes = [...document.querySelectorAll<SVGElement>('.blocklyCatFace > circle')];
      // All places are read before any eye moves: the page is laid out once.
      const places = eyes.map(eye => eye.getBoundingClientRect());
      eyes.forEach((eye, i) => {
        const {x, y, width, height} = places[i];
        const [dx, dy] = [clientX - x - width / 2, clientY - y - height / 2];
        const distance = Math.hypot(dx, dy) || 1;
        eye.style.translate = `${(dx / distance) * REACH}px ${(dy / distance) * REACH}px`;
      });
    });
  };
  document.addEventListener('pointermove', look);
  return () => {
    cancelAnimationFrame(frame);
    document.removeEventListener('pointermove', look);
  };
}

export const resources = {'userscript.js': run};
