import { expect, it, onTestFinished } from 'vitest';
import { createCaller } from '../../testing/createCaller.ts';
import { createDeviceService } from '../../testing/createDeviceService.ts';
import { startSimulatedHome } from '../../testing/startSimulatedHome.ts';

// Apps can run an automation with a request, without waiting for its trigger.
it('an automation that an app runs can fade a lamp slowly, without changing the time that is set on the lamp', async () => {
  const home = await startSimulatedHome();
  onTestFinished(() => home.close());
  const app = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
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
