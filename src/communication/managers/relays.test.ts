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

  it('the app uses the cloud instead of both', () => {
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('the app goes back to a link at home within 15 seconds if the cloud goes down', async () => {
    home.cloud.goDown();
    await vi.advanceTimersByTimeAsync(15_000);

    expect(home.routeTo(lamp)).toBe('local connected'); // to the lamp or to the relay
  });
});

// Without the relay, the lamp would be unreachable until the cloud can reach it.
describe('if the lamp is only connected through a relay', () => {
  it('the app keeps the relay while the cloud is down', async () => {
    home.cloud.goDown();
    await connectOnlyRelay();

    await letAppReact();

    expect(home.linkedAddressOf(lamp)).toBe(relay.address);
  });

  it('the app leaves the relay and uses the cloud after an outage', async () => {
    home.cloud.goDown();
    await connectOnlyRelay();
    await letAppReact();

    endOutageWithoutNotice();
    await letAppReact();

    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(home.linkedAddressOf(lamp)).toBeUndefined(); // no link at home is left
  });

  it('the app leaves the relay and uses the cloud once the lamp is registered there', async () => {
    storeCloudId(undefined); // not registered yet
    await connectOnlyRelay();

    storeCloudId(lamp.record.cloudDeviceId);
    await letAppReact();

    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(home.linkedAddressOf(lamp)).toBeUndefined(); // no link at home is left
  });
});

/** Stores the lamp's id in the cloud, which it gets when it is registered there. */
function storeCloudId(cloudDeviceId: string | undefined): void {
  home.store.dispatch(deviceActions.updateDevice({ localDeviceId: lamp.id, cloudDeviceId }));
}

async function connectOnlyRelay(): Promise<void> {
  lamp.isLookingForPhone = false; // because it is connected to the relay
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
