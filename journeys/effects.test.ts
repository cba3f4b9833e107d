import { describe, expect } from 'vitest';
import { expectCommands, expectOnlyCommands } from './expectCommands.ts';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

// Lamps play effects, which are lists of colours that the user can edit.

describe('the list of effects', () => {
  const playColdWhite = { action: 'routine_run', scene: '102' };
  const ROMANTIC = '110';

  it('sends only the last effect if several are tapped within a moment', async ({ home, phone }) => {
    await openEffects(phone, 'Sofa lamp');

    const { button } = phone;
    await phone.tapInTurn(button('Warm White'), button('Daylight'), button('Cold White'));

    await expectOnlyCommands(home.device('Sofa lamp'), [playColdWhite]);
  });

  it('sends an effect again only after the lamp has played another one', async ({ home, phone }) => {
    const lamp = home.device('Sofa lamp');
    await openEffects(phone, 'Sofa lamp');
    await phone.press('Cold White');
    await expectCommands(lamp, [playColdWhite]);

    await phone.press('Cold White');
    await expectOnlyCommands(lamp, [playColdWhite]); // no second command

    lamp.change({ mode: 'cmd', active_scene: ROMANTIC }); // as if another phone had started this effect
    await phone.page.getByRole('button', { name: 'Cold White', pressed: false }).waitFor();
    await phone.press('Cold White');
    await expectOnlyCommands(lamp, [playColdWhite, playColdWhite]);
  });

  it('stores an effect on a Vanteri shield before it starts', async ({ home, phone }) => {
    await openEffects(phone, 'Vanteri shield');

    await phone.press('Jazz Club');

    await expectOnlyCommands(home.device('Vanteri shield'), [{ action: 'put' }, { action: 'start' }]);
  });
});

async function openEffects(phone: OpenPhone, lamp: string) {
  await phone.press(lamp);
  await phone.tab('Effects').click();
}

describe('a new effect', () => {
  /** Red, green, blue, cold white, warm white, the brightness and the transition time. It is repeated every 5 seconds. */
  const SHOW_ORANGE = '5ch 65535 32896 0 0 0 65535 0;p 5000;l 0;';

  it('can be played on another phone', async ({ home, phones: [phone, otherPhone] }) => {
    await openEffectsOfBedroom(otherPhone);
    await openEffectsOfBedroom(phone);
    await enterCampfire(phone);
    await phone.press('Save');

    await otherPhone.press('Campfire'); // plays the effect

    const { id } = home.cloud.storedAccount.effects.find(({ label }) => label === 'Campfire')!;
    await expectOnlyCommands(home.device('Bedside lamp'), [
      { action: 'routine_run', id: '0', scene: String(id), commands: SHOW_ORANGE },
    ]);
  });

  it('for the lamps of a room is not sent to its air purifier', async ({ home, phone }) => {
    await openEffectsOfBedroom(phone);
    await enterCampfire(phone);
    await phone.press('Save');

    await phone.press('Campfire');

    await expectOnlyCommands(home.device('Bedside lamp'), [{ action: 'routine_run' }]);
    await expectOnlyCommands(home.device('Air purifier'), []);
  });

  it('causes a single alert if the cloud refuses it, and can be saved again', async ({ home, phone }) => {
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

  async function openEffectsOfBedroom(phone: OpenPhone) {
    await phone.tab('Rooms').click();
    await phone.press('Bedroom');
    await phone.expectText('All lights');
    await phone.press('Bedroom'); // the name of the open room leads to the controls for all its lights
    await phone.tab('Effects').click();
  }

  /** Opens the form for a new effect, and enters an orange one with the name "Campfire". */
  async function enterCampfire({ page, press }: OpenPhone) {
    await press('Add');
    await page.getByPlaceholder('i.e. Sunset').fill('Campfire');
    await page.getByRole('button', { name: 'CW' }).click(); // the colour wheel
    await page.getByRole('textbox', { name: 'HEX' }).fill('FF8000');
  }
});
