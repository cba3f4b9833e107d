import { expect } from 'vitest';
import { expectOnlyCommands } from './expectCommands.ts';
import { it } from './fixtures.ts';

/** A position on the colour wheel, from its upper left corner. */
const GREEN = { x: 70, y: 200 };

it('a white lamp turns green when green is clicked on the colour wheel', async ({ home, phone }) => {
  const lamp = home.device('Sofa lamp');
  lamp.change({ status: 'on', mode: 'cct', temperature: 3000 });
  await phone.press('Sofa lamp');
  await phone.tab('Color').click();

  await phone.slider('Color').click({ position: GREEN });
  await expectOnlyCommands(lamp, [{ color: { green: 255 } }]);
  expect(lamp.state).toMatchObject({ mode: 'rgb', color: { green: 255 } });
});

it('a new colour for all lights of a room is one request to the cloud if the phone can’t reach all of them', async ({
  home,
  openPhone,
}) => {
  const lights = ['Sofa lamp', 'Shelf strip', 'Vanteri shield'];
  for (const light of lights) home.device(light).change({ status: 'on', mode: 'cct' });
  await home.device('Sofa lamp').atHome.unplug(); // only the cloud can reach it now
  const phone = await openPhone();
  for (const light of lights) await phone.expectSwitch(light, 'enabled'); // the phone is connected to it
  await phone.tab('Rooms').click();
  await phone.press('Living room');
  await phone.expectText('All lights');
  await phone.press('Living room'); // the name of the open room leads to the controls for all its lights
  await phone.slider('Color').waitFor();
  home.cloud.journal.clear();

  await phone.slider('Color').click({ position: GREEN });

  for (const light of lights)
    await expect.poll(() => home.device(light).state).toMatchObject({ mode: 'rgb', color: { green: 255 } });
  const changes = home.cloud.journal.list().filter(({ what }) => /^(POST|PUT) /.test(what));
  expect(changes).toMatchObject([{ what: 'POST /device/group/state' }]);
  expect(changes[0]!.body).toHaveLength(3); // a change for each light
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

  await phone.press('back');
  await phone.button('Reading lamp').waitFor();
  await otherPhone.button('Reading lamp').waitFor();
  const renamings = home.cloud.journal.list().filter(({ what }) => what.startsWith('PUT /device/'));
  expect(renamings.map(({ body }) => body)).toEqual([{ name: 'Reading lamp' }]);
});
