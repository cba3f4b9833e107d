import { afterAll, afterEach, beforeAll, describe, expect, it } from 'vitest';
import { type LampSetUps, startLampSetUps } from './testing/startLampSetUps';
import { bluetoothLamp, firstGenerationLamp, wifiLamp } from './testing/startTestSetUp';

let setUp: LampSetUps;
beforeAll(async () => {
  setUp = await startLampSetUps();
});
afterEach(() => setUp.cleanUp());
afterAll(() => setUp.close());

describe.each([
  ['a first-generation lamp', firstGenerationLamp],
  ['a lamp with its own Wi-Fi', wifiLamp],
  ['a lamp with Bluetooth', bluetoothLamp],
])('if the user enters a wrong Wi-Fi password for %s, a retry', (_, kind) => {
  it('shows this password, so that the user can correct it', async () => {
    const lamp = await setUp.findNewLamp(kind);
    await setUp.enterWrongPassword(lamp, 'wrong-password');

    setUp.tapRetry();

    await setUp.untilStep('asking for the home network');
    expect(setUp.getContext()).toMatchObject({ ssid: 'Home', password: 'wrong-password' });
  });

  it('continues with the same lamp, even if another one is nearer now', async () => {
    const lamp = await setUp.findNewLamp(kind);
    await setUp.enterWrongPassword(lamp);
    await setUp.unpackLamp('Nearer lamp', { kind, signal: 'very strong' });

    setUp.tapRetry();
    await setUp.finish(); // with the right password

    expect(setUp.getContext().device.unit_id).toBe(lamp.deviceId);
    expect(setUp.recordOf(lamp)?.aesKey).toBe(lamp.record.aesKey); // or the app couldn't control the lamp
  });
});
