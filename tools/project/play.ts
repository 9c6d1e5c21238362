/*
 * Builds a canvas, a renderer and a VM in the page, and passes key and mouse events of the
 * document on to the VM. Renderer, storage, sound and bitmap adapter are attached before the
 * project loads, and the flag is clicked once the VM has started. The caller gets the running VM.
 */
import {BitmapAdapter} from '../../costume-image/bitmap-adapter';
import {AudioEngine} from '../../platform/audio';
import {StageRenderer} from '../../platform/renderer';
import {GuiStorage} from '../../storage/gui-storage';
import {VM} from '../../vm/virtual-machine';

/** Shows a project in the page and lets it be played with keys and the mouse, as the editor's stage does. */
export async function play(bytes: ArrayBuffer, compiler = true): Promise<VM> {
  const canvas = document.createElement('canvas');
  Object.assign(canvas.style, {width: '480px', height: '360px', position: 'absolute', left: '0', top: '0'});
  document.body.replaceChildren(canvas);
  const renderer = new StageRenderer(canvas, -240, 240, -180, 180);
  renderer.resize(480, 360);
  const vm = new VM();
  vm.setCompatibilityMode(true);
  vm.setCompilerOptions({enabled: compiler});
  vm.attachStorage(new GuiStorage());
  vm.attachRenderer(renderer);
  vm.attachAudioEngine(new AudioEngine());
  vm.attachV2BitmapAdapter(new BitmapAdapter() as never);
  // The canvas sits unscaled in the page's corner, so clientX and clientY are already positions on
  // it.
  const size = {canvasWidth: 480, canvasHeight: 360};
  for (const isDown of [true, false]) {
    document.addEventListener(isDown ? 'keydown' : 'keyup', ({key, keyCode}) =>
      vm.postIOData('keyboard', {key, keyCode, isDown})
    );
    document.addEventListener(isDown ? 'mousedown' : 'mouseup', ({clientX: x, clientY: y, button}) =>
      vm.postIOData('mouse', {x, y, button, isDown, ...size})
    );
  }
  // Leaves out isDown, as a move says nothing about the button.
  document.addEventListener('mousemove', ({clientX: x, clientY: y}) => vm.postIOData('mouse', {x, y, ...size}));
  await vm.loadProject(bytes);
  vm.start();
  vm.greenFlag();
  return vm;
}
