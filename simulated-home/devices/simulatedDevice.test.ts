import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { type SimulatedHome, startSimulatedHome } from '../testing/startSimulatedHome.ts';

let home: SimulatedHome;
beforeEach(async () => {
  home = await startSimulatedHome();
});
afterEach(() => home.close());

describe('through the cloud', () => {
  it('a device can be switched on, and reports its new state', async () => {
    const { deviceId } = home.device('Kitchen lamp');
    const events = listEventsInCloud();

    await home.cloud.devices.get(deviceId)!.command({ type: 'request', status: 'on' });

    expect(events).toEqual([{ deviceId, state: { status: 'on' } }]);
  });

  it('a device can’t be reached once it is unplugged', async () => {
    const lamp = home.device('Kitchen lamp');
    const events = listEventsInCloud();

    await lamp.unplug();
    const answer = lamp.command({ type: 'ping' }); // as the cloud sends it

    await expect(answer).rejects.toThrow('not connected');
    expect(events).toEqual([{ deviceId: lamp.deviceId, connected: false }]);
  });

  it('a newer device also answers REST requests', async () => {
    const strip = home.device('Shelf strip');

    const answer = await strip.rest({ path: 'system/info', method: 'GET' });

    expect(answer).toMatchObject({ status: 200, body: { device_id: strip.deviceId } });
  });
});

/** Returns a list to which all later events of devices in the cloud are added. */
function listEventsInCloud(): object[] {
  const events: object[] = [];
  const { devices } = home.cloud;
  devices.on('state', ({ deviceId }, state) => events.push({ deviceId, state }));
  devices.on('connected', ({ deviceId }, connected) => events.push({ deviceId, connected }));
  return events;
}
