import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { appActions } from '#/core/appSlice';
import { type DeviceRecord, deviceActions } from '#/devices/devicesSlice';
import { clientActions } from '../clientSlice';
import { LocalRestClient } from '../clients/LocalRestClient';
import { useConnectionStore } from '../connections/connectionStore';
import { onboardingDeviceRestServerTracker as tracker } from '../setUp/onboardingDeviceRestServerTracker';
import { OnboardingProvisioningState, onboardingProvisioner } from '../setUp/onboardingProvisioner';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

const { getConnection } = useConnectionStore.getState();
const pass = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds);

let home: PretendHome;
let lamp: PretendDevice;
const newer = { hardwareRevision: '2' };

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addDevice('aa-000lamp', newer);
});
afterEach(() => {
  onboardingProvisioner.reset();
  home.stop();
});

describe('an announcement', () => {
  it('connects the device at its address, only once', async () => {
    home.start();
    await pass(3_000);
    const connection = getConnection(lamp.id);
    expect(connection).toEqual({
      localDeviceId: lamp.id,
      type: 'local',
      status: 'connected',
      client: expect.any(LocalRestClient),
      ipAddress: lamp.address,
    });
    expect(home.store.getState().client[lamp.id]?.connectionIP).toBe(lamp.address);
    home.announce(lamp);
    await pass();
    expect(getConnection(lamp.id)).toBe(connection);
  });

  it.each<[string, Partial<DeviceRecord>, () => unknown]>([
    ['of a device without a token', { accessToken: undefined }, () => {}],
    ['while only the cloud may be used', {}, () => home.store.dispatch(appActions.setCloudOnly(true))],
    ['before anybody has logged in', {}, () => home.store.dispatch(accountActions.setAccountToken(''))],
  ])('%s is ignored', async (_, record, happen) => {
    const other = home.addDevice('other', { ...newer, cloudDeviceId: undefined, ...record });
    happen();
    home.start();
    await pass(3_000);
    expect(home.routeTo(other)).toBe('none');
  });

  it.each([
    ['at its last known address', 300, () => lamp.address],
    ['at a new address', 5_000, () => undefined],
  ])('of a device %s is accepted after %d ms if the cloud does not answer', async (_, wait, findKnown) => {
    const known = { localDeviceId: lamp.id, connectionIP: findKnown() };
    home.store.dispatch(clientActions.setClientIP(known));
    home.delay = () => 60_000;
    home.start();
    await pass(wait - 1);
    expect(home.routeTo(lamp)).toBe('none');
    await pass(1);
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('is accepted if the cloud reports an address that is not IPv4', async () => {
    home.cloud.knownAddress = 'fe80::1';
    home.start();
    await pass(3_000);
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('in the name of an older lamp does not reveal that lamp’s token', async () => {
    const older = home.addDevice('older');
    home.start();
    await pass(3_000);
    home.announce(lamp, older.id);
    await pass(3_000);
    expect(lamp.receivedTokens).not.toContain(older.record.accessToken);
  });

  it('is trusted only after a ping, once the app has been running for a while', async () => {
    lamp.isAnnounced = false;
    home.start();
    await pass(16_000);
    lamp.isAnnounced = true;
    home.announce(lamp);
    lamp.isFrozen = true;
    await pass(11_000);
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });
});

describe('an announcement of a connected device', () => {
  const addressOf = ({ id }: PretendDevice) => getConnection(id)?.ipAddress;
  let stranger: PretendDevice;
  beforeEach(async () => {
    stranger = home.addDevice('stranger', { ...newer, accessToken: lamp.record.accessToken });
    stranger.isAnnounced = false;
    home.start();
    await pass(1_000);
    stranger.isAnnounced = true;
  });

  /** Lets a stranger take the lamp's place, while the lamp is stalled and the cloud can't report its address. */
  async function letStrangerIn() {
    lamp.isFrozen = true;
    void getConnection(lamp.id)?.client?.ping();
    await pass(15_000);
    home.announce(stranger, lamp.id);
    await pass(3_000);
    expect(addressOf(lamp)).toBe(stranger.address);
  }

  it('by a stranger changes nothing', async () => {
    home.announce(stranger, lamp.id);
    await pass(3_000);
    expect(addressOf(lamp)).toBe(lamp.address);
  });

  it('replaces a stranger that took its place while it was away', async () => {
    await pass(1_000); // until the cloud's last answer is no longer cached
    home.setPower(lamp, false);
    home.announce(stranger, lamp.id);
    await pass(3_000);
    expect(addressOf(lamp)).toBe(stranger.address);
    home.setPower(lamp, true);
    await pass(3_000);
    expect(addressOf(lamp)).toBe(lamp.address);
  });

  it('by a stranger who blocks the device is overruled once the cloud reaches the device', async () => {
    home.cloud.isUp = false;
    await letStrangerIn();
    home.cloud.isUp = true;
    await pass(30_000);
    expect(home.routeTo(lamp)).toBe('cloud connected');
    home.announce(stranger, lamp.id);
    await pass(30_000);
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('is not checked with the cloud while the app is hidden', async () => {
    home.cloud.refusal = { what: '/devices', status: 500 };
    const asked = () => home.cloud.requests.filter((request) => request.endsWith('/devices')).length;
    await letStrangerIn();
    Object.assign(document, { visibilityState: 'hidden' });
    const before = asked();
    await pass(60_000);
    expect(asked()).toBe(before);
    Object.assign(document, { visibilityState: 'visible' });
    await pass(15_000);
    expect(asked()).toBeGreaterThan(before);
  });

  it('replaces a stranger who answers in its name at its old address', async () => {
    Object.assign(stranger, { address: lamp.address });
    Object.defineProperty(stranger, 'id', { value: lamp.id });
    home.renumber(lamp);
    await pass(35_000);
    expect(addressOf(lamp)).toBe(lamp.address);
  });

  it('leads to its new address, even if the cloud can’t reach it and reports the old one', async () => {
    home.cloud.knownAddress = lamp.address;
    lamp.isOnline = false;
    Object.assign(lamp, { address: '127.0.20.99' });
    await pass(60_000);
    expect(addressOf(lamp)).toBe(lamp.address);
  });

  it('leads to its new address, which the periodic scan finds', async () => {
    Object.assign(lamp, { address: '127.0.20.99' });
    await pass(17_000 + 15_000);
    expect(addressOf(lamp)).toBe(lamp.address);
  });
});

describe('a device that is being set up', () => {
  const announce = async () => {
    home.announce(lamp);
    await pass();
    return home.routeTo(lamp);
  };
  beforeEach(async () => {
    lamp.isAnnounced = false;
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: lamp.id, onboardingComplete: false }));
    home.start();
    await pass(1_000);
    lamp.isAnnounced = true;
    onboardingProvisioner.setOnboardingDeviceId(lamp.id);
  });

  it('is connected once it has joined the network and its server is running', async () => {
    const { RUNNING, SUCCESS } = OnboardingProvisioningState;
    tracker.skipHealthCheck(); // left over from the previous device
    onboardingProvisioner.setOnboardingProvisioningState(RUNNING);
    expect(await announce()).toBe('none');
    onboardingProvisioner.setOnboardingProvisioningState(SUCCESS);
    expect(await announce()).toBe('none');
    void tracker.startHealthCheck(lamp.record.accessToken!, lamp.address);
    await pass(8_999);
    expect(await announce()).toBe('none');
    await pass(1);
    expect(await announce()).toBe('local connected');
  });

  it('is not connected because of an announcement from before the user tried again', async () => {
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: lamp.id, cloudDeviceId: undefined }));
    onboardingProvisioner.setOnboardingProvisioningState(OnboardingProvisioningState.SKIP);
    home.delay = () => 1_000;
    await announce();
    onboardingProvisioner.setOnboardingProvisioningState(OnboardingProvisioningState.RUNNING);
    await pass(10_000);
    expect(home.routeTo(lamp)).toBe('none');
  });

  it('is connected at once if it was set up over its access point', async () => {
    onboardingProvisioner.setOnboardingProvisioningState(OnboardingProvisioningState.SKIP);
    expect(await announce()).toBe('local connected');
  });
});

describe('the search for one device', () => {
  const search = (device = lamp) =>
    home.managers.localRest.runRestConnectionDiscoveryInterval(device.id, 'test');
  beforeEach(async () => {
    lamp.isAnnounced = false;
    home.start();
    await pass(1_000);
  });

  it('finds it by its host name at the first try if the cloud does not know its address', async () => {
    home.cloud.refusal = { what: '/devices', status: 500 };
    search();
    await pass(6_999);
    expect(home.routeTo(lamp)).toBe('cloud connected');
    await pass(1);
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('does not send its token to a stranger with the same host name if the cloud knows its address', async () => {
    const stranger = home.addDevice('stranger', newer);
    stranger.isAnnounced = false;
    Object.assign(stranger, { hostName: lamp.hostName });
    home.devices.delete(lamp.id);
    home.devices.set(lamp.id, lamp); // the stranger answers first
    search();
    await pass(7_000);
    expect(getConnection(lamp.id)?.ipAddress).toBe(lamp.address);
    expect(stranger.receivedTokens).toEqual([]);
  });

  it('requests the address from the cloud, but does not connect if another device answers there', async () => {
    lamp.hostName = 'unheard';
    const thief = home.addDevice('thief', { ...newer, accessToken: lamp.record.accessToken });
    thief.isAnnounced = false;
    const { address } = lamp;
    Object.assign(lamp, { address: '127.0.20.99' });
    Object.assign(thief, { address });
    home.cloud.knownAddress = address;
    search();
    await pass(7_000);
    expect(home.routeTo(lamp)).toBe('cloud connected');
    home.cloud.knownAddress = lamp.address;
    await pass(7_000);
    expect(getConnection(lamp.id)).toMatchObject({ type: 'local', ipAddress: lamp.address });
  });

  it('continues when the cloud reports devices that are already connected at home', async () => {
    const other = home.addDevice('other', newer);
    home.announce(other);
    await pass();
    search();
    await pass(5_000);
    search(other);
    await pass(2_000);
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('is replaced by the next search, and ends after five tries', async () => {
    const other = home.addDevice('other', newer);
    other.isAnnounced = false;
    search();
    await pass(5_000);
    search(other);
    await pass(7_000);
    expect([home.routeTo(lamp), home.routeTo(other)]).toEqual(['cloud connected', 'local connected']);
    lamp.isServing = false;
    search();
    await pass(5 * 7_000);
    lamp.isServing = true;
    await pass(10 * 7_000);
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });
});

describe('a device that switched to the cloud because its server had stopped', () => {
  beforeEach(async () => {
    home.start();
    await pass(16_000); // the first check after a start is skipped
    lamp.isAnnounced = false;
    lamp.isServing = false;
    void getConnection(lamp.id)?.client?.ping();
    await pass();
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('reconnects at home at its last known address', async () => {
    lamp.isServing = true;
    await pass(15_000);
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it.each([
    ['it installs an update', { updateState: 'INSTALLING' as const }, () => {}],
    ['the phone is not on Wi-Fi', {}, () => home.move('cellular')],
  ])('stays with the cloud while %s', async (_, change, happen) => {
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: lamp.id, ...change }));
    happen();
    lamp.isServing = true;
    await pass(40_000);
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('stays with the cloud after 15 failed tries, until it announces itself', async () => {
    await pass(15 * 15_000);
    lamp.isServing = true;
    await pass(60_000);
    expect(home.routeTo(lamp)).toBe('cloud connected');
    lamp.isAnnounced = true;
    home.announce(lamp);
    await pass();
    expect(home.routeTo(lamp)).toBe('local connected');
  });
});
