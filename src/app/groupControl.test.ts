/*
 * Switches on a group of three lamps while one can only be reached through the cloud, and checks
 * from the journals of the cloud and the lamps which way the commands went. Home and app start
 * once, and the app closes before its home.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';

let home: TestHome;
let app: AppAtHome;

beforeAll(async () => {
  home = await startTestHome();
  app = await startAppAtHome(home);
});
afterAll(async () => {
  await app.close();
  await home.close();
});

// If the app switched each lamp separately, the lamp that is only reached through the cloud would react later.
it('one request to the cloud switches a whole group if a lamp is out of reach at home', async () => {
  const lamps = ['Kitchen lamp', 'Sofa lamp', 'Bedside lamp'].map(home.device); // the group "Evening light"
  for (const lamp of lamps) await app.untilRoute(lamp, 'local');
  await app.cutOffAtHome(lamps[0]!);

  app.setGroupValue('Evening light', 'status', 'on');

  await vi.waitFor(() => expect(lamps.map(({ state }) => state.status)).toEqual(['on', 'on', 'on']));
  const requests = home.cloud.journal.list('POST /device/group/state');
  expect(requests).toHaveLength(1);
  expect(requests[0]!.body).toHaveLength(lamps.length);
  // One entry per lamp also shows that the two lamps still connected at home got no second command
  // over their own links.
  for (const lamp of lamps)
    expect(commandsToSwitch(lamp), lamp.name).toEqual([expect.objectContaining({ via: 'cloud' })]);
});

const commandsToSwitch = ({ journal }: SimulatedDevice) =>
  journal.list('request').filter(({ body }) => 'status' in (body as object));
