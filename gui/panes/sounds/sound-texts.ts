/*
 * Holds the words of the sound editor and turns its numbers into text. Places in a sound are
 * fractions from 0 to 1 and become seconds only here, by way of the duration.
 */
import {defineMessages} from 'react-intl';
import type {SoundState} from './edited-sound';

export const soundMessages = defineMessages({
  sound: {id: 'gui.soundEditor.sound', defaultMessage: 'Sound'},
  play: {id: 'gui.soundEditor.play', defaultMessage: 'Play'},
  stop: {id: 'gui.soundEditor.stop', defaultMessage: 'Stop'},
  copy: {id: 'gui.soundEditor.copy', defaultMessage: 'Copy'},
  paste: {id: 'gui.soundEditor.paste', defaultMessage: 'Paste'},
  copyToNew: {id: 'gui.soundEditor.copyToNew', defaultMessage: 'Copy to New'},
  delete: {id: 'gui.soundEditor.delete', defaultMessage: 'Delete'},
  undo: {id: 'gui.soundEditor.undo', defaultMessage: 'Undo'},
  redo: {id: 'gui.soundEditor.redo', defaultMessage: 'Redo'},
  faster: {id: 'gui.soundEditor.faster', defaultMessage: 'Faster'},
  slower: {id: 'gui.soundEditor.slower', defaultMessage: 'Slower'},
  echo: {id: 'gui.soundEditor.echo', defaultMessage: 'Echo'},
  robot: {id: 'gui.soundEditor.robot', defaultMessage: 'Robot'},
  louder: {id: 'gui.soundEditor.louder', defaultMessage: 'Louder'},
  softer: {id: 'gui.soundEditor.softer', defaultMessage: 'Softer'},
  reverse: {id: 'gui.soundEditor.reverse', defaultMessage: 'Reverse'},
  fadeOut: {id: 'gui.soundEditor.fadeOut', defaultMessage: 'Fade out'},
  fadeIn: {id: 'gui.soundEditor.fadeIn', defaultMessage: 'Fade in'},
  mute: {id: 'gui.soundEditor.mute', defaultMessage: 'Mute'},
  selectionStart: {id: 'gui.soundEditor.selectionStart', defaultMessage: 'Start of the selection'},
  selectionEnd: {id: 'gui.soundEditor.selectionEnd', defaultMessage: 'End of the selection'},
  stereo: {id: 'zp.stereo', defaultMessage: 'Stereo'},
  mono: {id: 'zp.mono', defaultMessage: 'Mono'},
  tooLarge: {id: 'zp.tooLarge', defaultMessage: 'This sound may be too large to upload to Scratch.'},
  stereoAlert: {id: 'zp.stereoAlert', defaultMessage: 'Editing this stereo sound will irreversibly convert it to mono.'}
});

/** Minutes and seconds, as in "01:05.50". */
export function formatSoundTime(seconds: number): string {
  // Rounded first, or 59.999 seconds would read "00:60.00".
  const hundredths = Math.round(seconds * 100);
  // 65.5 seconds are 6550 hundredths: 1 minute, and a rest of 550 that reads "05.50". Minutes are
  // not carried into hours, so 6000 seconds read "100:00.00".
  const minutes = Math.floor(hundredths / 6000);
  return `${String(minutes).padStart(2, '0')}:${((hundredths % 6000) / 100).toFixed(2).padStart(5, '0')}`;
}

/** How far the playhead is in the selection, and how long that is. */
export function formatProgress(
  {selection, playhead}: Pick<SoundState, 'selection' | 'playhead'>,
  duration: number
): string {
  // No selection means the whole sound.
  const {start, end} = selection ?? {start: 0, end: 1};
  // Without a playhead the first time is zero. With 0.2 to 0.6 selected in 10 seconds and the
  // playhead at 0.5, it reads "00:03.00 / 00:04.00". A selection without length, where start
  // equals end, gives the length of the whole sound instead of zero.
  return (
    `${formatSoundTime(((playhead ?? start) - start) * duration)} / ` + formatSoundTime((end - start || 1) * duration)
  );
}

/**
 * Units are decimal, and the limit itself still counts as the smaller one: 1,000,000 bytes read
 * "1000.00KB", 1,500,000 read "1.50MB".
 */
export const formatSoundSize = (bytes: number): string =>
  bytes > 1e6 ? `${(bytes / 1e6).toFixed(2)}MB` : `${(bytes / 1e3).toFixed(2)}KB`;
