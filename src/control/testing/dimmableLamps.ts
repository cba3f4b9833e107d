import { publishState } from '#/communication/clients/publishState';
import { cloudService } from '#/communication/cloud/api/cloudService';
import type { PretendDevice } from '#/communication/managers/testing/PretendDevice';
import type { PretendHome } from '#/communication/managers/testing/PretendHome';
import { deviceOperations } from '../deviceOperations';
import { type GroupRoutes, writeToGroup } from '../groups/writeToGroup';

export interface DimmableLamp {
  lamp: PretendDevice;
  /** Sets the brightness of the lamp, or of its group, on this phone. */
  setBrightness(value: number): void;
}

/** Lamps that get their changes over different routes, each with a function that adds it to a home. */
export const dimmableLamps: [name: string, addLamp: (home: PretendHome) => DimmableLamp][] = [
  ['a newer lamp at home', (home) => dimAlone(home.addNewerDevice('lamp'))],
  // Lamps of the first generation keep an encrypted link to the phone. Newer lamps get each change in its own request.
  ['an older lamp at home', (home) => dimAlone(home.addDevice('lamp'))],
  ['a distant lamp', (home) => dimAlone(addDistantLamp(home, 'lamp'))],
  ['a lamp in a group with a distant lamp', addLampInGroup],
];

/** Adds a lamp that can only be reached through the cloud. */
function addDistantLamp(home: PretendHome, name: string): PretendDevice {
  return Object.assign(home.addNewerDevice(name), { isServing: false, isAnnounced: false });
}

function dimAlone(lamp: PretendDevice): DimmableLamp {
  return {
    lamp,
    setBrightness: (value) => void deviceOperations.setValue(lamp.id, 'brightness', value),
  };
}

/** Uses the same routes as the app's groups. One request to the cloud changes both lamps. */
function addLampInGroup(home: PretendHome): DimmableLamp {
  addDistantLamp(home, 'distant');
  const lamp = home.addNewerDevice('lamp');
  const targets = [...home.devices.values()].map(({ record }) => record);
  const routes: GroupRoutes = {
    ...deviceOperations,
    setDeviceGroupState: (states) => cloudService.setDeviceGroupState('token', states),
    publishState: (id, state) => publishState(home.cloud.channel, id, state),
  };
  return {
    lamp,
    setBrightness: (value) => writeToGroup({ targets, messageKey: 'brightness', value, routes }),
  };
}
