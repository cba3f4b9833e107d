import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import type { OpenPhone } from './appUnderTest.ts';
import { expectNewCommands } from './expectNewCommands.ts';
import { it } from './fixtures.ts';
import { openRoomControls } from './openRoomControls.ts';
import { tapInTurn } from './tapInTurn.ts';

/** Positions on the colour wheel, from its upper left corner. */
const GREEN = { x: 70, y: 200 };
const NEXT_TO_WHEEL = { x: 3, y: 3 };

/** The ids of built-in effects. */
const COLD_WHITE = '102';
const ROMANTIC = '110';

const playColdWhite = { action: 'routine_run', scene: COLD_WHITE };

describe('the colour wheel', () => {
  it('turns a white lamp green when green is clicked, and ignores a click next to it', async ({
    home,
    phone,
  }) => {
    const lamp = home.device('Sofa lamp');
    lamp.change({ status: 'on', mode: 'cct', temperature: 3000 });
    await phone.press('Sofa lamp');
    await phone.openTab('Color');
    lamp.journal.clear();

    await phone.slider('Color').click({ position: GREEN });
    await expectNewCommands(lamp, [{ mode: 'rgb', color: { green: 255 } }]);

    await phone.slider('Color').click({ position: NEXT_TO_WHEEL, force: true });
    await expectNewCommands(lamp, []); // none since then
  });

  it('changes all lights of a room with one request if one of them is reached through the cloud', async ({
    home,
    phone,
  }) => {
    const lights = ['Sofa lamp', 'Shelf strip', 'Vanteri shield'];
    for (const light of lights) home.device(light).change({ status: 'on', mode: 'cct' });
    // Cuts the lamp's link to the phone, but not the one to the cloud. The app then sends all changes to the cloud.
    await home.device('Sofa lamp').atHome.unplug();
    await phone.page.reload();
    for (const light of lights) await phone.expectSwitch(light, 'enabled');
    await openRoomControls(phone, 'Living room');
    await phone.slider('Color').waitFor();
    const { journal } = home.cloud;
    journal.clear();

    await phone.slider('Color').click({ position: GREEN });

    for (const light of lights)
      await expect.poll(() => home.device(light).state).toMatchObject({ mode: 'rgb', color: { green: 255 } });
    const requests = journal.list().filter(({ what }) => /^(POST|PUT) /.test(what));
    expect(requests.map(({ what }) => what)).toEqual(['POST /device/group/state']);
    expect(requests[0]!.body).toHaveLength(3); // a change for each light
  });
});

describe('an effect', () => {
  it('is not sent to the lamp if the user quickly taps another one', async ({ home, phone }) => {
    const lamp = await openEffects(home, phone, 'Sofa lamp');

    await tapInTurn(phone, ['Warm White', 'Daylight', 'Cold White']);

    await expectNewCommands(lamp, [playColdWhite]);
  });

  it('is sent again only if the lamp has played another one in the meantime', async ({ home, phone }) => {
    const lamp = await openEffects(home, phone, 'Sofa lamp');
    await phone.press('Cold White');
    await expectNewCommands(lamp, [playColdWhite]);

    await phone.press('Cold White');
    await expectNewCommands(lamp, []);

    lamp.change({ mode: 'cmd', active_scene: ROMANTIC });
    await phone.page.getByRole('button', { name: 'Cold White', pressed: false }).waitFor();
    await phone.press('Cold White');
    await expectNewCommands(lamp, [playColdWhite]);
  });

  it('is stored on a Vanteri shield before it starts', async ({ home, phone }) => {
    const shield = await openEffects(home, phone, 'Vanteri shield');

    await phone.press('Fireplace');

    const store = { action: 'put' };
    const start = { action: 'start' };
    await expectNewCommands(shield, [store, start]);
  });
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

it('a lamp’s new name appears on all phones, and takes a single request', async ({
  home,
  phones: [phone, otherPhone],
}) => {
  const { journal } = home.cloud;
  journal.clear();
  await phone.press('Sofa lamp');

  await phone.textbox().fill('Reading lamp');
  await phone.page.keyboard.press('Enter');

  await phone.goBack();
  await phone.button('Reading lamp').waitFor();
  await otherPhone.button('Reading lamp').waitFor();
  const renamings = journal.list().filter(({ what }) => what.startsWith('PUT /device/'));
  expect(renamings.map(({ body }) => body)).toEqual([{ name: 'Reading lamp' }]);
});

async function openEffects(home: Home, phone: OpenPhone, name: string) {
  const lamp = home.device(name);
  await phone.press(name);
  await phone.openTab('Effects');
  lamp.journal.clear();
  return lamp;
}
