import type {Userscript} from '../../api';
import style from './userstyle.css?inline';

/** The corner of the code area in which the zoom buttons are. */
const WIDTH = 60;
const HEIGHT = 148;

const run: Userscript = ({addon}) =>
  addon.tab.whileCodeArea(workspace => {
    const share = (setting: string): number => addon.settings.get(setting) / 100;
    const {zoomOptions} = workspace.options;
    const apply = (): void =>
      void Object.assign(zoomOptions, {
        maxScale: share('maxZoom'),
        minScale: share('minZoom'),
        startScale: share('startZoom'),
        scaleSpeed: 1 + 0.2 * share('zoomSpeed')
      });
    /** What is in the corner stays there: by itself, another scale moves the scripts below the palette. */
    const startAt = (startScale: number): void => {
      const {scale, scrollX, scrollY} = workspace;
      workspace.setScale(startScale);
      const ratio = workspace.scale / scale;
      workspace.scroll(scrollX * ratio, scrollY * ratio);
    };
    apply();
    // Somebody who is at work already keeps the size.
    if (!addon.self.enabledLate) startAt(zoomOptions.startScale);
    const end = addon.settings.onChange(apply);

    const area = workspace.getInjectionDiv();
    const follow = ({clientX, clientY}: PointerEvent): void => {
      const {left, right, bottom} = area.getBoundingClientRect();
      const fromSide = workspace.RTL ? clientX - left : right - clientX;
      const isNear = fromSide > 0 && fromSide < WIDTH && clientY < bottom && clientY > bottom - HEIGHT;
      area.classList.toggle('kq-custom-zoom-near', isNear);
    };
    if (addon.settings.get('autohide')) document.addEventListener('pointermove', follow);
    return () => {
      end();
      document.removeEventListener('pointermove', follow);
    };
  });

export const resources = {'userscript.js': run, 'userstyle.css': style};
