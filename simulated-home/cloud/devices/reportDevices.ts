import type { Cloud } from '../cloud.ts';
import type { DeviceState, LinkedDevice } from '../deviceLinks.ts';
import { CleaningHistory } from './cleaningHistory.ts';
import { isCurrentRegistration } from './registeredDevices.ts';

const PURIFIER_PREFIX = '@tovra.cleaning.airpurifier1';

/**
 * Reports every change of a device to its owner's apps. Each report contains `connected`: without it, an app would
 * assume that the connection has changed, and search for the device again.
 */
export function reportDevices(cloud: Cloud): void {
  const cleaningHistory = new CleaningHistory(cloud);

  const notifyOwner = (linkedDevice: LinkedDevice, event: string, report: object) => {
    const { accounts, devices } = cloud.data.value;
    for (const device of devices) {
      if (device.deviceId !== linkedDevice.deviceId || !isCurrentRegistration(device, linkedDevice)) continue;
      const owner = accounts.find(({ id }) => id === device.accountId);
      if (owner) cloud.io.to(owner.smoId).emit(event, report);
    }
  };

  cloud.devices.on('connected', (linkedDevice, connected) => {
    const state: DeviceState = connected ? { ...linkedDevice.state, connected } : { connected };
    notifyOwner(linkedDevice, 'deviceState', { deviceId: linkedDevice.deviceId, state });
  });

  cloud.devices.on('state', (linkedDevice, change) => {
    const state: DeviceState = { ...change, connected: true };
    const { deviceId, productId } = linkedDevice;
    if ('cleaning' in change) cleaningHistory.onCleaningChange(linkedDevice, change.cleaning === 'on');
    if ('fwversion' in change) {
      notifyOwner(linkedDevice, 'syncFirmwareVersion', {
        localDeviceId: deviceId,
        fwversion: change.fwversion,
      });
    }
    // The purifier has a separate event, which apps debounce while the user is changing its settings.
    if (productId.startsWith(PURIFIER_PREFIX)) {
      notifyOwner(linkedDevice, 'syncAirPuvraState', { localDeviceId: deviceId, ...state });
    } else {
      notifyOwner(linkedDevice, 'deviceState', { deviceId, state });
    }
  });
}
