import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { expectNewCommands } from './expectNewCommands.ts';
import { it } from './fixtures.ts';
import { openRoomControls } from './openRoomControls.ts';
import { tapInTurn } from './tapInTurn.ts';
import type { OpenPhone } from './testedApp.ts';

/** Positions on the colour wheel, from its upper left corner. */
const GREEN = { x: 70, y: 200 };
const NEXT_TO_WHEEL = { x: 3, y: 3 };

/** The ids of built-in effects. */
const COLD_WHITE = '102';
const ROMANTIC = '110';

const playColdWhite = { action: 'routine_run', scene: COLD_WHITE };

// `expectNewCommands` compares all commands that a lamp has received since the last call. They may have more fields.

describe('the colour wheel', () => {
  it('turns a white lamp green when green is clicked', async ({ home, phone }) => {
    const lamp = await openColorsOfWhiteLamp(home, phone);

    await phone.slider('Color').click({ position: GREEN });

    await expectNewCommands(lamp, [{ mode: 'rgb', color: { green: 255 } }]);
  });

  it('ignores a click next to it', async ({ home, phone }) => {
    const lamp = await openColorsOfWhiteLamp(home, phone);
    await phone.slider('Color').click({ position: GREEN }); // shows that the wheel reacts to clicks
    await expectNewCommands(lamp, [{ mode: 'rgb' }]);

    await phone.slider('Color').click({ position: NEXT_TO_WHEEL, force: true }); // although nothing there can be clicked

    await expectNewCommands(lamp, []); // none since the click on green
  });

  it('changes all lights of a room with a single request to the cloud', async ({ home, phone }) => {
    const lights = ['Sofa lamp', 'Shelf strip', 'Vanteri shield'];
    for (const light of lights) home.device(light).change({ status: 'on', mode: 'cct' });
    // If one of the lights can only be reached through the cloud, the app sends the changes for all of them there.
    await cutLinkToPhone(home, 'Sofa lamp');
    await phone.page.reload();
    for (const light of lights) await phone.expectSwitch(light, 'enabled');
    await openRoomControls(phone, 'Living room');
    await phone.slider('Color').waitFor();
    const { journal } = home.cloud;
    journal.clear();

    await phone.slider('Color').click({ position: GREEN });

    for (const light of lights)
      await expect.poll(() => home.device(light).state).toMatchObject({ mode: 'rgb', color: { green: 255 } });
    const changes = journal.list().filter(({ what }) => /^(POST|PUT) /.test(what));
    expect(changes.map(({ what }) => what)).toEqual(['POST /device/group/state']);
    expect(changes[0]!.body).toHaveLength(3); // a change for each light
  });
});

describe('an effect', () => {
  it('is not sent to the lamp if the user taps the next effect right away', async ({ home, phone }) => {
    const lamp = await openEffects(home, phone, 'Sofa lamp');

    await tapInTurn(phone, ['Warm White', 'Daylight', 'Cold White']);

    await expectNewCommands(lamp, [playColdWhite]); // only the last effect
  });

  it('is only sent again if the lamp has played another effect in the meantime', async ({ home, phone }) => {
    const lamp = await openEffects(home, phone, 'Sofa lamp');
    await phone.press('Cold White');
    await expectNewCommands(lamp, [playColdWhite]);

    await phone.press('Cold White');
    await expectNewCommands(lamp, []); // none, even after a short wait

    lamp.change({ mode: 'cmd', active_scene: ROMANTIC }); // as if another phone had started this effect
    await phone.page.getByRole('button', { name: 'Cold White', pressed: false }).waitFor();
    await phone.press('Cold White');
    await expectNewCommands(lamp, [playColdWhite]);
  });

  it('is stored on a Vanteri shield before it starts', async ({ home, phone }) => {
    const shield = await openEffects(home, phone, 'Vanteri shield');

    await phone.press('Fireplace');

    // Lamps store and start an effect with a single command, which shields don't have.
    await expectNewCommands(shield, [{ action: 'put' }, { action: 'start' }]);
  });
});

it('a lamp’s controls are hidden while it is disconnected', async ({ home, phone }) => {
  const lamp = home.device('Sofa lamp');
  await phone.press('Sofa lamp');
  await phone.tab('Effects').waitFor();

  await lamp.unplug();
  await phone.tab('Effects').waitFor({ state: 'detached' });
  const nameField = phone.textbox();
  expect(await nameField.inputValue()).toBe('Sofa lamp'); // the name can still be changed

  await lamp.plugIn();
  await phone.tab('Effects').waitFor();
});

it('a lamp’s new name appears on all phones, and takes a single request', async ({
  home,
  phones: [phone, otherPhone],
}) => {
  const { journal } = home.cloud;
  journal.clear();
  await phone.press('Sofa lamp');

  const nameField = phone.textbox();
  await nameField.fill('Reading lamp');
  await phone.page.keyboard.press('Enter');

  await phone.goBack();
  await phone.button('Reading lamp').waitFor();
  await otherPhone.button('Reading lamp').waitFor();
  const renamings = journal.list().filter(({ what }) => what.startsWith('PUT /device/'));
  expect(renamings.map(({ body }) => body)).toEqual([{ name: 'Reading lamp' }]);
});

async function openColorsOfWhiteLamp(home: Home, phone: OpenPhone) {
  const lamp = home.device('Sofa lamp');
  lamp.change({ status: 'on', mode: 'cct', temperature: 3000 });
  await phone.press('Sofa lamp');
  await phone.openTab('Color');
  lamp.journal.clear();
  return lamp;
}

/** Cuts a lamp's link to the phone. The lamp can still be reached through the cloud. */
const cutLinkToPhone = (home: Home, lamp: string) => home.device(lamp).atHome.unplug();

async function openEffects(home: Home, phone: OpenPhone, name: string) {
  const lamp = home.device(name);
  await phone.press(name);
  await phone.openTab('Effects');
  lamp.journal.clear();
  return lamp;
}
