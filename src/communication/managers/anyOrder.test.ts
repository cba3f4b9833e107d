import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { deviceActions } from '#/devices/devicesSlice';
import { BaseDeviceClient } from '../clients/BaseDeviceClient';
import type { DeviceClient } from '../clients/deviceClient';
import type { Connection } from '../connections/connection';
import { useConnectionStore } from '../connections/connectionStore';
import { createRandom } from './testing/createRandom';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

const { getConnection, getConnections, setAllConnections } = useConnectionStore.getState();
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

let home: PretendHome;
/** Clients that have reported the end of their link. */
let ended: Set<DeviceClient>;
/** All clients that have ever been in the connection store. */
let known: Set<DeviceClient>;
const faults: string[] = [];

/** Checks what must hold for every change of a connection, whatever caused it. */
function watch(before: Connection | undefined, now: Connection | undefined): void {
  const complain = (fault: string) =>
    faults.push(`${fault}: ${before?.type} ${before?.status} → ${now?.type} ${now?.status}`);
  if (now?.client) known.add(now.client);
  if (now && !home.store.getState().account.accountToken) complain('A connection after the logout');
  if (now?.type === 'cloud' && now.ipAddress) complain('A cloud connection with an address at home');
  if (now?.status === 'connected' && !now.client) complain('A connection without a client');
  const isHomeLinkAlive =
    before?.type === 'local' && before.status === 'connected' && !ended.has(before.client!);
  if (isHomeLinkAlive && now && now.type !== 'local') complain('A live link at home was replaced');
}

beforeEach(() => {
  home = new PretendHome();
  ended = new Set();
  known = new Set();
  faults.length = 0;
  const disconnect = BaseDeviceClient.prototype.disconnect;
  vi.spyOn(BaseDeviceClient.prototype, 'disconnect').mockImplementation(function (this: BaseDeviceClient, o) {
    ended.add(this);
    disconnect.call(this, o);
  });
});
afterEach(() => {
  home.stop();
  vi.restoreAllMocks();
});

/** Events that can happen to any device in a home. */
const events: ((device: PretendDevice, random: () => number) => void)[] = [
  (device) => home.setPower(device, false),
  (device) => home.setPower(device, true),
  (device) => {
    device.isFrozen = true;
  },
  (device) => device.thaw(),
  (device) => home.renumber(device),
  (device) => home.cloud.sendEvent('deviceState', { deviceId: device.id, state: { connected: device.isOn } }),
  (device) => {
    device.isServing = !device.isServing;
  },
  (device) => home.announce(device),
  (device) => home.connect(device),
  // The device identifies itself and then falls silent.
  (device) => {
    home.connect(device);
    device.isFrozen = true;
  },
  (device) => void getConnection(device.id)?.client?.ping(),
  (device) => void home.managers.cloud.initCloudConnection(device.record, true),
  () => home.move('cellular'),
  () => home.move('wifi', 'Home'),
  () => home.move('wifi', 'Café'),
  () => {
    home.cloud.isUp = !home.cloud.isUp;
    home.cloud.sendEvent('connect');
  },
  // A client that is no longer in the connection store reports the end of its link, which must be ignored.
  (_device, random) => {
    const old = [...known][Math.floor(random() * known.size)];
    if (!old) return;
    const { localDeviceId } = old.device;
    const record = getConnection(localDeviceId);
    if (record?.client === old) return;
    old.disconnect();
    if (getConnection(localDeviceId) !== record)
      faults.push('A client that is no longer in the store changed a connection');
  },
  // A logout removes the connections and the devices together. Later, a user logs in again.
  (_device, random) => {
    if (random() < 0.7) return;
    setAllConnections({});
    home.store.dispatch(accountActions.logout());
    home.store.dispatch(deviceActions.resetDeviceList());
    setTimeout(() => {
      home.store.dispatch(accountActions.setAccountToken(`token ${random()}`));
      for (const { record } of home.devices.values()) home.store.dispatch(deviceActions.addDevice(record));
    }, random() * 20_000);
  },
];

it.each(Array.from({ length: 40 }, (_, seed) => seed + 1))(
  'keeps the best link, whatever the order of events (seed %d)',
  async (seed) => {
    const random = createRandom(seed);
    const lamp = home.addDevice('lamp');
    const stranger = home.addDevice('stranger', { cloudDeviceId: undefined });
    const strip = home.addDevice('strip', { hardwareRevision: '3' });
    const devices = [lamp, stranger, strip];
    home.delay = () => (random() < 0.5 ? 0 : random() * 9_000);
    const stop = useConnectionStore.subscribe(({ connections }, { connections: before }) => {
      for (const { id } of devices) if (connections[id] !== before[id]) watch(before[id], connections[id]);
    });
    home.start();
    for (let step = 0; step < 150; step++) {
      const event = events[Math.floor(random() * events.length)]!;
      event(devices[Math.floor(random() * devices.length)]!, random);
      await pass(random() < 0.5 ? random() * 200 : random() * 8_000);
      expect(faults).toEqual([]);
    }

    // Once everything works again, every device must be connected at home.
    home.delay = () => 0;
    home.cloud.isUp = true;
    home.move('wifi', 'Home');
    for (const device of devices) {
      device.isServing = true;
      device.thaw();
      home.setPower(device, true);
    }
    home.cloud.sendEvent('connect');
    await pass(60_000);
    expect(devices.map((device) => home.routeTo(device))).toEqual(devices.map(() => 'local connected'));
    expect(home.sockets.size).toBe(2);
    expect(Object.keys(getConnections())).toHaveLength(3);
    expect(faults).toEqual([]);
    stop();
  },
);
