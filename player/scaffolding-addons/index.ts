// The script for pages that ask for more than the player has. It defines `ScaffoldingAddons`.
import {GamepadInput} from '../gamepad/gamepad-input';
import {readMapping} from '../gamepad/mapping';
import type {Scaffolding} from '../scaffolding/scaffolding';
import {lockPointer} from './pointer-lock';

export function run({vm}: Scaffolding, options: {gamepad: boolean; pointerlock: boolean}): void {
  if (options.pointerlock) lockPointer(vm.renderer!.canvas);
  if (!options.gamepad) return;
  const input = new GamepadInput(vm);
  vm.runtime.on('PROJECT_LOADED', () => {
    input.mapping = readMapping(vm);
  });
  input.start();
}
