import { expect } from 'vitest';
import type { OpenPhone } from './appUnderTest.ts';
import { expectNewCommands } from './expectNewCommands.ts';
import { it } from './fixtures.ts';
import { openRoomControls } from './openRoomControls.ts';

// The bedroom has a lamp and an air purifier, which can't play effects.

it('an effect that is created on one phone can be played on another', async ({
  home,
  phones: [phone, otherPhone],
}) => {
  await openEffectsOfBedroom(otherPhone);
  await openEffectsOfBedroom(phone);
  await phone.press('Add'); // opens the form for a new effect
  await enterOrangeEffect(phone, 'Campfire');
  await phone.press('Save');

  await otherPhone.press('Campfire'); // plays the effect

  const { id } = home.cloud.storedAccount.effects.find(({ label }) => label === 'Campfire')!;
  // Red at its maximum of 65535, green at half of it (the 80 in FF8000), no blue, no whites, full brightness, without a
  // transition. The lamp keeps this colour for 5000 ms, and then starts again at command 0.
  const endlessOrange = '5ch 65535 32896 0 0 0 65535 0;p 5000;l 0;';
  await expectNewCommands(home.device('Bedside lamp'), [
    { action: 'routine_run', id: '0', scene: String(id), commands: endlessOrange },
  ]);
  // Both devices get their commands at the same time, so the purifier would play the effect by now.
  expect(home.device('Air purifier').state).not.toHaveProperty('active_scene', String(id));
});

it('an effect that the cloud refuses causes a single alert, and can be saved again', async ({
  home,
  phone,
}) => {
  const { faults, journal } = home.cloud;
  await openEffectsOfBedroom(phone);
  await phone.press('Add');
  await enterOrangeEffect(phone, 'Campfire');

  faults.add({ what: 'POST /effects*', status: 422, times: 1 });
  await phone.press('Save');
  await phone.press('OK'); // in the alert
  expect(await phone.alert().count()).toBe(0);

  await phone.press('Save'); // with the same name and colour
  await phone.button('Campfire').waitFor();
  expect(journal.list('POST /effects/addUpdateEffects')).toHaveLength(2);
});

async function openEffectsOfBedroom(phone: OpenPhone) {
  await openRoomControls(phone, 'Bedroom');
  await phone.tab('Effects').or(phone.button('Effects')).click();
}

async function enterOrangeEffect({ page }: OpenPhone, name: string) {
  await page.getByPlaceholder('i.e. Sunset').fill(name);
  await page.getByRole('button', { name: 'CW' }).click(); // the colour wheel
  await page.getByRole('textbox', { name: 'HEX' }).fill('FF8000');
}
