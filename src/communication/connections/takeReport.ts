import type { DeviceState } from '../messages/deviceState';
import { useDeviceStateStore } from './deviceStateStore';
import { ordersOf } from './ordersOf';

/** Shows what somebody says of a device, less what it is about to change. */
export const takeReport = (localDeviceId: string, report: DeviceState): void =>
  useDeviceStateStore
    .getState()
    .updateDeviceState({ localDeviceId, state: ordersOf(localDeviceId).getNews(report) });
