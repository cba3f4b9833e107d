import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

let home: PretendHome;
let lamp: PretendDevice;
/** Connects to the phone in the lamp's name, and passes on the lamp's answers. So it seems to know the lamp's key. */
let relay: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addDevice('lamp');
  relay = new PretendDevice(lamp.record, '127.0.20.99');
});
afterEach(() => home.stop());

describe('a relay that connects in a lamp’s name', () => {
  it('makes the app use the cloud instead, but only until the cloud is down', async () => {
    await home.startAndConnect();

    home.connect(relay);
    await vi.advanceTimersByTimeAsync(60_000);
    expect(home.routeTo(lamp)).toBe('cloud connected');

    home.cloud.sendEvent('connect_error');
    home.cloud.isUp = false;
    await vi.advanceTimersByTimeAsync(15_000);
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('is disconnected after an outage of the cloud if it connected before the lamp did', async () => {
    lamp.isLookingForPhone = false; // the lamp is connected to the relay
    home.start();
    home.cloud.isUp = false;
    await vi.advanceTimersByTimeAsync(0);
    home.connect(relay);
    await vi.advanceTimersByTimeAsync(60_000);
    expect(home.connectionTo(lamp)).toMatchObject({ type: 'local', ipAddress: relay.address });

    home.cloud.isUp = true;
    await vi.advanceTimersByTimeAsync(60_000);

    expect(home.connectionTo(lamp)?.ipAddress).not.toBe(relay.address);
  });

  it('is disconnected as soon as the cloud knows the lamp if it took the place of a new one', async () => {
    const { localDeviceId, cloudDeviceId } = lamp.record;
    lamp.isLookingForPhone = false; // the lamp is connected to the relay
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId, cloudDeviceId: undefined }));
    home.start();
    await vi.advanceTimersByTimeAsync(0);
    home.connect(relay);
    await vi.advanceTimersByTimeAsync(1_000);
    expect(home.connectionTo(lamp)?.ipAddress).toBe(relay.address);

    home.store.dispatch(deviceActions.updateDevice({ localDeviceId, cloudDeviceId }));
    await vi.advanceTimersByTimeAsync(60_000);

    expect(home.connectionTo(lamp)?.ipAddress).not.toBe(relay.address);
  });
});
