/*
 * Gives `addChosenFiles` one slow, one failing and one quick file, then compares what was added
 * and what the user was told.
 */
import {expect, it} from 'vitest';
import {NotificationSystem} from '../../../ui/notices/notification-system';
import {addChosenFiles} from './import-files';

it('adds files in their order, however long each takes, and names those that it cannot add', async () => {
  const files = ['long.png', 'broken.png', 'short.png'].map(name => new File([name], name));
  const added: string[] = [];
  await addChosenFiles(
    action => action,
    {files, value: 'chosen'} as unknown as HTMLInputElement,
    async ({baseName}) => {
      // Were the files added side by side, 'short' would overtake this wait and come first.
      if (baseName === 'long') await new Promise(resolve => setTimeout(resolve, 20));
      if (baseName === 'broken') throw new Error('no picture');
      added.push(baseName);
    }
  );
  expect(added).toEqual(['long', 'short']);
  expect(NotificationSystem.notifications.map(({message}) => message.split(' ')[0])).toEqual(['“broken.png”']);
});
