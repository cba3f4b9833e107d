import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { expectNewCommands } from './expectNewCommands.ts';
import { it } from './fixtures.ts';
import { tapInTurn } from './tapInTurn.ts';
import type { OpenPhone } from './testedApp.ts';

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

    await tapInTurn(phone, ['Warm White', 'Daylight', 'Cold White']);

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
