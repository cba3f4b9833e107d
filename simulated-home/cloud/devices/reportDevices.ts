import type { Cloud } from '../cloud.ts';
import type { DeviceState, LinkedDevice } from '../deviceLinks.ts';
import { CleaningDiary } from './cleaningDiary.ts';
import { isOwnerOf } from './registeredDevices.ts';

const PURIFIERS = '@tovra.cleaning.airpurifier1';

/**
 * Tells the apps of its owner whatever happens to a device. Always with `connected`: an app takes
 * a report without it for a change of the link and looks for the device anew.
 */
export function reportDevices(cloud: Cloud): void {
  const diary = new CleaningDiary(cloud);

  const tellOwner = (line: LinkedDevice, event: string, report: object) => {
    const { accounts, devices } = cloud.data.value;
    for (const device of devices) {
      if (device.deviceId !== line.deviceId || !isOwnerOf(device, line)) continue;
      const owner = accounts.find(({ id }) => id === device.accountId);
      if (owner) cloud.io.to(owner.smoId).emit(event, report);
    }
  };

  cloud.devices.on('connected', (line, connected) => {
    const state: DeviceState = connected ? { ...line.state, connected } : { connected };
    tellOwner(line, 'deviceState', { deviceId: line.deviceId, state });
  });

  cloud.devices.on('state', (line, change) => {
    const state: DeviceState = { ...change, connected: true };
    const { deviceId, productId } = line;
    if ('cleaning' in change) diary.note(line, change.cleaning === 'on');
    if ('fwversion' in change) {
      tellOwner(line, 'syncFirmwareVersion', { localDeviceId: deviceId, fwversion: change.fwversion });
    }
    // The purifier has an event of its own, which apps hold back while somebody is at its controls.
    if (productId.startsWith(PURIFIERS)) {
      tellOwner(line, 'syncAirPuvraState', { localDeviceId: deviceId, ...state });
    } else {
      tellOwner(line, 'deviceState', { deviceId, state });
    }
  });
}
