import { expect } from 'vitest';
import { expectNewCommands } from './expectNewCommands.ts';
import { it } from './fixtures.ts';
import { openRoomControls } from './openRoomControls.ts';
import type { OpenPhone } from './testedApp.ts';

async function openEffectsOfBedroom(phone: OpenPhone) {
  await openRoomControls(phone, 'Bedroom');
  await phone.tab('Effects').click();
}

/** Opens the form for a new effect, and enters an orange one with the name "Campfire". */
async function enterCampfire({ page, press }: OpenPhone) {
  await press('Add');
  await page.getByPlaceholder('i.e. Sunset').fill('Campfire');
  await page.getByRole('button', { name: 'CW' }).click(); // the colour wheel
  await page.getByRole('textbox', { name: 'HEX' }).fill('FF8000');
}

/** Red, green, blue, cold white, warm white, the brightness and the transition time. It is repeated every 5 seconds. */
const SHOW_ORANGE = '5ch 65535 32896 0 0 0 65535 0;p 5000;l 0;';

it('an effect that is created on one phone can be played on another', async ({
  home,
  phones: [phone, otherPhone],
}) => {
  await openEffectsOfBedroom(otherPhone);
  await openEffectsOfBedroom(phone);
  await enterCampfire(phone);
  await phone.press('Save');

  await otherPhone.press('Campfire'); // plays the effect

  const { id } = home.cloud.storedAccount.effects.find(({ label }) => label === 'Campfire')!;
  await expectNewCommands(home.device('Bedside lamp'), [
    { action: 'routine_run', id: '0', scene: String(id), commands: SHOW_ORANGE },
  ]);
});

it('an effect for the lamps of a room is not sent to its air purifier', async ({ home, phone }) => {
  const purifier = home.device('Air purifier');
  await openEffectsOfBedroom(phone);
  await enterCampfire(phone);
  await phone.press('Save');
  purifier.journal.clear();

  await phone.press('Campfire');

  await expectNewCommands(home.device('Bedside lamp'), [{ action: 'routine_run' }]);
  await expectNewCommands(purifier, []);
});

it('an effect that the cloud refuses causes a single alert, and can be saved again', async ({
  home,
  phone,
}) => {
  const { faults, journal } = home.cloud;
  await openEffectsOfBedroom(phone);
  await enterCampfire(phone);

  faults.add({ what: 'POST /effects*', status: 422, times: 1 });
  await phone.press('Save');
  await phone.press('OK'); // in the alert
  expect(await phone.alert().count()).toBe(0);

  await phone.press('Save'); // with the same name and colour; a second alert would cover the button
  await phone.button('Campfire').waitFor();
  expect(journal.list('POST /effects/addUpdateEffects')).toHaveLength(2);
});
