import { beforeEach, describe, expect, it, vi } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * A relay is an attacker's device between the phone and a lamp. It passes on their messages, but can withhold some. So
 * the app prefers the cloud to a relay.
 */

let home: PretendHome;
let lamp: PretendDevice;
/** Has the lamp's id and key, because the real lamp answers through it. */
let relay: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addDevice('lamp');
  relay = new PretendDevice(lamp.record, '127.0.20.99');
});

/** Leaves the app more than enough time to find a better route. */
const letAppReact = () => vi.advanceTimersByTimeAsync(60_000);

describe('if a lamp and a relay are both connected to the phone, the app uses', () => {
  beforeEach(async () => {
    await home.startAndConnect();
    expect(home.routeTo(lamp)).toBe('local connected');
    home.connect(relay);
    await letAppReact();
  });

  it('the cloud', () => {
    expect(home.receiverFor(lamp)).toBe('cloud');
  });

  it('one of them if the cloud goes down', async () => {
    home.cloud.sendEvent('connect_error'); // makes the app check whether the cloud still works
    home.cloud.isUp = false;
    await vi.advanceTimersByTimeAsync(15_000);

    expect(home.routeTo(lamp)).toBe('local connected');
  });
});

describe('if a relay connects before the lamp itself does, the app uses the relay', () => {
  /** Starts the app while the lamp is connected to the relay, which it takes for a phone. */
  async function startWithLampBehindRelay(): Promise<void> {
    lamp.isLookingForPhone = false; // so it only connects to the phone when the app calls it
    home.start();
    await vi.advanceTimersByTimeAsync(0); // the phone now accepts connections
    home.connect(relay);
    await vi.advanceTimersByTimeAsync(1_000);
  }

  it('until the cloud is back', async () => {
    home.cloud.isUp = false;
    await startWithLampBehindRelay();
    await letAppReact();
    expect(home.receiverFor(lamp)).toBe(relay.address);

    home.cloud.isUp = true;
    await letAppReact();
    expect(home.receiverFor(lamp)).toBe('cloud');
  });

  it('until the lamp is registered in the cloud', async () => {
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', cloudDeviceId: undefined }));
    await startWithLampBehindRelay();
    expect(home.receiverFor(lamp)).toBe(relay.address);

    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', cloudDeviceId: 'cloud-lamp' }));
    await letAppReact();
    expect(home.receiverFor(lamp)).toBe('cloud');
  });
});
