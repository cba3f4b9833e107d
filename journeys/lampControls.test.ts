import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { expectNewCommands } from './expectNewCommands.ts';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

describe('the colour wheel', () => {
  /** Positions on the colour wheel, from its upper left corner. */
  const GREEN = { x: 70, y: 200 };
  const NEXT_TO_WHEEL = { x: 3, y: 3 };

  it('turns a white lamp green when green is clicked', async ({ home, phone }) => {
    const lamp = await openColorWheel(home, phone);

    await phone.slider('Color').click({ position: GREEN });

    await expectNewCommands(lamp, [{ mode: 'rgb', color: { green: 255 } }]);
  });

  it('ignores clicks next to it', async ({ home, phone }) => {
    const lamp = await openColorWheel(home, phone);

    await phone.slider('Color').click({ position: NEXT_TO_WHEEL, force: true });
    await expectNewCommands(lamp, []);

    await phone.slider('Color').click({ position: GREEN }); // shows that the wheel reacts to clicks
    await expectNewCommands(lamp, [{ mode: 'rgb' }]);
  });

  it('changes all lights of a room with a single request to the cloud if the phone can’t reach one itself', async ({
    home,
    openPhone,
  }) => {
    const lights = ['Sofa lamp', 'Shelf strip', 'Vanteri shield'];
    for (const light of lights) home.device(light).change({ status: 'on', mode: 'cct' });
    await home.device('Sofa lamp').atHome.unplug(); // only the cloud can reach it now
    const phone = await openPhone();
    for (const light of lights) await phone.expectSwitch(light, 'enabled'); // the phone is connected to it
    await openRoomControls(phone, 'Living room');
    await phone.slider('Color').waitFor();
    home.cloud.journal.clear();

    await phone.slider('Color').click({ position: GREEN });

    for (const light of lights)
      await expect.poll(() => home.device(light).state).toMatchObject({ mode: 'rgb', color: { green: 255 } });
    const changes = home.cloud.journal.list().filter(({ what }) => /^(POST|PUT) /.test(what));
    expect(changes).toMatchObject([{ what: 'POST /device/group/state' }]);
    expect(changes[0]!.body).toHaveLength(3); // a change for each light
  });

  /** Opens the colour wheel of the sofa lamp, which is on and white. */
  async function openColorWheel(home: Home, phone: OpenPhone) {
    const lamp = home.device('Sofa lamp');
    lamp.change({ status: 'on', mode: 'cct', temperature: 3000 });
    await phone.press('Sofa lamp');
    await phone.openTab('Color');
    lamp.journal.clear();
    return lamp;
  }
});

describe('the list of effects', () => {
  const playColdWhite = { action: 'routine_run', scene: '102' };
  const ROMANTIC = '110';

  async function openEffects(home: Home, phone: OpenPhone, name: string) {
    const lamp = home.device(name);
    await phone.press(name);
    await phone.openTab('Effects');
    lamp.journal.clear();
    return lamp;
  }

  it('sends only the last effect if several are tapped within a moment', async ({ home, phone }) => {
    const lamp = await openEffects(home, phone, 'Sofa lamp');

    const { button } = phone;
    await phone.tapInTurn(button('Warm White'), button('Daylight'), button('Cold White'));

    await expectNewCommands(lamp, [playColdWhite]);
  });

  it('sends an effect again only after the lamp has played another one', async ({ home, phone }) => {
    const lamp = await openEffects(home, phone, 'Sofa lamp');
    await phone.press('Cold White');
    await expectNewCommands(lamp, [playColdWhite]);

    await phone.press('Cold White');
    await expectNewCommands(lamp, []);

    lamp.change({ mode: 'cmd', active_scene: ROMANTIC }); // as if another phone had started this effect
    await phone.page.getByRole('button', { name: 'Cold White', pressed: false }).waitFor();
    await phone.press('Cold White');
    await expectNewCommands(lamp, [playColdWhite]);
  });

  it('stores an effect on a Vanteri shield before it starts', async ({ home, phone }) => {
    const shield = await openEffects(home, phone, 'Vanteri shield');

    await phone.press('Fireplace');

    await expectNewCommands(shield, [{ action: 'put' }, { action: 'start' }]);
  });
});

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
    await expectNewCommands(home.device('Bedside lamp'), [
      { action: 'routine_run', id: '0', scene: String(id), commands: SHOW_ORANGE },
    ]);
  });

  it('for the lamps of a room is not sent to its air purifier', async ({ home, phone }) => {
    const purifier = home.device('Air purifier');
    await openEffectsOfBedroom(phone);
    await enterCampfire(phone);
    await phone.press('Save');
    purifier.journal.clear();

    await phone.press('Campfire');

    await expectNewCommands(home.device('Bedside lamp'), [{ action: 'routine_run' }]);
    await expectNewCommands(purifier, []);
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
});

it('a lamp’s controls are hidden while it is disconnected', async ({ home, phone }) => {
  const lamp = home.device('Sofa lamp');
  await phone.press('Sofa lamp');
  await phone.tab('Effects').waitFor();

  await lamp.unplug();
  await phone.tab('Effects').waitFor({ state: 'detached' });
  expect(await phone.textbox().inputValue()).toBe('Sofa lamp'); // the name can still be changed

  await lamp.plugIn();
  await phone.tab('Effects').waitFor();
});

it('a lamp’s new name is sent once, and appears on all phones', async ({
  home,
  phones: [phone, otherPhone],
}) => {
  await phone.press('Sofa lamp');

  await phone.textbox().fill('Reading lamp');
  await phone.page.keyboard.press('Enter');

  await phone.goBack();
  await phone.button('Reading lamp').waitFor();
  await otherPhone.button('Reading lamp').waitFor();
  const renamings = home.cloud.journal.list().filter(({ what }) => what.startsWith('PUT /device/'));
  expect(renamings.map(({ body }) => body)).toEqual([{ name: 'Reading lamp' }]);
});

/** Opens the controls for all lights of a room. Its tile opens its devices, and there, its name opens the controls. */
async function openRoomControls(phone: OpenPhone, room: string) {
  await phone.openTab('Rooms');
  await phone.press(room);
  await phone.expectText('All lights');
  await phone.press(room);
}
