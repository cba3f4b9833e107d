import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * A relay is an attacker's device that passes on the messages between the phone and a lamp, and could withhold some. To
 * the app, it looks like the same lamp at a second address. So the app uses the cloud instead of a relay.
 */

let home: PretendHome;
let lamp: PretendDevice;
let relay: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addDevice('lamp');
  const addressOfRelay = '127.0.20.99';
  relay = new PretendDevice(lamp.record, addressOfRelay); // answers with the lamp's id and key
});
afterEach(() => home.stop());

/** Leaves the app more than enough time to notice the relay, and to check whether the cloud reaches the lamp. */
const letAppReact = () => vi.advanceTimersByTimeAsync(60_000);

describe('if a relay connects while the lamp is connected', () => {
  beforeEach(async () => {
    await home.startAndConnect();
    home.connect(relay);
    await letAppReact();
  });

  it('the app uses the cloud instead of both links at home', () => {
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  // A link through a relay is better than none.
  it('the app uses either link at home within 15 seconds if the cloud goes down', async () => {
    home.cloud.goDown();
    await vi.advanceTimersByTimeAsync(15_000);

    expect(home.routeTo(lamp)).toBe('local connected');
  });
});

describe('if the lamp has connected to a relay instead of the phone', () => {
  beforeEach(connectLampToRelay);

  function connectLampToRelay(): void {
    lamp.isLookingForPhone = false; // the lamp takes the relay for the phone, and stops looking
  }

  async function startAndConnectRelay(): Promise<void> {
    home.start();
    await vi.advanceTimersByTimeAsync(0); // the phone now accepts connections
    home.connect(relay);
    await vi.advanceTimersByTimeAsync(1_000);
    expect(home.routeTo(lamp)).toBe('local connected');
    expect(home.linkedAddressOf(lamp)).toBe(relay.address);
  }

  it('the app keeps the relay while the cloud is down', async () => {
    home.cloud.goDown();
    await startAndConnectRelay();

    await letAppReact();

    expect(home.linkedAddressOf(lamp)).toBe(relay.address);
  });

  it('the app replaces the relay by the cloud after an outage of the cloud', async () => {
    home.cloud.goDown();
    await startAndConnectRelay();
    await letAppReact();

    home.cloud.isUp = true; // the app isn't informed
    await letAppReact();

    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(home.linkedAddressOf(lamp)).toBeUndefined();
  });

  it('the app replaces the relay by the cloud once the lamp is registered there', async () => {
    const { updateDevice } = deviceActions;
    home.store.dispatch(updateDevice({ localDeviceId: 'lamp', cloudDeviceId: undefined }));
    await startAndConnectRelay();

    home.store.dispatch(updateDevice({ localDeviceId: 'lamp', cloudDeviceId: 'cloud-lamp' }));
    await letAppReact();

    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(home.linkedAddressOf(lamp)).toBeUndefined();
  });
});
