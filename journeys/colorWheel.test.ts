import { expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { expectNewCommands } from './expectNewCommands.ts';
import { it } from './fixtures.ts';
import { openRoomControls } from './openRoomControls.ts';
import type { OpenPhone } from './testedApp.ts';

/** Positions on the colour wheel, from its upper left corner. */
const GREEN = { x: 70, y: 200 };
const NEXT_TO_WHEEL = { x: 3, y: 3 };

/** Opens the colour wheel of the sofa lamp, which is on and white. */
async function openColorWheel(home: Home, phone: OpenPhone) {
  const lamp = home.device('Sofa lamp');
  lamp.change({ status: 'on', mode: 'cct', temperature: 3000 });
  await phone.press('Sofa lamp');
  await phone.openTab('Color');
  lamp.journal.clear();
  return lamp;
}

it('a white lamp turns green when green is clicked', async ({ home, phone }) => {
  const lamp = await openColorWheel(home, phone);

  await phone.slider('Color').click({ position: GREEN });

  await expectNewCommands(lamp, [{ mode: 'rgb', color: { green: 255 } }]);
});

it('a click next to the colour wheel is ignored', async ({ home, phone }) => {
  const lamp = await openColorWheel(home, phone);

  await phone.slider('Color').click({ position: NEXT_TO_WHEEL, force: true });
  await expectNewCommands(lamp, []);

  await phone.slider('Color').click({ position: GREEN }); // shows that the wheel reacts to clicks
  await expectNewCommands(lamp, [{ mode: 'rgb' }]);
});

it('a single request to the cloud changes all lights of a room if the phone can’t reach one itself', async ({
  home,
  openPhone,
}) => {
  const lights = ['Sofa lamp', 'Shelf strip', 'Vanteri shield'];
  for (const light of lights) home.device(light).change({ status: 'on', mode: 'cct' });
  await home.device('Sofa lamp').atHome.unplug(); // only the cloud can reach it now
  const phone = await openPhone();
  await openColorWheelOfLivingRoom(phone, lights);
  home.cloud.journal.clear();

  await phone.slider('Color').click({ position: GREEN });

  for (const light of lights)
    await expect.poll(() => home.device(light).state).toMatchObject({ mode: 'rgb', color: { green: 255 } });
  const changes = home.cloud.journal.list().filter(({ what }) => /^(POST|PUT) /.test(what));
  expect(changes).toMatchObject([{ what: 'POST /device/group/state' }]);
  expect(changes[0]!.body).toHaveLength(3); // a change for each light
});

/** Opens the colour wheel for all lights of the living room, once the phone is connected to each of them. */
async function openColorWheelOfLivingRoom(phone: OpenPhone, lights: string[]) {
  for (const light of lights) await phone.expectSwitch(light, 'enabled');
  await openRoomControls(phone, 'Living room');
  await phone.slider('Color').waitFor();
}
