import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { appActions } from '#/core/appSlice';
import { deviceActions } from '#/devices/devicesSlice';
import { clientActions } from '../clientSlice';
import { LocalRestClient } from '../clients/LocalRestClient';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * Newer lamps serve requests at home. They announce their address whenever the app scans the network, for example at its
 * start.
 */

const { updateDevice } = deviceActions;

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addNewerDevice('lamp');
});

describe('a lamp that announces itself', () => {
  it('is connected at its address', async () => {
    await home.startAndConnect();

    expect(home.connectionTo(lamp)).toEqual({
      localDeviceId: 'lamp',
      type: 'local',
      status: 'connected',
      client: expect.any(LocalRestClient),
      ipAddress: lamp.address,
    });
    expect(home.store.getState().client.lamp?.connectionIP).toBe(lamp.address);
  });

  it('keeps its connection when it announces itself again', async () => {
    await home.startAndConnect();
    const connection = home.connectionTo(lamp);

    home.announce(lamp);
    await vi.advanceTimersByTimeAsync(0); // lets the app handle the announcement

    expect(home.connectionTo(lamp)).toBe(connection);
  });

  it('is connected even if the cloud reports an address that is not IPv4', async () => {
    home.cloud.knownAddress = 'fe80::1';
    await home.startAndConnect();

    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('stays connected through the cloud if it does not answer a ping at home', async () => {
    const silentLamp = home.addUnannouncedDevice('silent-lamp');
    await home.startAndFinishSearching();
    expect(home.routeTo(silentLamp)).toBe('cloud connected');

    silentLamp.isAnnounced = true;
    home.announce(silentLamp);
    silentLamp.answersAtHome = false; // before the app can check the announcement
    await vi.advanceTimersByTimeAsync(11_000); // a ping fails after ten seconds

    expect(home.routeTo(silentLamp)).toBe('cloud connected');
  });
});

describe('if the cloud takes a minute to answer, an announced lamp is connected', () => {
  beforeEach(() => {
    home.delay = () => 60_000;
  });

  it('after 0.3 seconds if it still has its last known address', async () => {
    home.store.dispatch(clientActions.setClientIP({ localDeviceId: lamp.id, connectionIP: lamp.address }));
    home.start();

    await vi.advanceTimersByTimeAsync(299);
    expect(home.routeTo(lamp)).toBe('none');

    await vi.advanceTimersByTimeAsync(1);
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('after 5 seconds if its address is new', async () => {
    home.start();

    await vi.advanceTimersByTimeAsync(4_999);
    expect(home.routeTo(lamp)).toBe('none');

    await vi.advanceTimersByTimeAsync(1);
    expect(home.routeTo(lamp)).toBe('local connected');
  });
});

describe('the announcement of a lamp that the cloud doesn’t know', () => {
  beforeEach(() => {
    // The cloud can't connect such a lamp. If the app connects it, the app has used the announcement.
    home.store.dispatch(updateDevice({ localDeviceId: 'lamp', cloudDeviceId: undefined }));
  });

  it('is enough to connect the lamp', async () => {
    await home.startAndConnect();

    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it.each([
    ['the app has no token for the lamp', updateDevice({ localDeviceId: 'lamp', accessToken: undefined })],
    ['the user has chosen to use only the cloud', appActions.setCloudOnly(true)],
  ])('is ignored if %s', async (_, action) => {
    home.store.dispatch(action);
    await home.startAndConnect();

    expect(home.routeTo(lamp)).toBe('none');
  });
});

it('the app does not listen to announcements before the user has logged in', async () => {
  home.store.dispatch(accountActions.setAccountToken(''));
  await home.startAndConnect();
  home.announce(lamp);
  await vi.advanceTimersByTimeAsync(3_000);
  expect(home.routeTo(lamp)).toBe('none');

  home.store.dispatch(accountActions.setAccountToken('token'));
  home.announce(lamp);
  await vi.advanceTimersByTimeAsync(3_000);
  expect(home.routeTo(lamp)).toBe('local connected');
});

// The app scans the network every 15 seconds.
describe('a connected lamp that gets a new address', () => {
  beforeEach(() => home.startAndConnect());

  it('is connected there within half a minute', async () => {
    home.giveNewAddress(lamp);
    await vi.advanceTimersByTimeAsync(30_000);

    expect(home.receiverFor(lamp)).toBe('lamp');
  });

  it('is connected there within a minute if the cloud can’t reach it and reports the old address', async () => {
    const oldAddress = lamp.address;
    home.giveNewAddress(lamp);
    home.cutOffInternet(lamp);
    home.cloud.knownAddress = oldAddress;

    await vi.advanceTimersByTimeAsync(60_000);

    expect(home.receiverFor(lamp)).toBe('lamp');
  });
});
