import { expect } from 'vitest';
import type { OpenPhone } from './appUnderTest.ts';
import { expectCommands } from './expectCommands.ts';
import { it } from './fixtures.ts';
import { openRoomControls } from './openRoomControls.ts';

it('an effect that is created on one phone can be played on another', async ({ home, phone, otherPhone }) => {
  await openEffectsOfBedroom(phone);
  await openEffectsOfBedroom(otherPhone);

  await phone.press('Add');
  await enterOrangeEffect(phone, 'Party');
  await phone.press('Save');
  await otherPhone.press('Party copy'); // there already is a built-in effect with the name "Party"

  const { effects } = home.cloud.storedAccount;
  const scene = String(effects.find(({ label }) => label === 'Party copy')!.id);
  const orange = '5ch 65535 32896 0 0 0 65535 0;p 5000;l 0;';
  await expectCommands(home.device('Bedside lamp'), [
    { action: 'routine_run', id: '0', scene, commands: orange },
  ]);
  expect(home.device('Air purifier').state).not.toHaveProperty('active_scene', scene);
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
  await phone.press('OK');
  expect(await phone.alert().count()).toBe(0);

  await phone.press('Save');
  await phone.button('Campfire').waitFor();
  expect(journal.list('POST /effects/addUpdateEffects')).toHaveLength(2);
});

/** Opens the effects for all lights of the bedroom, which also has an air purifier. */
async function openEffectsOfBedroom(phone: OpenPhone) {
  await openRoomControls(phone, 'Bedroom');
  await phone.tab('Effects').or(phone.button('Effects')).click();
}

async function enterOrangeEffect({ page }: OpenPhone, name: string) {
  await page.getByPlaceholder('i.e. Sunset').fill(name);
  await page.getByRole('button', { name: 'CW' }).click();
  await page.getByRole('textbox', { name: 'HEX' }).fill('FF8000');
}
