import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../../testing/createCaller.ts';
import { createDeviceService } from '../../testing/createDeviceService.ts';
import { type SimulatedHome, startSimulatedHome } from '../../testing/startSimulatedHome.ts';

// The simulated cloud stores automations. Apps can also run them with a request, without waiting for their trigger.

let home: SimulatedHome;
let demo: CloudCaller;
beforeEach(async () => {
  home = await startSimulatedHome();
  demo = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterEach(() => home.close());

/** Stores an automation without a trigger that dims the kitchen lamp. */
const storeDimAutomation = ({ fadeIn }: { fadeIn: number }) => {
  const dimmed = { status: 'on', brightness: { percentage: 12 }, fade: { in: fadeIn } };
  const actions = [createDeviceService(home.device('Kitchen lamp'), dimmed)];
  return demo('POST /automation-service', { automations: [{ id: 'evening', triggers: [], actions }] });
};

describe('a stored automation', () => {
  it('can be run with a request', async () => {
    expect(await storeDimAutomation({ fadeIn: 0 })).toMatchObject({ status: 200 });

    await demo('POST /automation-service/webhook/evening');

    expect(home.device('Kitchen lamp').state).toMatchObject({ status: 'on', brightness: { percentage: 12 } });
  });

  it('can fade slowly without changing the fading time that is set on the lamp', async () => {
    const lamp = home.device('Kitchen lamp');
    expect(lamp.state.fade).toEqual({ in: 0, out: 0 });
    await storeDimAutomation({ fadeIn: 900 });

    await demo('POST /automation-service/webhook/evening');

    expect(lamp.state).toMatchObject({
      status: 'on',
      brightness: { percentage: 12 },
      fade: { in: 0, out: 0 },
    });
  });
});
