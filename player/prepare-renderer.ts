import {BitmapAdapter, inlineSvgFonts} from '../costume-image';
import {StageRenderer} from '../platform/renderer';
import {VideoProvider} from '../platform/video';
import type {VM} from '../vm/virtual-machine';

interface Options {
  width: number;
  height: number;
  highQualityPen: boolean;
  onHighQualityPenChange: (on: boolean) => void;
}

/**
 * Gives the virtual machine what it draws with, unless it has that already. Costumes load only where there is a
 * renderer, so it must be there before the first project, even while the stage is hidden.
 */
export function prepareRenderer(vm: VM, {width, height, highQualityPen, onHighQualityPenChange}: Options): void {
  vm.attachV2BitmapAdapter(new BitmapAdapter());
  if (vm.renderer) return;
  const renderer = new StageRenderer(document.createElement('canvas'), -width / 2, width / 2, -height / 2, height / 2);
  renderer.inlineFonts = inlineSvgFonts;
  vm.setStageSize(width, height);
  vm.attachRenderer(renderer);
  vm.setVideoProvider(new VideoProvider());
  renderer.setUseHighQualityRender(highQualityPen);
  renderer.draw();
  renderer.on('UseHighQualityRenderChanged', onHighQualityPenChange);
}
