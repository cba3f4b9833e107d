import { accountActions } from '#/core/account/accountSlice';
import { createRandom } from '#/core/testing/createRandom';
import { deviceActions } from '#/devices/devicesSlice';
import { useConnectionStore } from '../../connections/connectionStore';
import type { PretendDevice } from './PretendDevice';
import { PretendHome } from './PretendHome';

/**
 * Creates a home, and functions that make something happen in it at random. The same seed always leads to the same
 * events, whatever the app does. So never draw numbers from `random` for something that depends on the app.
 */
export function simulateFailures(seed: number) {
  const home = new PretendHome();
  /** Returns numbers from 0 to 1. */
  const random = createRandom(seed);
  /** Everything that has happened, as sentences. */
  const history: string[] = [];

  const eventsOfDevices: Record<string, (device: PretendDevice) => unknown> = {
    'loses its power': (device) => home.unplug(device),
    'gets power': (device) => home.plugIn(device),
    'stops answering at home': (device) => Object.assign(device, { answersAtHome: false }),
    'answers at home again': (device) => Object.assign(device, { answersAtHome: true }),
    'stops its server': (device) => Object.assign(device, { isServing: false }),
    'starts its server': (device) => Object.assign(device, { isServing: true }),
    'gets a new address': (device) => home.giveNewAddress(device),
    'announces itself': (device) => home.announce(device),
    'connects to the phone': (device) => home.connect(device),
    'connects to the phone, then stops answering'(device) {
      home.connect(device);
      device.answersAtHome = false;
    },
    'is reported by the cloud': (device) => home.cloud.reportConnection(device),
    'is pinged': (device) => home.connectionTo(device)?.client?.ping(),
    'is checked through the cloud'({ record }) {
      const evenIfConnected = true; // as the app does when a link has ended
      return home.managers.cloud.initCloudConnection(record, evenIfConnected);
    },
  };

  const otherEvents: Record<string, () => unknown> = {
    'the phone leaves the Wi-Fi': () => home.leaveWifi(),
    'the phone comes home': () => home.joinWifi('Home'),
    'the phone joins another Wi-Fi': () => home.joinWifi('Café'),
    'the cloud goes down': () => Object.assign(home.cloud, { isUp: false }),
    'the cloud comes back': () => home.cloud.reopenChannel(),
    'the user logs out, and in again a little later'() {
      const token = `token ${random()}`;
      useConnectionStore.getState().setAllConnections({});
      home.store.dispatch(accountActions.logout());
      home.store.dispatch(deviceActions.resetDeviceList());
      setTimeout(() => {
        home.store.dispatch(accountActions.setAccountToken(token));
        for (const { record } of home.devices.values()) home.store.dispatch(deviceActions.addDevice(record));
      }, random() * 20_000);
    },
  };

  function disturbDevice(): void {
    const device = pick([...home.devices.values()]);
    const [event, happen] = pick(Object.entries(eventsOfDevices));
    history.push(`${device.id} ${event}`);
    happen(device);
  }

  /** Makes something happen to the phone, its network, the cloud or the account. */
  function disturbPhone(): void {
    const [event, happen] = pick(Object.entries(otherEvents));
    history.push(event);
    happen();
  }

  function pick<T>(list: T[]): T {
    return list[Math.floor(random() * list.length)]!;
  }

  /** Brings the phone home, opens the live channel, and makes every device work without delays. */
  function repairEverything(): void {
    home.delay = () => 0;
    home.joinWifi('Home');
    for (const device of home.devices.values()) {
      device.isServing = true;
      device.answersAtHome = true;
      home.plugIn(device);
    }
    home.cloud.reopenChannel();
  }

  return { home, random, history, disturbDevice, disturbPhone, repairEverything };
}
