import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import type { OpenPhone } from './appUnderTest.ts';
import { expectCommands } from './expectCommands.ts';
import { it } from './fixtures.ts';
import { openRoomControls } from './openRoomControls.ts';
import { tapInTurn } from './tapInTurn.ts';

const GREEN_ON_WHEEL = { x: 70, y: 200 };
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

    await phone.slider('Color').click({ position: GREEN_ON_WHEEL });
    await expectCommands(lamp, [{ mode: 'rgb', color: { green: 255 } }]);

    await phone.slider('Color').click({ position: NEXT_TO_WHEEL, force: true });
    await expectCommands(lamp, []);
  });

  it('changes all lights of a room with one request if one of them is reached through the cloud', async ({
    home,
    phone,
  }) => {
    const lights = ['Sofa lamp', 'Shelf strip', 'Vanteri shield'];
    for (const light of lights) home.device(light).change({ status: 'on', mode: 'cct' });
    await home.device('Sofa lamp').atHome.unplug();
    await phone.page.reload();
    for (const light of lights) await phone.expectSwitch(light, 'enabled');
    await openRoomControls(phone, 'Living room');
    await phone.slider('Color').waitFor();
    const { journal } = home.cloud;
    journal.clear();

    await phone.slider('Color').click({ position: GREEN_ON_WHEEL });

    for (const light of lights)
      await expect.poll(() => home.device(light).state).toMatchObject({ mode: 'rgb', color: { green: 255 } });
    const requests = journal.list().filter(({ what }) => /^(POST|PUT) /.test(what));
    expect(requests).toMatchObject([{ what: 'POST /device/group/state', body: [{}, {}, {}] }]);
  });
});

describe('the effects of a lamp', () => {
  it('are only sent for the last of several quick taps', async ({ home, phone }) => {
    const lamp = await openEffects(home, phone, 'Sofa lamp');

    await tapInTurn(phone, ['Warm White', 'Daylight', 'Cold White']);

    await expectCommands(lamp, [playColdWhite]);
  });

  it('are sent again only if another effect has played in the meantime', async ({ home, phone }) => {
    const lamp = await openEffects(home, phone, 'Sofa lamp');
    await phone.press('Cold White');
    await expectCommands(lamp, [playColdWhite]);

    await phone.press('Cold White');
    await expectCommands(lamp, []);

    lamp.change({ mode: 'cmd', active_scene: ROMANTIC });
    await phone.page.getByRole('button', { name: 'Cold White', pressed: false }).waitFor();
    await phone.press('Cold White');
    await expectCommands(lamp, [playColdWhite]);
  });

  it('are stored on a Vanteri shield before they start', async ({ home, phone }) => {
    const shield = await openEffects(home, phone, 'Vanteri shield');

    await phone.press('Fireplace');

    await expectCommands(shield, [{ action: 'put' }, { action: 'start' }]);
  });
});

it('a lamp’s controls are hidden while it is disconnected', async ({ home, phone }) => {
  const lamp = home.device('Sofa lamp');
  await phone.press('Sofa lamp');
  await phone.tab('Effects').waitFor();

  await lamp.unplug();
  await phone.tab('Effects').waitFor({ state: 'detached' });
  expect(await phone.textbox().inputValue()).toBe('Sofa lamp');

  await lamp.plugIn();
  await phone.tab('Effects').waitFor();
});

it('a lamp’s new name appears on all phones, and takes a single request', async ({
  home,
  phone,
  otherPhone,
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
