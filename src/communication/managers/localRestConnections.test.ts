import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { appActions } from '#/core/appSlice';
import { deviceActions } from '#/devices/devicesSlice';
import { clientActions } from '../clientSlice';
import { LocalRestClient } from '../clients/LocalRestClient';
import { onboardingDeviceRestServerTracker as serverTracker } from '../setUp/onboardingDeviceRestServerTracker';
import { OnboardingProvisioningState, onboardingProvisioner } from '../setUp/onboardingProvisioner';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * Newer lamps serve requests at home. They announce their address whenever the app scans the network, for example at its
 * start.
 */

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addNewerDevice('lamp');
});
afterEach(() => home.stop());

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
    await vi.advanceTimersByTimeAsync(0);

    expect(home.connectionTo(lamp)).toBe(connection);
  });

  it('is connected even if the cloud reports an address that is not IPv4', async () => {
    home.cloud.knownAddress = 'fe80::1';
    await home.startAndConnect();

    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('is not connected at home if it does not answer a ping', async () => {
    lamp.isAnnounced = false;
    home.start();
    await vi.advanceTimersByTimeAsync(16_000); // for the first 15 seconds, the app connects lamps without a ping

    lamp.isAnnounced = true;
    home.announce(lamp);
    lamp.answersAtHome = false;
    await vi.advanceTimersByTimeAsync(11_000); // the ping times out after 10 seconds

    expect(home.routeTo(lamp)).toBe('cloud connected');
  });
});

describe('if the cloud does not answer, an announced lamp is connected', () => {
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

describe('an announcement is ignored', () => {
  /** The cloud can't connect this lamp either, so it stays without a connection. */
  const unregistered = { cloudDeviceId: undefined };

  it('if the app has no token for the lamp', async () => {
    const unknownLamp = home.addNewerDevice('unknown-lamp', { ...unregistered, accessToken: undefined });
    await home.startAndConnect();

    expect(home.routeTo(unknownLamp)).toBe('none');
  });

  it('if the user has chosen to use only the cloud', async () => {
    const otherLamp = home.addNewerDevice('other-lamp', unregistered);
    home.store.dispatch(appActions.setCloudOnly(true));
    await home.startAndConnect();

    expect(home.routeTo(otherLamp)).toBe('none');
  });

  it('before the user has logged in', async () => {
    const otherLamp = home.addNewerDevice('other-lamp', unregistered);
    home.store.dispatch(accountActions.setAccountToken(''));
    await home.startAndConnect();

    expect(home.routeTo(otherLamp)).toBe('none');
  });
});

describe('a connected lamp that gets a new address', () => {
  /** The app scans the network every 15 seconds, but skips the first scan after its start. */
  const SECOND_SCAN = 32_000;

  beforeEach(() => home.startAndConnect());

  it('is found there by the next regular scan', async () => {
    home.giveNewAddress(lamp);
    await vi.advanceTimersByTimeAsync(SECOND_SCAN);

    expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
  });

  it('is found there even if the cloud can’t reach it and reports the old address', async () => {
    home.cloud.knownAddress = lamp.address;
    lamp.hasInternet = false;

    home.giveNewAddress(lamp);
    await vi.advanceTimersByTimeAsync(2 * SECOND_SCAN);

    expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
  });
});

describe('a lamp that is being set up', () => {
  const { RUNNING, SUCCESS, SKIP } = OnboardingProvisioningState;

  beforeEach(async () => {
    lamp.isAnnounced = false;
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: lamp.id, onboardingComplete: false }));
    home.start();
    await vi.advanceTimersByTimeAsync(1_000);
    lamp.isAnnounced = true;
    onboardingProvisioner.setOnboardingDeviceId(lamp.id);
    serverTracker.skipHealthCheck(); // left over from the setup of another lamp
    onboardingProvisioner.setOnboardingProvisioningState(RUNNING);
  });
  afterEach(() => onboardingProvisioner.reset());

  async function routeAfterAnnouncement(): Promise<string> {
    home.announce(lamp);
    await vi.advanceTimersByTimeAsync(0);
    return home.routeTo(lamp);
  }

  it('is not connected while it is still joining the network', async () => {
    expect(await routeAfterAnnouncement()).toBe('none');
  });

  it('is connected when its server has had 9 seconds to start', async () => {
    onboardingProvisioner.setOnboardingProvisioningState(SUCCESS); // it has joined the network
    expect(await routeAfterAnnouncement()).toBe('none');

    void serverTracker.startHealthCheck(lamp.record.accessToken!, lamp.address);
    await vi.advanceTimersByTimeAsync(8_999);
    expect(await routeAfterAnnouncement()).toBe('none');

    await vi.advanceTimersByTimeAsync(1);
    expect(await routeAfterAnnouncement()).toBe('local connected');
  });

  it('is connected at once if the phone has set it up over the lamp’s own Wi-Fi', async () => {
    onboardingProvisioner.setOnboardingProvisioningState(SKIP);

    expect(await routeAfterAnnouncement()).toBe('local connected');
  });

  it('is not connected because of an announcement from before the user tried again', async () => {
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: lamp.id, cloudDeviceId: undefined }));
    onboardingProvisioner.setOnboardingProvisioningState(SKIP);
    home.delay = () => 1_000; // the app is still checking the announcement when the user tries again
    home.announce(lamp);
    await vi.advanceTimersByTimeAsync(0);

    onboardingProvisioner.setOnboardingProvisioningState(RUNNING);
    await vi.advanceTimersByTimeAsync(10_000);

    expect(home.routeTo(lamp)).toBe('none');
  });
});
