import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { bluetoothLamp, lampKinds, setUp, startSetUpAtHome, wifiLamp } from './testing/startSetUpAtHome';

// How the app checks whether a new lamp answers at home. The pauses are shorter than in the real app.
const times = { serverStart: 1_000, serverPing: 200, serverRetry: 100 };
beforeAll(() => startSetUpAtHome({ times }));
afterEach(() => setUp.cleanUp());

describe.each(lampKinds)('if the user enters a wrong Wi-Fi password for %s, a retry', (_, kind) => {
  let lamp: SimulatedDevice;
  beforeEach(async () => {
    lamp = await setUp.findNewLamp(kind);
    await setUp.enterPasswordUntilTimeout('wrong-password');
    await vi.waitFor(() => expect(lamp.setUp.isOpen).toBe(true)); // it waits for another password
  });

  it('shows this password, so that the user can correct it', async () => {
    setUp.send({ type: 'RETRY_DEVICE_CONNECTION' });

    await setUp.untilStep('WIFI_PROMPT');
    expect(setUp.getContext()).toMatchObject({ ssid: 'Home', password: 'wrong-password' });
  });

  it('continues with the same lamp, even if another one is nearer now', async () => {
    await setUp.unpack('Nearer lamp', kind.hardwareRevision, { level: -20 });

    setUp.send({ type: 'RETRY_DEVICE_CONNECTION' });
    await setUp.finish(); // with the right password

    expect(setUp.getContext().device.unit_id).toBe(lamp.deviceId);
    expect(setUp.recordOf(lamp)?.aesKey).toBe(lamp.record.aesKey); // or the app couldn't control the lamp
  });
});

describe.each([
  ['over its own Wi-Fi', wifiLamp],
  ['over Bluetooth', bluetoothLamp],
])('a lamp that is set up %s', (_, kind) => {
  it('gets a new key if it loses power and the user tries again', async () => {
    const lamp = await setUp.findNewLamp(kind);
    const firstKey = setUp.getContext().aesKey;

    await setUp.finishAfterPowerLoss(lamp);

    expect(lamp.record.aesKey).not.toBe(firstKey);
    expect(setUp.recordOf(lamp)?.aesKey).toBe(lamp.record.aesKey); // or the app couldn't control the lamp
  });

  it('may ignore the app’s first three pings at home, because it may still be starting', async () => {
    const { atHome, journal } = await setUp.findNewLamp(kind);
    await setUp.enterNetwork();

    atHome.faults.freeze();
    const getPings = () => journal.list().filter(({ what }) => what.startsWith('PUT'));
    await vi.waitFor(() => expect(getPings().length).toBeGreaterThanOrEqual(4));
    await setUp.untilStep('WAIT_FOR_DEVICE_CONNECTION');
    atHome.faults.thaw(); // the lamp now answers the fourth ping

    await setUp.untilStep('FINISHED');
  });
});
