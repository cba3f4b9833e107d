import { onTestFinished, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { appSlice } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { wifiSlice } from '#/devices/wifiSlice';
import { clientSlice } from '../../clientSlice';
import { cloudHealthCheck, useCloudHealthCheckStore } from '../../cloud/api/cloudHealthCheck';
import { createCloudApi } from '../../cloud/api/createCloudApi';
import { handleCloudEvents } from '../../cloud/handleCloudEvents';
import { settingsSyncSlice } from '../../cloud/sync/settingsSyncSlice';
import { homeSync } from '../../cloud/sync/sharedLists';
import type { Connection } from '../../connections/connection';
import { useConnectionStore } from '../../connections/connectionStore';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import { broadcastSagas } from '../../discovery/broadcastSagas';
import { mdnsDiscoveryService } from '../../discovery/mdnsDiscoveryService';
import type { DeviceState } from '../../messages/deviceState';
import { createConnectionManagers } from '../createConnectionManagers';
import { PretendDevice } from './PretendDevice';
import { PretendNetwork } from './PretendNetwork';

/**
 * Simulates a phone, its home and the cloud with fake timers. The whole connection layer runs on top, as it does on a
 * real network, and hours pass in seconds. The home ends with the test.
 *
 *     const home = new PretendHome();
 *     const lamp = home.addDevice('lamp');
 *     await home.startAndConnect();
 *
 *     home.unplug(lamp);
 *     await vi.advanceTimersByTimeAsync(30_000);
 *
 *     expect(home.routeTo(lamp)).toBe('cloud offline');
 *
 * Most tests only need these calls:
 *
 * - `addDevice` adds a device of the first generation, `addNewerDevice` a later one.
 * - `startAndConnect` starts the app. After `startAndFinishSearching`, nothing that follows a start is still running. Only
 *   tests of what happens in the first seconds need `start`.
 * - `unplug`, `plugIn`, `leaveWifi` and `joinWifi` change the situation. With `lamp.answersAtHome = false`, only the cloud
 *   reaches the lamp. With `home.cloud.isUp = false`, the cloud is down, until `home.cloud.reopenChannel()`.
 * - `routeTo` returns how the app reaches a device. If a stranger could have taken the device's place, use `receiverFor`.
 * - `home.cloud.takeRequests` returns what the app has sent to the cloud. Like all methods `take…`, it only returns
 *   what is new since its last call.
 */
export class PretendHome extends PretendNetwork {
  readonly toasts: { type: string; text1: string; text2: string }[] = [];
  readonly #stops: (() => void)[] = [];
  /** What the app has dispatched, by the type of the action. */
  readonly #payloads: Record<string, unknown[]> = {};
  #lastAddress = 0;

  readonly store = createTestStore(
    [accountSlice, appSlice, clientSlice, connectionsSlice, devicesSlice, settingsSyncSlice, wifiSlice],
    ({ type, payload }) => {
      this.#payloads[type] ??= [];
      this.#payloads[type].push(payload);
    },
  );

  readonly managers = createConnectionManagers({
    cloudApi: () =>
      createCloudApi({
        boundToken: '',
        readAccountToken: () => this.store.getState().account.accountToken,
        show: () => {},
        handleLogout: () => {},
      }),
    channel: this.cloud.channel,
    showToast: (toast) => this.toasts.push(toast),
  });

  constructor() {
    super();
    onTestFinished(() => this.#stop());
    vi.useFakeTimers();
    vi.spyOn(homeSync, 'untilRead').mockResolvedValue(); // no other phone has changed the home's settings
    vi.stubGlobal('document', Object.assign(new EventTarget(), { visibilityState: 'visible' }));
    useConnectionStore.getState().setAllConnections({});
    useDeviceStateStore.getState().resetAllState();
    this.store.dispatch(accountSlice.actions.setAccountToken('token'));
    this.store.dispatch(wifiSlice.actions.setWifiSsid('Home'));
  }

  /** Starts the connection layer. The cloud is checked every 7 s, as after the start of the app. */
  start(): void {
    const sagas = this.store.runSaga(broadcastSagas);
    const { cloud, localRest, start } = this.managers;
    const checking = setInterval(() => void cloud.initiateCloudConnections(), 7_000);
    const calling = setInterval(() => {
      for (const device of this.devices.values()) this.callPhones(device);
    }, 10_000);
    this.#stops.push(
      start(),
      handleCloudEvents(this.cloud.channel, localRest.runRestConnectionDiscoveryInterval),
      () => sagas.cancel(),
      () => clearInterval(checking),
      () => clearInterval(calling),
    );
  }

  /** Starts the connection layer, and waits until it has connected the devices that are at home. */
  async startAndConnect(): Promise<void> {
    this.start();
    await vi.advanceTimersByTimeAsync(3_000);
  }

  /**
   * Like `startAndConnect`, but also waits until the searches that follow a start are over, and until the devices are
   * connected that only the cloud reaches.
   */
  async startAndFinishSearching(): Promise<void> {
    this.start();
    await vi.advanceTimersByTimeAsync(33_000);
  }

  #stop(): void {
    for (const stop of this.#stops.splice(0)) stop();
    mdnsDiscoveryService.registerScan(() => {}); // or this home's app would connect the next test's devices
    mdnsDiscoveryService.stopScan(); // or the scan would continue in the next test
    cloudHealthCheck.stop();
    useCloudHealthCheckStore.getState().setIsConnected(true);
    useConnectionStore.getState().setAllConnections({});
    vi.unstubAllGlobals();
    vi.useRealTimers();
  }

  /** Returns the payloads of the signals of this type that the app has dispatched since the last call for this type. */
  takeSignals({ type }: { type: string }): unknown[] {
    return this.#payloads[type]?.splice(0) ?? [];
  }

  /** Adds a device, by default one of the first generation (revision 1). */
  addDevice(localDeviceId: string, more: Partial<DeviceRecord> = {}): PretendDevice {
    const record: DeviceRecord = {
      localDeviceId,
      cloudDeviceId: `cloud-${localDeviceId}`,
      productId: '@tovra.lighting.cw-ww.e27',
      hardwareRevision: '1',
      onboardingComplete: true,
      slotTrackStatus: 'device',
      firmwareVersion: 'V1.1.1.700',
      accessToken: `token-${localDeviceId}`,
      aesKey: '000102030405060708090a0b0c0d0e0f',
      ...more,
    };
    const device = new PretendDevice(record, `127.0.20.${this.devices.size + 1}`);
    for (const { id, hostName } of this.devices.values())
      if (hostName === device.hostName)
        throw new Error(`${localDeviceId} and ${id} end alike, so both would have the host name ${hostName}`);
    this.devices.set(localDeviceId, device);
    this.store.dispatch(deviceActions.addDevice(record));
    return device;
  }

  /** Adds a newer device, which announces itself and serves requests. */
  addNewerDevice(localDeviceId: string, more: Partial<DeviceRecord> = {}): PretendDevice {
    return this.addDevice(localDeviceId, { hardwareRevision: '3', ...more });
  }

  /** Adds a newer device that doesn't announce itself. The app uses the cloud for it until it searches for the device. */
  addUnannouncedDevice(localDeviceId: string, more?: Partial<DeviceRecord>): PretendDevice {
    const device = this.addNewerDevice(localDeviceId, more);
    device.isAnnounced = false;
    return device;
  }

  /** Adds a stranger's device, which accepts every request. It only announces itself when a test calls `announceAs`. */
  addStranger(): PretendDevice {
    const stranger = this.addUnannouncedDevice('stranger');
    stranger.acceptsAnyToken = true;
    return stranger;
  }

  /** Returns what the app has stored about a device. */
  recordOf({ id }: PretendDevice): DeviceRecord | undefined {
    return this.store.getState().devices[id];
  }

  /** Returns how the app is connected to a device. */
  connectionTo({ id }: PretendDevice): Connection | undefined {
    return useConnectionStore.getState().getConnection(id);
  }

  /** Returns the type and status of a device's connection, such as "local connected", or "none". */
  routeTo(device: PretendDevice): string {
    const { type, status } = this.connectionTo(device) ?? {};
    return type ? `${type} ${status}` : 'none';
  }

  /**
   * Returns who receives the app's commands for a device: "cloud", the id of a device at home, or "nobody". If no device
   * of the home has the address that the commands go to, returns this address.
   */
  receiverFor(device: PretendDevice): string {
    const { type, status, ipAddress } = this.connectionTo(device) ?? {};
    if (status !== 'connected') return 'nobody';
    if (type === 'cloud') return 'cloud';
    return [...this.devices.values()].find(({ address }) => address === ipAddress)?.id ?? String(ipAddress);
  }

  /** Returns the state of a device that the app shows. */
  shownState({ id }: PretendDevice): DeviceState | undefined {
    return useDeviceStateStore.getState().deviceState[id];
  }

  /** Cuts a device's power. The cloud notices that at once, but the phone's sockets stay open. */
  unplug(device: PretendDevice): void {
    device.isOn = false;
    device.sockets.clear();
    this.cloud.reportConnection(device);
  }

  plugIn(device: PretendDevice): void {
    device.isOn = true;
    this.cloud.reportConnection(device);
    this.announce(device);
    this.callPhones(device);
  }

  /** Makes the router keep a device off the internet. Then the cloud can't reach it, but the phone can at home. */
  cutOffInternet(device: PretendDevice): void {
    device.hasInternet = false;
    this.cloud.reportConnection(device);
  }

  restoreInternet(device: PretendDevice): void {
    device.hasInternet = true;
    this.cloud.reportConnection(device);
  }

  /**
   * Gives a device a new, unused address, as a router may do. The phone's sockets stay open, but nothing answers at the
   * old address.
   */
  giveNewAddress(device: PretendDevice): void {
    device.address = `127.0.21.${++this.#lastAddress}`;
    device.sockets.clear();
    this.callPhones(device);
  }
}
