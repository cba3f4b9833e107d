import { afterEach, beforeEach, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../../testing/createCaller.ts';
import { createDeviceService } from '../../testing/createDeviceService.ts';
import { type SimulatedHome, startSimulatedHome } from '../../testing/startSimulatedHome.ts';

let home: SimulatedHome;
let app: CloudCaller;
beforeEach(async () => {
  home = await startSimulatedHome();
  app = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterEach(() => home.close());

// Apps can run an automation with a request, without waiting for its trigger.
it('an automation that an app runs can fade a lamp slowly, without changing the time that is set on the lamp', async () => {
  const lamp = home.device('Kitchen lamp');
  expect(lamp.state).toMatchObject({ status: 'off', fade: { in: 0, out: 0 } });

  const dimmed = { status: 'on', brightness: { percentage: 12 }, fade: { in: 900 } };
  const automation = { id: 'evening', triggers: [], actions: [createDeviceService(lamp, dimmed)] };
  await app('POST /automation-service', { automations: [automation] });
  await app('POST /automation-service/webhook/evening');

  expect(lamp.state).toMatchObject({
    status: 'on',
    brightness: { percentage: 12 },
    fade: { in: 0, out: 0 },
  });
});

it('the cloud refuses two automations with the same trigger, and keeps the stored ones', async () => {
  const lampIsOn = { device: createDeviceService(home.device('Kitchen lamp'), { status: 'on' }) };
  const evening = { id: 'evening', triggers: [lampIsOn], actions: [] };
  await app('POST /automation-service', { automations: [evening] });

  const answer = await app('POST /automation-service', {
    automations: [evening, { ...evening, id: 'twin' }],
  });

  // The app recognises this message, and shows a text of its own.
  expect(answer).toMatchObject({ status: 400, body: { message: 'Duplicate device state trigger found' } });
  expect((await app('GET /settings')).body).toMatchObject({ automations: [{ id: 'evening' }] });
});
