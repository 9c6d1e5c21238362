/*
 * Adds a camera button above the stage that copies a picture of the stage to the clipboard. A
 * click takes a snapshot, turns it into a file and writes that to the clipboard; only then do the
 * preview and the sound follow, each depending on its setting. An error on the way ends in the
 * console and in a notice to the user.
 */
import {Camera} from 'lucide-react';
import {IconButton} from '../../../../../ui/controls/icon-button';
import {NotificationSystem} from '../../../../../ui/notices/notification-system';
import type {Userscript} from '../../api';
import style from './style.css?inline';

/**
 * Counted in milliseconds from when the card is added, not from when it becomes visible. It is
 * visible from 100 to 3000 and is removed at 3300.
 */
const SHOWN = 3000;
const FADE = 300;

const run: Userscript = ({addon, msg, console}) => {
  const {vm} = addon.tab.traps;
  const takePicture = (): Promise<string> =>
    new Promise((resolve, reject) => {
      // The renderer takes a callback, so resolve is handed over directly. Without a renderer the
      // promise is rejected, which copy reports like any other failure.
      if (vm.renderer) vm.renderer.requestSnapshot(resolve);
      else reject(new Error('There is no stage'));
    });
  async function copy(): Promise<void> {
    try {
      const picture = await takePicture();
      // The clipboard needs a Blob, and fetch can make one from the address of the picture.
      const file = await (await fetch(picture)).blob();
      await navigator.clipboard.write([new ClipboardItem({'image/png': file})]);
      if (addon.settings.get('show_notifications')) preview(picture, msg('screenshot-taken'));
      playSound(addon.settings.get('sound_url'));
    } catch (error) {
      console.error(error);
      NotificationSystem.error(msg('screenshot-error'));
    }
  }
  addon.tab.show(() => <IconButton icon={Camera} title={msg('screenshot')} size={20} onClick={copy} />, {
    slot: 'stage-header',
    order: 1
  });
};

function playSound(address: string): void {
  // An empty address means that no sound is wanted.
  if (!address) return;
  const sound = new Audio(address);
  sound.volume = 0.3;
  // The picture is copied all the same.
  sound.play().catch(() => {});
}

function preview(picture: string, caption: string): void {
  const card = document.createElement('div');
  card.className = 'kq-screenshot-preview';
  // Lets screen readers announce the caption without moving the focus; the picture has an empty
  // alt text because the caption already says what happened.
  card.role = 'status';
  const image = Object.assign(document.createElement('img'), {src: picture, alt: ''});
  image.className = 'kq-screenshot-preview-image';
  const text = document.createElement('div');
  text.className = 'kq-screenshot-preview-caption';
  text.textContent = caption;
  card.append(image, text);
  document.body.append(card);
  // The delay lets the card be drawn once without the class, so that a CSS transition has a state
  // to start from.
  setTimeout(() => card.classList.add('kq-screenshot-preview-visible'), 100);
  setTimeout(() => card.classList.remove('kq-screenshot-preview-visible'), SHOWN);
  setTimeout(() => card.remove(), SHOWN + FADE);
}

export const resources = {'userscript.js': run, 'style.css': style};
