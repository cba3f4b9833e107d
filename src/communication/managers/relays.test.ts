import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * A relay is an attacker's device that passes on the messages between the phone and a lamp, and could withhold some. To
 * the app, it looks like the same lamp at a second address. Only the cloud is safe then.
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

  it('the app uses the cloud instead of both', () => {
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('the app only uses a link at home again while the cloud is down', async () => {
    home.cloud.goDown();
    await vi.advanceTimersByTimeAsync(15_000);

    expect(home.routeTo(lamp)).toBe('local connected'); // maybe to the relay, but there is no other way
  });
});

describe('if only a relay is connected', () => {
  it('the app keeps it while the cloud is down', async () => {
    home.cloud.goDown();
    await connectOnlyRelay();

    await letAppReact();

    expect(home.linkedAddressOf(lamp)).toBe(relay.address);
  });

  it('the app replaces it by the cloud after an outage', async () => {
    home.cloud.goDown();
    await connectOnlyRelay();
    await letAppReact();

    endOutageWithoutNotice();
    await letAppReact();

    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(home.linkedAddressOf(lamp)).toBeUndefined(); // no link at home is left
  });

  it('the app replaces it by the cloud once the lamp is registered there', async () => {
    const { localDeviceId, cloudDeviceId } = lamp.record;
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId, cloudDeviceId: undefined }));
    await connectOnlyRelay();

    home.store.dispatch(deviceActions.updateDevice({ localDeviceId, cloudDeviceId }));
    await letAppReact();

    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(home.linkedAddressOf(lamp)).toBeUndefined(); // no link at home is left
  });
});

async function connectOnlyRelay(): Promise<void> {
  lamp.isLookingForPhone = false; // it takes the relay for its phone, but still answers when the app looks for lamps
  home.start();
  await vi.advanceTimersByTimeAsync(0);
  home.connect(relay);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(home.routeTo(lamp)).toBe('local connected');
  expect(home.linkedAddressOf(lamp)).toBe(relay.address);
}

/** Lets the cloud work again, but doesn't tell the app, which has to find out. */
function endOutageWithoutNotice(): void {
  home.cloud.isUp = true;
}
