import { describe, expect } from 'vitest';
import { getCommands } from './expectCommands.ts';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

describe('the time that a lamp takes to fade in', () => {
  it('is sent with the next command if the lamp was disconnected when it was set', async ({
    home,
    phone,
  }) => {
    const lamp = home.device('Sofa lamp');
    lamp.change({ status: 'off' });
    await openSettings(phone, 'Sofa lamp');
    await lamp.unplug();

    await typeDuration(phone, /^Switch On Transition/, '200');
    await phone.expectText('2 s');
    await returnToList(phone);
    await lamp.plugIn();
    await phone.expectSwitch('Sofa lamp', 'off');
    await phone.switch('Sofa lamp').click();

    await expect.poll(() => lamp.state).toMatchObject({ status: 'on', fade: { in: 2000, out: 0 } });
    expect(getCommands(lamp)).toContainEqual(expect.objectContaining({ status: 'on', fade: { in: 2000 } }));
  });

  // Rooms have no memory of their own. So the app sends the time with each command, as a temporary fade.
  it('can be set for a whole room', async ({ home, phone }) => {
    const lamps = [home.device('Kitchen lamp'), home.device('Dining lamp')];
    for (const lamp of lamps) lamp.change({ status: 'off' });
    await phone.tab('Rooms').click();
    await openSettings(phone, 'Kitchen');

    await typeDuration(phone, /^Switch On Room Transition/, '150');
    await phone.expectText('1 s 50 cs');
    await returnToList(phone);
    await phone.switch('Kitchen').click();

    for (const lamp of lamps)
      await expect
        .poll(() => getCommands(lamp))
        .toContainEqual(expect.objectContaining({ status: 'on', temp_fade: { in: 1500, out: 0 } }));
  });
});

it('a room’s new icon is chosen from a list that closes afterwards', async ({ phone }) => {
  await phone.tab('Rooms').click();
  await openSettings(phone, 'Kitchen');
  await phone.press('Edit room');

  await phone.press('room_kitchen');
  await phone.press('room_bbq');

  await phone.button('room_garden').waitFor({ state: 'detached' });
  await phone.button('room_bbq').waitFor();
});

it('a lamp that is moved to another room appears there on both phones', async ({
  phones: [phone, otherPhone],
}) => {
  await openSettings(phone, 'Sofa lamp');
  await phone.press(/^Room/);
  await phone.press('Bedroom');
  await phone.button('Room Bedroom').waitFor();
  await returnToList(phone);

  for (const each of [phone, otherPhone]) {
    await each.tab('Rooms').click();
    await each.press('Living room');
    await each.button('Shelf strip').waitFor();
    await expect.poll(() => each.button('Sofa lamp').isVisible()).toBe(false);
    await each.press('back');
    await each.press('Bedroom');
    await each.button('Sofa lamp').waitFor();
  }
});

it('a removed lamp disappears from both phones, even while one of them shows it', async ({
  home,
  phones: [phone, otherPhone],
}) => {
  await otherPhone.press('Bedside lamp');
  await otherPhone.button('settings').waitFor();
  await openSettings(phone, 'Bedside lamp');

  await phone.press('Remove device');
  await phone.press('Yes');

  await home.device('Bedside lamp').journal.waitFor(({ what }) => what.includes('factory_reset'));
  for (const { tab, page } of [phone, otherPhone]) {
    await tab('Groups').waitFor();
    await expect.poll(() => page.getByText('Bedside lamp').count()).toBe(0);
  }
});

/** Opens the settings of a device or room from the list. */
async function openSettings(phone: OpenPhone, name: string) {
  await phone.press(name);
  await phone.press('settings');
  await phone.expectText('Settings');
}

/** Returns from the settings of a device or room to the list. */
async function returnToList(phone: OpenPhone) {
  await phone.press('back');
  await phone.press('back');
}

/** Types a duration on the number pad, for example "1234" for 12.34 seconds. */
async function typeDuration(phone: OpenPhone, setting: RegExp, digits: string) {
  await phone.press(setting);
  for (const key of ['backspace', 'backspace', 'backspace', 'backspace', ...digits]) await phone.press(key);
  await phone.press('Set time');
}
