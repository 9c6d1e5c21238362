import type * as Blockly from 'blockly/core';

const names = ['click', 'disconnect', 'delete', 'drop'];

/** Plays sounds when blocks are pressed, joined and deleted, or ceases to. Audio opens when it is first wanted. */
export function switchSounds(workspace: Blockly.WorkspaceSvg, on: boolean): void {
  const audio = workspace.getAudioManager();
  audio.setMuted(!on);
  if (!on || audio['context']) return;
  Object.assign(audio, {context: new AudioContext()});
  for (const name of names) void audio.load([`${workspace.options.pathToMedia}${name}.mp3`], name);
}
