/*
 * A host with a private room gets three requests in turn from a guest called ben: one is denied,
 * one approved, and one withdrawn by the guest. The notice must stay until that happens and vanish
 * afterwards.
 */
import {expect, test} from 'vitest';
import {host, openMeetingPlace, openRoomWindow} from '../../../testing/collaboration';

test('the host is told of everybody who waits at a private room until there is an answer', async () => {
  const place = await openMeetingPlace();
  const ann = await place.open('ann');
  await host(ann, 'calm-owl-007');
  await ann.getByText('Private Room').click();
  for (const answer of ['Deny', 'Approve', 'Cancel Request']) {
    const guest = await place.open('ben');
    await openRoomWindow(guest);
    await guest.getByLabel('Room ID').fill('calm-owl-007');
    await guest.getByRole('button', {name: 'Join Room'}).click();
    const notice = ann.getByText('ben asks to join');
    await notice.waitFor();
    if (answer === 'Deny') {
      // It outlasts those that come later and go by themselves, also when there is no room for all.
      for (let i = 0; i < 6; i++) await ann.getByRole('button', {name: 'Copy Room ID to Share'}).click();
      const others = ann.getByText(/be copied|Copied to/);
      await others.last().waitFor();
      await expect.poll(() => others.count()).toBe(0);
      expect(await notice.isVisible()).toBe(true);
    }
    if (answer === 'Cancel Request') await guest.getByRole('button', {name: answer}).click();
    else await ann.getByRole('button', {name: `${answer} ben`}).click();
    // The next guest has the same name, so a notice left over would be taken for the new one.
    await notice.waitFor({state: 'detached'});
    await guest.close();
  }
  await place.close();
});
