import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../../testing/createCaller.ts';
import { type SimulatedHome, startSimulatedHome } from '../../testing/startSimulatedHome.ts';

// The simulated cloud stores automations. Apps can also run them with a request, without waiting for their trigger.

let home: SimulatedHome;
let demo: CloudCaller;
beforeEach(async () => {
  home = await startSimulatedHome();
  demo = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterEach(() => home.close());

/** Creates an automation that dims the kitchen lamp. Its trigger is that the lamp is switched on. */
function createDimAutomation(id: string, { fadeIn = 0 } = {}) {
  const { localDeviceId, cloudDeviceId, productId } = home.device('Kitchen lamp').record;
  const entityInfo = [{ localDeviceId, cloudDeviceId, productId }];
  const dimmed = { status: 'on', brightness: { percentage: 12 }, fade: { in: fadeIn } };
  return {
    id,
    triggers: [{ device: { entityInfo, service: { deviceType: 'light', state: { status: 'on' } } } }],
    actions: [{ entityInfo, service: { deviceType: 'light', state: dimmed } }],
  };
}

describe('a stored automation', () => {
  it('can be run with a request', async () => {
    const answer = await demo('POST /automation-service', { automations: [createDimAutomation('evening')] });
    expect(answer).toMatchObject({ status: 200 });

    await demo('POST /automation-service/webhook/evening');

    expect(home.device('Kitchen lamp').state).toMatchObject({ status: 'on', brightness: { percentage: 12 } });
  });

  it('can fade slowly without changing the fading time that is set on the lamp', async () => {
    const lamp = home.device('Kitchen lamp');
    expect(lamp.state.fade).toEqual({ in: 0, out: 0 });
    const slowAutomation = createDimAutomation('evening', { fadeIn: 900 });
    await demo('POST /automation-service', { automations: [slowAutomation] });

    await demo('POST /automation-service/webhook/evening');

    expect(lamp.state).toMatchObject({
      status: 'on',
      brightness: { percentage: 12 },
      fade: { in: 0, out: 0 },
    });
  });

  it('is kept if the cloud refuses a second automation with the same trigger', async () => {
    const evening = createDimAutomation('evening');
    await demo('POST /automation-service', { automations: [evening] });

    const answer = await demo('POST /automation-service', {
      automations: [evening, createDimAutomation('twin')],
    });

    expect(answer).toMatchObject({
      status: 400,
      body: { message: 'Duplicate device state trigger found' },
    });
    expect((await demo('GET /settings')).body).toMatchObject({ automations: [{ id: 'evening' }] });
  });
});
