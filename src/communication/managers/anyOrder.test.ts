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

let home: PretendHome;
let lamp: PretendDevice;
let unregisteredLamp: PretendDevice;
let newerLamp: PretendDevice;
/** What has gone wrong so far: violations of the rules in `checkChange`. */
let faults: string[];
let stopChecking: () => void;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addDevice('lamp');
  unregisteredLamp = home.addDevice('unregistered-lamp', { cloudDeviceId: undefined });
  newerLamp = home.addNewerDevice('newer-lamp');
  faults = [];
  stopChecking = checkEveryChange();
});
afterEach(() => {
  stopChecking();
  home.stop();
  vi.restoreAllMocks();
});

it.each(Array.from({ length: 40 }, (_, seed) => seed + 1))(
  'keeps the best link to each device, whatever happens in which order (seed %d)',
  async (seed) => {
    const random = createRandom(seed);
    const pick = <T>(list: T[]): T => list[Math.floor(random() * list.length)]!;
    home.delay = () => (random() < 0.5 ? 0 : random() * 9_000);
    home.start();

    const history: string[] = [];
    for (let step = 0; step < 150; step++) {
      const [name, happen] = pick(Object.entries(events));
      const device = pick([lamp, unregisteredLamp, newerLamp]);
      history.push(`${device.id}: ${name}`);
      happen(device, random);
      await vi.advanceTimersByTimeAsync(random() < 0.5 ? random() * 200 : random() * 8_000);
      expect(faults, history.join('\n')).toEqual([]);
    }

    repairEverything();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(home.routeTo(lamp)).toBe('local connected');
    expect(home.routeTo(unregisteredLamp)).toBe('local connected');
    expect(home.routeTo(newerLamp)).toBe('local connected');
    expect(Object.keys(getConnections())).toHaveLength(3);
    expect(home.sockets.size).toBe(2); // the newer lamp doesn't need one
    expect(faults).toEqual([]);
  },
);

/** What can happen to a device, to the phone or to the cloud. */
const events: Record<string, (device: PretendDevice, random: () => number) => void> = {
  'loses power': (device) => home.setPower(device, false),
  'gets power': (device) => home.setPower(device, true),
  stalls(device) {
    device.isFrozen = true;
  },
  continues: (device) => device.thaw(),
  'gets a new address': (device) => home.renumber(device),
  'is reported by the cloud': (device) =>
    home.cloud.sendEvent('deviceState', { deviceId: device.id, state: { connected: device.isOn } }),
  'starts or stops its server'(device) {
    device.isServing = !device.isServing;
  },
  'announces itself': (device) => home.announce(device),
  'connects to the phone': (device) => home.connect(device),
  'identifies itself, then stalls'(device) {
    home.connect(device);
    device.isFrozen = true;
  },
  'is pinged': (device) => void getConnection(device.id)?.client?.ping(),
  'is checked through the cloud': (device) =>
    void home.managers.cloud.initCloudConnection(device.record, true),
  'the phone leaves the Wi-Fi': () => home.leaveWifi(),
  'the phone comes home': () => home.joinWifi('Home'),
  'the phone joins another Wi-Fi': () => home.joinWifi('Café'),
  'the cloud goes down or comes back'() {
    home.cloud.isUp = !home.cloud.isUp;
    home.cloud.sendEvent('connect');
  },
  'a replaced client reports the end of its link, which must be ignored'(_device, random) {
    const client = [...knownClients][Math.floor(random() * knownClients.size)];
    if (!client) return;
    const { localDeviceId } = client.device;
    const connection = getConnection(localDeviceId);
    if (connection?.client === client) return;
    client.disconnect();
    if (getConnection(localDeviceId) !== connection) faults.push('A replaced client changed a connection');
  },
  'the user may log out, and in again later'(_device, random) {
    if (random() < 0.7) return;
    setAllConnections({});
    home.store.dispatch(accountActions.logout());
    home.store.dispatch(deviceActions.resetDeviceList());
    setTimeout(() => {
      home.store.dispatch(accountActions.setAccountToken(`token ${random()}`));
      for (const { record } of home.devices.values()) home.store.dispatch(deviceActions.addDevice(record));
    }, random() * 20_000);
  },
};

function repairEverything(): void {
  home.delay = () => 0;
  home.cloud.isUp = true;
  home.joinWifi('Home');
  for (const device of home.devices.values()) {
    device.isServing = true;
    device.thaw();
    home.setPower(device, true);
  }
  home.cloud.sendEvent('connect');
}

/** All clients that have ever been in the connection store. */
let knownClients: Set<DeviceClient>;
/** Clients that have reported the end of their link. */
let endedClients: Set<DeviceClient>;

/** Checks every change of a connection, whatever caused it. Returns a function that stops this. */
function checkEveryChange(): () => void {
  knownClients = new Set();
  endedClients = new Set();
  const { disconnect } = BaseDeviceClient.prototype;
  vi.spyOn(BaseDeviceClient.prototype, 'disconnect').mockImplementation(function (
    this: BaseDeviceClient,
    options,
  ) {
    endedClients.add(this);
    disconnect.call(this, options);
  });
  return useConnectionStore.subscribe(({ connections }, { connections: before }) => {
    for (const id of home.devices.keys())
      if (connections[id] !== before[id]) checkChange(before[id], connections[id]);
  });
}

function checkChange(before: Connection | undefined, now: Connection | undefined): void {
  const addFault = (fault: string) =>
    faults.push(`${fault}: ${before?.type} ${before?.status} → ${now?.type} ${now?.status}`);
  if (now?.client) knownClients.add(now.client);
  if (now && !home.store.getState().account.accountToken) addFault('A connection after the logout');
  if (now?.type === 'cloud' && now.ipAddress) addFault('A cloud connection with an address at home');
  if (now?.status === 'connected' && !now.client) addFault('A connection without a client');
  const isHomeLinkAlive =
    before?.type === 'local' && before.status === 'connected' && !endedClients.has(before.client!);
  if (isHomeLinkAlive && now && now.type !== 'local') addFault('A live link at home was replaced');
}
