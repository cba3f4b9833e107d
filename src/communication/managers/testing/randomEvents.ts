import { accountActions } from '#/core/account/accountSlice';
import { deviceActions } from '#/devices/devicesSlice';
import { useConnectionStore } from '../../connections/connectionStore';
import type { PretendDevice } from './PretendDevice';
import type { PretendHome } from './PretendHome';

interface Options {
  home: PretendHome;
  /** Returns a number from 0 to 1. */
  random: () => number;
  /** Ends a link of a device that has already been replaced by another connection. */
  endOldLinkOf: (localDeviceId: string) => void;
}

/**
 * Returns a function that makes something happen to a device, the phone, its network or the cloud. It returns a sentence
 * that says what has happened.
 */
export function createRandomEvents({ home, random, endOldLinkOf }: Options): () => string {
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
    'is pinged': (device) => home.startPing(device),
    'is checked through the cloud'({ record }) {
      const evenIfConnected = true; // as the app does when a link has ended
      return home.managers.cloud.initCloudConnection(record, evenIfConnected);
    },
    'has an old link that may end only now': ({ id }) => endOldLinkOf(id),
  };

  const otherEvents: Record<string, () => unknown> = {
    'the phone leaves the Wi-Fi': () => home.leaveWifi(),
    'the phone comes home': () => home.joinWifi('Home'),
    'the phone joins another Wi-Fi': () => home.joinWifi('Café'),
    'the cloud goes down': () => Object.assign(home.cloud, { isUp: false }),
    'the cloud comes back': () => home.cloud.reopenChannel(),
  };

  /** Removes the connections, the token and the devices, as the app's logout does. Restores the account later. */
  function logOutForAWhile(): void {
    useConnectionStore.getState().setAllConnections({});
    home.store.dispatch(accountActions.logout());
    home.store.dispatch(deviceActions.resetDeviceList());
    setTimeout(() => {
      home.store.dispatch(accountActions.setAccountToken(`token ${random()}`));
      for (const { record } of home.devices.values()) home.store.dispatch(deviceActions.addDevice(record));
    }, random() * 20_000);
  }

  const pick = <T>(list: T[]): T => list[Math.floor(random() * list.length)]!;

  return () => {
    if (random() < 0.02) {
      logOutForAWhile();
      return 'the user logs out, and in again a little later';
    }
    if (random() < 0.25) {
      const [event, happen] = pick(Object.entries(otherEvents));
      happen();
      return event;
    }
    const device = pick([...home.devices.values()]);
    const [event, happen] = pick(Object.entries(eventsOfDevices));
    happen(device);
    return `${device.id} ${event}`;
  };
}
