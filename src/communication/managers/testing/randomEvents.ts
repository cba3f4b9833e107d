import { accountActions } from '#/core/account/accountSlice';
import { deviceActions } from '#/devices/devicesSlice';
import { useConnectionStore } from '../../connections/connectionStore';
import type { PretendDevice } from './PretendDevice';
import type { PretendHome } from './PretendHome';

/** Makes devices, the phone, its network and the cloud fail and recover. `random` returns numbers from 0 to 1. */
export function createRandomEvents(home: PretendHome, random: () => number) {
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
      useConnectionStore.getState().setAllConnections({});
      home.store.dispatch(accountActions.logout());
      home.store.dispatch(deviceActions.resetDeviceList());
      setTimeout(() => {
        home.store.dispatch(accountActions.setAccountToken(`token ${random()}`));
        for (const { record } of home.devices.values()) home.store.dispatch(deviceActions.addDevice(record));
      }, random() * 20_000);
    },
  };

  const pick = <T>(list: T[]): T => list[Math.floor(random() * list.length)]!;

  return {
    history,

    /** Makes something happen to one of the devices. */
    disturbDevice(): void {
      const device = pick([...home.devices.values()]);
      const [event, happen] = pick(Object.entries(eventsOfDevices));
      history.push(`${device.id} ${event}`);
      happen(device);
    },

    /** Makes something happen to the phone, its network, the cloud or the account. */
    disturbPhone(): void {
      const [event, happen] = pick(Object.entries(otherEvents));
      history.push(event);
      happen();
    },

    /** Brings the phone home, opens the live channel, and makes every device work without delays. */
    repairEverything(): void {
      home.delay = () => 0;
      home.joinWifi('Home');
      for (const device of home.devices.values()) {
        device.isServing = true;
        device.answersAtHome = true;
        home.plugIn(device);
      }
      home.cloud.reopenChannel();
    },
  };
}
